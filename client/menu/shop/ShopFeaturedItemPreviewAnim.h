/*
 * Moves its object along a sine wave around the position it had at the start. An endless tween
 * supplies a growing time, and Float turns that into a height.
 */
#pragma once
#include <cmath>
#include <numbers>

#include "engine/tween/Tween.h"
#include "framework/core/objects/MonoObject.h"
#include "framework/ui/sequences/TweenManager.h"

namespace Ostrels {

/// Lets what is for sale float up and down.
class ShopFeaturedItemPreviewAnim : public MonoObject {
    ENGINE_CLASS(ShopFeaturedItemPreviewAnim, MonoObject) {
        FIELD(_amplitude);
        FIELD(_duration);
        FIELD(_dampingCurve);
    }

public:
    void MonoStart() override {
        _startPos = Owner().LocalPosition();
        _floatTween = Engine::Tween::Of<float>([] { return 0.0f; }, [this](const float& time) { Float(time); },
                                               _duration, _duration)
                          ->SetEase(Engine::Ease::Linear)
                          ->SetLoops(Engine::Tween::Endless, Engine::Loop::Incremental);
        TweenExt::Run(_floatTween, this, UpdateMode::Any);
    }
    void MonoOnDisable() override {
        if (_floatTween) _floatTween->Kill();
    }

private:
    void Float(float time) {
        const float wave = std::sin(2 * std::numbers::pi_v<float> * time / _duration);
        // With the default values, time 0.5 gives a wave of 1 and an offset of 0.5. At 1.5 the
        // wave is -1, the curve gives 0 and so does the offset: the lower half is damped.
        const float offset = _amplitude * wave * Engine::Apply(_dampingCurve, (wave + 1) / 2);
        Owner().SetLocalPosition(_startPos + glm::vec3(0, offset, 0));
    }

    float _amplitude = 0.5f;
    float _duration = 2;  // seconds for once up and down
    Engine::Ease _dampingCurve = Engine::Ease::InOutSine;
    glm::vec3 _startPos{0};
    Engine::TweenRef _floatTween;
};

}  // namespace Ostrels
