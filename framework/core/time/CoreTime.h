#pragma once
#include <cstdint>

namespace Engine {
class FrameClock;
}

namespace Ostrels {

/// The framework's clock, refreshed once a frame from the engine's. Seconds.
class CoreTime {
public:
    explicit CoreTime(Engine::FrameClock& clock);

    float DeltaTime() const { return _deltaTime; }
    /// The scaled fixed step.
    float FixedDeltaTime() const { return _fixedDeltaTime; }
    float UnscaledFixedDeltaTime() const { return _unscaledFixedDeltaTime; }
    float UnscaledDeltaTime() const { return _unscaledDeltaTime; }
    /// Real time since the application started.
    float SimulationTime() const { return _simulationTime; }
    /// The custom clock runs on real time multiplied by its own scale.
    float CustomTime() const { return _customTime; }
    float CustomDeltaTime() const { return _customDeltaTime; }
    float CustomTimeScale() const { return _customTimeScale; }
    int32_t Frame() const { return _frame; }
    /// Frames per second over about the last second.
    int32_t FPS() const { return _fps; }

    void Update();
    /// Changes the speed of the whole game and its fixed step with it.
    void SetTimeScale(float timeScale);
    /// Counts from the next Update on.
    void SetCustomTimeScale(float timeScale) { _customTimeScale = timeScale; }
    float TimeScale() const;
    bool IsTimeScaleZero() const;
    /// Milliseconds since 1970, UTC.
    static int64_t GetUniversalTime();

    // Each refreshes what it is named after; Update does all but the last.
    void SetDeltaTime();
    void SetUnscaledDeltaTime();
    void SetSimulationTime();
    void SetCustomTime();
    void SetFrame();
    void CalculateFrameRate();
    void SetUnscaledFixedTime();

private:
    Engine::FrameClock& _clock;
    float _deltaTime = 0;
    float _fixedDeltaTime;
    float _unscaledFixedDeltaTime = 0;
    float _unscaledDeltaTime = 0;
    float _simulationTime = 0;
    float _customTime = 0;
    float _customDeltaTime = 0;
    float _customTimeScale = 1;
    int32_t _frame = 0;
    int32_t _fps = 0;
    float _initialFixedDeltaTime;
    // The window over which the frame rate is measured; 0 means that none is open.
    float _fpsFrequencyUpdate = 0;
    int32_t _lastFrameCount = 0;
    float _lastFrameTime = 0;
};

}  // namespace Ostrels
