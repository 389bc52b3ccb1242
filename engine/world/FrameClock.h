#pragma once
#include <cstdint>

namespace Engine {

/// The engine's time, refreshed at the start of every frame. Seconds.
class FrameClock {
public:
    /// Scaled and real length of this frame.
    float DeltaTime() const { return _delta; }
    float UnscaledDeltaTime() const { return _unscaledDelta; }
    /// Real time since the world began.
    double RealTime() const { return _realTime; }
    /// Number of this frame; the first is 1.
    int32_t Frame() const { return _frame; }

    float TimeScale() const { return _timeScale; }
    /// 0 stops scaled time and with it the fixed steps.
    void SetTimeScale(float scale) { _timeScale = scale < 0 ? 0 : scale; }

    /// Length of a fixed step in scaled time.
    float FixedDeltaTime() const { return _fixedDelta; }
    /// A step of 0 would never let a frame end, so the shortest is a tenth of a millisecond.
    void SetFixedDeltaTime(float seconds) { _fixedDelta = seconds < ShortestStep ? ShortestStep : seconds; }
    /// Real length of a fixed step.
    float UnscaledFixedDeltaTime() const { return _timeScale > 0 ? _fixedDelta / _timeScale : _fixedDelta; }

private:
    friend class World;
    static constexpr float ShortestStep = 0.0001f;
    static constexpr float LongestFrame = 1.0f / 3;

    /// Starts a frame that took this long.
    void Advance(float seconds) {
        _unscaledDelta = seconds;
        // After a stall the game goes on slowly instead of jumping.
        _delta = (seconds < LongestFrame ? seconds : LongestFrame) * _timeScale;
        _realTime += seconds;
        ++_frame;
        _pendingFixed += _delta;
    }
    bool TakeFixedStep() {
        if (_timeScale == 0 || _pendingFixed < _fixedDelta) return false;
        _pendingFixed -= _fixedDelta;
        return true;
    }

    float _delta = 0, _unscaledDelta = 0, _timeScale = 1, _fixedDelta = 0.02f, _pendingFixed = 0;
    double _realTime = 0;
    int32_t _frame = 0;
};

}  // namespace Engine
