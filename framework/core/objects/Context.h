#pragma once

namespace Ostrels {

/// A source of time that objects and routines follow. Its functions give seconds of this frame and of this fixed step.
class Context {
public:
    static constexpr const char* DefaultContextId = "default";
    static constexpr const char* UnscaledContextId = "unscaled";
    static constexpr const char* VfxContextId = "vfx";
    static constexpr const char* AnimationContextId = "animations";

    virtual ~Context() = default;
    virtual float GetDeltaTime() const = 0;
    virtual float GetFixedDeltaTime() const = 0;
};

/// Game time: follows the time scale and stands still while the game is paused.
class DefaultContext : public Context {
public:
    float GetDeltaTime() const override;
    float GetFixedDeltaTime() const override;
};

/// Real time.
class UnscaleContext : public Context {
public:
    float GetDeltaTime() const override;
    float GetFixedDeltaTime() const override;
};

/// Real time at a speed of its own, which "vfx" and "animations" share.
class CustomSpeedContext : public Context {
public:
    float GetDeltaTime() const override;
    float GetFixedDeltaTime() const override;
    void SetSpeed(float speed);
};

class VFXContext : public CustomSpeedContext {};
class AnimationContext : public CustomSpeedContext {};

}  // namespace Ostrels
