#pragma once
#include <vector>

#include "engine/timeline/AnimationPlayer.h"
#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

/// Celebrates a claimed step. Its parts are hidden until the animation brings them back.
class BattlePassStepClaimVFXUI : public MonoObject {
    ENGINE_CLASS(BattlePassStepClaimVFXUI, MonoObject) {
        FIELD(_animation, Engine::Required);
        FIELD(_ignoreDisable);
        FIELD(_container, Engine::Required);
    }

public:
    void Initialize();
    void Show() { _animation->Play(); }

private:
    void HideBelow(const Engine::SceneObject& parent);

    Engine::Ref<Engine::AnimationPlayer> _animation;
    std::vector<Engine::Ref<Engine::SceneObject>> _ignoreDisable;
    Engine::Ref<Engine::SceneObject> _container;
};

}  // namespace Ostrels
