#pragma once
#include "client/device/AudioEventManager.h"
#include "engine/tween/Tween.h"
#include "engine/ui/CanvasElement.h"
#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

/// How the frame of a reward comes onto the screen: the rarer, the grander. Without Play it just stands there.
class RewardEntrance : public MonoObject {
    ENGINE_CLASS(RewardEntrance, MonoObject) {
        FIELD(_group, Engine::Required);
        FIELD(_scale);
        FIELD(_duration);
        FIELD(_ease);
        FIELD(_glint, Engine::Required);
        FIELD(_rays, Engine::Required);
        FIELD(_raysStay);
        FIELD(_shake);
        FIELD(_sound);
    }

public:
    /// After that many seconds, and invisible until then.
    void Play(float delay);

private:
    void Land();

    Engine::Ref<Engine::CanvasGroup> _group;
    float _scale = 0.8f;  // to begin with
    float _duration = 0.2f;
    Engine::Ease _ease = Engine::Ease::OutCubic;
    // Frames without one of them have it inactive.
    Engine::Ref<Engine::SceneObject> _glint;  // runs across, from the left to the right
    Engine::Ref<Engine::CanvasGroup> _rays;
    bool _raysStay = false;
    float _shake = 0;  // how far all rewards jump when it lands
    AudioEventClip _sound;
};

}  // namespace Ostrels
