// Small movements of objects: authored curves over fields, played by name or by trigger.
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/world/Component.h"
#include "engine/world/Curve.h"

namespace Engine {

/// One number that changes over time.
struct AnimatedValue {
    ENGINE_RECORD(AnimatedValue) {
        FIELD(Target);
        FIELD(Value, Required);
        FIELD(Keys, Required);
    }
    std::string Target;  // a descendant by path; empty for the player's own object
    /// "x", "y", "z", "rotation" (about z), "scale", "scaleX", "scaleY", "active", or a number or colour's alpha of a
    /// component: "MaterialPropertyAnimation._value", "SpriteRenderer._color".
    std::string Value;
    Curve Keys;
};

/// A named movement of an object and what is below it.
struct ObjectAnimation {
    ENGINE_RECORD(ObjectAnimation) {
        FIELD(Name, Required);
        FIELD(Length, Required);
        FIELD(Loop);
        FIELD(Values);
    }
    std::string Name;
    float Length = 1;  // seconds
    bool Loop = false;
    std::vector<AnimatedValue> Values;

    void Apply(SceneObject& root, float time) const;
};

/// Plays one of its animations at a time.
class AnimationPlayer final : public Component {
    ENGINE_CLASS(AnimationPlayer, Component) {
        FIELD(_animations, Required);
        FIELD(_playOnStart);
    }

public:
    struct State {
        const ObjectAnimation* Animation;
        float Speed = 1;
        float Time = 0;  // seconds
    };
    void OnStart() override;
    void OnUpdate(float deltaTime) override;

    std::vector<State>& States();
    /// The first is the default. An unknown name is logged and gives false.
    bool Play(std::string_view name = {});
    void Stop() { _playing = -1; }
    void SetPlayOnStart(bool plays) { _playOnStart = plays; }
    bool IsPlaying() const { return _playing >= 0; }
    /// Shows the present times once, also while stopped.
    void Sample();

private:
    std::vector<ObjectAnimation> _animations;
    bool _playOnStart = true;
    std::vector<State> _states;
    int _playing = -1;
};

/// A way from one state of an animator to another.
struct AnimatorTransition {
    ENGINE_RECORD(AnimatorTransition) {
        FIELD(From);
        FIELD(To, Required);
        FIELD(Trigger);
    }
    std::string From;  // empty: from any other
    std::string To;
    std::string Trigger;  // empty: once the state has ended
};

/// Goes from animation to animation as triggers tell it.
class Animator final : public Component {
    ENGINE_CLASS(Animator, Component) {
        FIELD(_states, Required);
        FIELD(_transitions);
        FIELD(Speed);
    }

public:
    float Speed = 1;

    void OnStart() override;
    void OnUpdate(float deltaTime) override;

    void SetTrigger(std::string_view name);
    struct StateInfo {
        std::string_view Name;
        float NormalizedTime = 0;  // whole numbers count passes
    };
    StateInfo CurrentState() const;
    /// An unknown name is logged.
    void Play(std::string_view state, float normalizedTime = 0);

private:
    std::vector<ObjectAnimation> _states;  // the first is where it starts
    std::vector<AnimatorTransition> _transitions;
    size_t _current = 0;
    float _time = 0;
};

}  // namespace Engine
