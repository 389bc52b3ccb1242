#pragma once
#include "framework/core/objects/MonoObject.h"
#include "framework/core/routines/Routines.h"

namespace Ostrels {

/// Draws attention to its object from time to time: it swells a little and comes back.
class AnimationPulse : public MonoObject {
    ENGINE_CLASS(AnimationPulse, MonoObject) {
        FIELD(_pulseDuration);
        FIELD(_scaleMultiplier);
        FIELD(_pulseLoops);
        FIELD(_delayBetweenRepeat);
        FIELD(_loop);
        FIELD(_animateOnEnable);
    }

public:
    void MonoOnEnable() override;
    void MonoOnDisable() override { _routine.Kill(); }

private:
    void WaitForPulse();
    void Pulse();

    float _pulseDuration = 0.2f;  // of one loop, seconds
    float _scaleMultiplier = 1.1f;
    int _pulseLoops = 3;
    float _delayBetweenRepeat = 20;  // also before the first
    bool _loop = true;
    bool _animateOnEnable = true;
    RoutineRef _routine;
};

}  // namespace Ostrels
