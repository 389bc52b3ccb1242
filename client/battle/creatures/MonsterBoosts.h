#pragma once
#include <array>
#include <map>
#include <set>

#include "client/battle/creatures/MonsterIcons.h"
#include "client/battle/creatures/MonsterModel.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/world/Prototype.h"
#include "simulation/schema/DataEnums.h"

namespace Ostrels {

/// How far one stat of a creature is raised or lowered.
class MonsterBoost : public MonsterIcon {
    ENGINE_CLASS(MonsterBoost, MonsterIcon) {
        FIELD(_amountText, Engine::Required);
        FIELD(_icon, Engine::Required);
        FIELD(_positiveBoost);
        FIELD(_negativeBoost);
    }

public:
    void Initialize(glm::vec3 position, bool flipped);
    void UpdateContent(int16_t amount);
    /// Glides there, in the world.
    void FollowPosition(glm::vec3 position);
    void ShowBoost();
    /// Also from a hidden state when forced.
    void HideBoost(bool force, std::function<void()> onComplete = {});
    void MonoDestroy() override;

private:
    Engine::Ref<Engine::Text> _amountText;
    Engine::Ref<Engine::Image> _icon;
    Engine::SpriteRef _positiveBoost, _negativeBoost;
    int16_t _previousValue = INT16_MIN;
    glm::vec3 _targetPosition{0};
    Engine::TweenRef _positionTween;
    bool _isFlipped = false;
};

/// One badge for each boosted stat, and a text whenever a boost comes or all go.
class MonsterBoostsController : public MonsterIconsController {
    ENGINE_CLASS(MonsterBoostsController, MonsterIconsController) {
        FIELD(_leftContainers);
        FIELD(_rightContainers);
        FIELD(_attackBoostTemplate, Engine::Required);
        FIELD(_defenseBoostTemplate, Engine::Required);
        FIELD(_speedBoostTemplate, Engine::Required);
    }

public:
    void MonoAwake() override;
    void OnSimulationUpdateView(SimFrame& frame, float deltaTime) override;

private:
    void OnBoost(StatType stat, int amount);
    /// Whether the stat has anything to show.
    bool UpdateStat(size_t index, const BattleMonsterState& monster, Engine::SceneObject& container);

    // Attack, defense, speed.
    std::vector<Engine::Ref<Engine::SceneObject>> _leftContainers, _rightContainers;
    Engine::Prototype<MonsterBoost> _attackBoostTemplate, _defenseBoostTemplate, _speedBoostTemplate;
    std::map<StatType, Engine::Ref<MonsterBoost>> _instancedBoosts;
    std::set<StatType> _controlledByBattleStep;  // whose boost is changing right now
};

}  // namespace Ostrels
