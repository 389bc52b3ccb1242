// What icons around a creature have in common.
#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "client/battle/creatures/Providers.h"
#include "client/battle/timeline/RepeatedEvents.h"
#include "client/match/session/ISimulationViewUpdate.h"
#include "client/match/session/SimulationModule.h"
#include "engine/tween/Tween.h"
#include "engine/ui/CanvasElement.h"
#include "framework/core/modules/Core.h"
#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

struct BattleMonsterState;

/// Pops up and goes away again. It starts hidden.
class MonsterIcon : public MonoObject {
    ENGINE_CLASS(MonsterIcon, MonoObject) {
        FIELD(_canvasGroup, Engine::Required);
        FIELD(_animDuration);
    }

public:
    bool IsActive() const { return _isActive; }

    void InitialSetup() override;
    void MonoDestroy() override;

protected:
    struct Look {
        float Alpha;
        glm::vec3 Scale;
        /// Where it comes to rest after an overshoot.
        std::optional<glm::vec3> Rest = {};
    };
    /// Takes the place of an earlier change, whose `onComplete` then never comes.
    void ChangeTo(const Look& look, std::function<void()> onComplete = {});

    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    float _animDuration = 0.25f;  // seconds
    bool _isActive = false;

private:
    Engine::TweenRef _sequence;
};

/// Follows one creature of the battle each view frame, after the mirror was refreshed.
class MonsterIconsController : public MonoObject, public ISimulationViewUpdate, public IMonsterModelPart {
    ENGINE_CLASS(MonsterIconsController, MonoObject) {}

public:
    void SetEntityRef(SimKit::EntityRef entity) override { _entityRef = entity; }
    std::string SimulationRunnerId() override;
    void MonoDestroy() override { _subscriptions.clear(); }

protected:
    template <class E>
    void Listen(std::function<void(const E&)> call) {
        if (const auto* simulation = Core::GetModule<SimulationModule>())
            _subscriptions.push_back(simulation->Callbacks().Subscribe<E>([this, call](E& event) {
                if (!_shown.IsRepeated(event)) call(event);
            }));
    }
    /// Null while the mirror does not know the creature.
    BattleMonsterState* FindState() const;
    /// Players choose their actions.
    static bool IsWaiting();
    /// Above the creature, at one of its named places.
    void ShowText(const std::string& text, std::string_view place) const;

    SimKit::EntityRef _entityRef;

private:
    std::vector<SimKit::Subscription> _subscriptions;
    RepeatedEvents _shown;
};

}  // namespace Ostrels
