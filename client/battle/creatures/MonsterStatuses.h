#pragma once
#include <set>

#include "client/battle/creatures/MonsterIcons.h"
#include "client/battle/creatures/MonsterModel.h"
#include "client/widgets/Bars.h"
#include "engine/particles/ParticleEmitter.h"
#include "engine/timeline/AnimationPlayer.h"
#include "engine/ui/Image.h"
#include "engine/world/Template.h"
#include "simulation/schema/Events.h"

namespace Ostrels {

/// The particles of a condition on its creature.
class MonsterConditionView : public MonoObject {
    ENGINE_CLASS(MonsterConditionView, MonoObject) {
        FIELD(_particleSystem, Engine::Required);
        FIELD(_animation);
    }

public:
    Engine::Event<> OnActivateEvent;

    void OnActivate();
    /// Goes once its last particle has gone.
    void Destroy();
    void InitialSetup() override;

private:
    Engine::Ref<Engine::ParticleEmitter> _particleSystem;
    Engine::Ref<Engine::AnimationPlayer> _animation;
};

class MonsterConditionIcon : public MonsterIcon {
    ENGINE_CLASS(MonsterConditionIcon, MonsterIcon) {}

public:
    void ShowIcon();
    /// Also from a hidden state when forced.
    void HideIcon(bool destroy, bool force);
};

/// The condition that a creature suffers from: an icon, an effect, and texts when it comes, goes or is resisted.
class MonsterConditionController : public MonsterIconsController {
    ENGINE_CLASS(MonsterConditionController, MonsterIconsController) {
        FIELD(_originPoint);
        FIELD(_iconContainerLeft, Engine::Required);
        FIELD(_iconContainerRight, Engine::Required);
        FIELD(_icons);
    }

public:
    struct Icon {
        ENGINE_RECORD(Icon) {
            FIELD(Status);
            FIELD(Template);
        }
        std::string Status;
        std::shared_ptr<const Engine::Template> Template;
    };

    void MonoAwake() override;
    void MonoDestroy() override;
    void OnSimulationUpdateView(SimFrame& frame, float deltaTime) override;

private:
    void OnStatusEvent(const SimKit::Session& game, const StatusInstance& status, StatusEventType type);
    void UpdateEffect(const std::string& condition);
    void UpdateIcon(const std::string& condition, const BattleMonsterState& monster);
    void DestroyEffect();

    std::string _originPoint = "spine_center";
    Engine::Ref<Engine::SceneObject> _iconContainerLeft, _iconContainerRight;
    std::vector<Icon> _icons;
    Engine::Ref<MonsterConditionView> _conditionView;
    Engine::Ref<MonsterConditionIcon> _icon;
    std::string _lastStatusType;   // in the view frame before
    float _forceShowIconTime = 0;  // seconds in which the icon shows whatever happens
    float _vfxTimer = 0;           // seconds that the effect has left
};

/// One volatile status, with the turns that it has left.
class MonsterVolatileView : public MonsterIcon {
    ENGINE_CLASS(MonsterVolatileView, MonsterIcon) {
        FIELD(_icon, Engine::Required);
        FIELD(_cooldownBarsUI);
    }

public:
    /// Another status takes its place once the present one has gone.
    void Show(const std::string& status, int32_t remainingTurns, int32_t turnsDuration);
    void Hide(std::function<void()> onComplete = {});

private:
    void ShowNow(int32_t remainingTurns, int32_t turnsDuration);

    Engine::Ref<Engine::Image> _icon;  // holds the portrait; its own picture is switched off
    Engine::Ref<CooldownBarsUI> _cooldownBarsUI;
    std::string _statusType;
};

class MonsterVolatileController : public MonsterIconsController {
    ENGINE_CLASS(MonsterVolatileController, MonsterIconsController) { FIELD(_volatiles); }

public:
    void MonoAwake() override;
    void OnSimulationUpdateView(SimFrame& frame, float deltaTime) override;

private:
    void OnStatusEvent(const SimKit::Session& game, const StatusInstance& status, StatusEventType type);

    std::vector<Engine::Ref<MonsterVolatileView>> _volatiles;
    std::string _forceStatusType;  // shows in the first place for as long as:
    float _showTime = 0;           // seconds
};

}  // namespace Ostrels
