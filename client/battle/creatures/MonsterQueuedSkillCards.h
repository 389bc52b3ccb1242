#pragma once
#include <map>
#include <set>

#include "client/battle/creatures/MonsterIcons.h"
#include "engine/ui/Text.h"
#include "engine/world/Prototype.h"

namespace Ostrels {

struct SkillInstance;

/// A skill that waits to hit the creature under it.
class MonsterQueuedSkillCard : public MonsterIcon {
    ENGINE_CLASS(MonsterQueuedSkillCard, MonsterIcon) {
        FIELD(_skillPortraitContainer, Engine::Required);
        FIELD(_damageTypeContainer, Engine::Required);
        FIELD(_statusTypeContainer, Engine::Required);
        FIELD(_skillPowerText, Engine::Required);
    }

public:
    bool IsValid = false;  // seen in this view frame

    void Initialize(SimFrame& frame, const SkillInstance& skill, bool flipped, size_t containerIndex);
    /// Destroys it once it has gone.
    void Remove();
    bool IsSkill(const SkillInstance& skill) const;
    size_t ContainerIndex() const { return _containerIndex; }

private:
    void LoadSkillPortrait(const std::string& skill);

    Engine::Ref<Engine::SceneObject> _skillPortraitContainer, _damageTypeContainer, _statusTypeContainer;
    Engine::Ref<Engine::Text> _skillPowerText;
    SimKit::EntityRef _skillSource;
    int64_t _skillAsset = 0;
    size_t _containerIndex = 0;
};

/// Shows above a creature what the local team is about to do to it.
class MonsterQueuedSkillCardsController : public MonsterIconsController {
    ENGINE_CLASS(MonsterQueuedSkillCardsController, MonsterIconsController) {
        FIELD(_queuedSkillCardTemplate, Engine::Required);
        FIELD(_containers);
        FIELD(_pivot);
    }

public:
    void InitialSetup() override;
    void OnSimulationUpdateView(SimFrame& frame, float deltaTime) override;

private:
    void CheckActions(SimFrame& frame);
    void CheckQueuedSkills(SimFrame& frame, const SkillInstance& skill);
    /// Spread out for several cards, in one place for fewer.
    void ArrangeContainers();
    void WatchHead();
    void PlaceAboveHead();

    Engine::Prototype<MonsterQueuedSkillCard> _queuedSkillCardTemplate;
    std::vector<Engine::Ref<Engine::SceneObject>> _containers;
    Engine::Ref<Engine::SceneObject> _pivot;  // holds them; stands above the head
    glm::vec3 _head{0};  // highest since the choosing began: some creatures turn somersaults while they wait
    std::vector<glm::vec2> _initialContainerPositions;
    std::vector<Engine::Ref<MonsterQueuedSkillCard>> _queuedSkillCards;
    std::set<size_t> _usedIndexes;  // of containers
    bool _multipleMode = false;
    Engine::TweenRef _tween;
};

}  // namespace Ostrels
