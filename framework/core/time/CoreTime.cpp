/*
 * Copies the engine clock's values into members, so that readers see the same numbers until the
 * next Update, and derives a custom clock and a frame rate from them. The order in Update matters:
 * the custom clock multiplies the unscaled delta just stored, and the frame rate needs this
 * frame's delta, simulation time and frame number.
 */
#include "framework/core/time/CoreTime.h"

#include <chrono>
#include <cmath>
#include <limits>

#include "engine/world/FrameClock.h"

namespace Ostrels {

CoreTime::CoreTime(Engine::FrameClock& clock)
    : _clock(clock), _fixedDeltaTime(clock.FixedDeltaTime()), _initialFixedDeltaTime(clock.FixedDeltaTime()) {}

void CoreTime::Update() {
    SetDeltaTime();
    SetUnscaledDeltaTime();
    SetSimulationTime();
    SetCustomTime();
    SetFrame();
    CalculateFrameRate();
}

void CoreTime::SetTimeScale(float timeScale) {
    _clock.SetTimeScale(timeScale);
    // Scales the step found at construction, not the current one, so repeated calls do not
    // compound: from 0.02, a scale of 0.5 gives 0.01 however often it is set.
    _clock.SetFixedDeltaTime(_initialFixedDeltaTime * timeScale);
    _fixedDeltaTime = _clock.FixedDeltaTime();
}

float CoreTime::TimeScale() const {
    return _clock.TimeScale();
}

bool CoreTime::IsTimeScaleZero() const {
    const float scale = std::abs(TimeScale());
    // The relative term stays below any scale above zero, so only the tiny absolute bound can make
    // this true.
    return scale < std::max(1e-6f * scale, 8 * std::numeric_limits<float>::denorm_min());
}

int64_t CoreTime::GetUniversalTime() {
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    return std::chrono::duration_cast<std::chrono::milliseconds>(now).count();
}

void CoreTime::SetDeltaTime() {
    _deltaTime = _clock.DeltaTime();
}
void CoreTime::SetUnscaledDeltaTime() {
    _unscaledDeltaTime = _clock.UnscaledDeltaTime();
}
void CoreTime::SetSimulationTime() {
    _simulationTime = static_cast<float>(_clock.RealTime());
}
void CoreTime::SetCustomTime() {
    _customDeltaTime = _unscaledDeltaTime * _customTimeScale;
    _customTime += _customDeltaTime;
}
void CoreTime::SetFrame() {
    _frame = _clock.Frame();
}
void CoreTime::SetUnscaledFixedTime() {
    _unscaledFixedDeltaTime = _clock.UnscaledFixedDeltaTime();
}

void CoreTime::CalculateFrameRate() {
    if (_fpsFrequencyUpdate == 0) {
        _lastFrameTime = _simulationTime;
        _lastFrameCount = _frame;
        _fpsFrequencyUpdate = 1;
    }
    // The window runs down by _deltaTime, but the rate divides by the _simulationTime that passed:
    // 120 frames in 2 seconds give 60 even if the two run at different speeds.
    _fpsFrequencyUpdate -= _deltaTime;
    if (_fpsFrequencyUpdate > 0) return;
    _fpsFrequencyUpdate = 0;
    const float seconds = _simulationTime - _lastFrameTime;
    const auto frames = static_cast<float>(_frame - _lastFrameCount);
    _fps = seconds > 0 ? static_cast<int32_t>(std::nearbyint(frames / seconds)) : 0;
}

}  // namespace Ostrels
