/*
 * Writes the numbers of authored curves into objects. ObjectAnimation::Apply brings the time
 * within the length, finds each target and sets its transform, active flag or a component's field.
 * AnimationPlayer keeps a time and speed per animation and advances the playing one; Animator has
 * one time for its current state and changes state by trigger or at the end. Neither puts back the
 * values that an object had before.
 */
#include "engine/timeline/AnimationPlayer.h"

#include <algorithm>
#include <cmath>

#include "engine/drawing/Color.h"
#include "engine/world/Log.h"
#include "engine/world/World.h"

namespace Engine {
namespace {

/// A number or a colour's alpha of a component. False when there is none of that name.
bool TrySetField(const SceneObject& object, std::string_view name, float value) {
    // Splits at the first dot: "SpriteRenderer._color" gives the class "SpriteRenderer" and the
    // field "_color". The first component of that class decides, even when it lacks the field.
    const size_t dot = name.find('.');
    if (dot == std::string_view::npos) return false;
    for (const auto& component : object.Components()) {
        const ClassInfo* const info = component->Class();
        if (!info || info->Name != name.substr(0, dot)) continue;
        const FieldInfo* const field = info->FindField(name.substr(dot + 1));
        if (!field) return false;
        void* const member = field->Member(static_cast<Object*>(component.get()));
        if (field->Type == &Detail::TypeOf<float>()) {
            *static_cast<float*>(member) = value;
        } else if (field->Type == &Detail::TypeOf<Color>()) {
            static_cast<Color*>(member)->A = value;
        } else {
            return false;
        }
        return true;
    }
    return false;
}

bool TrySet(SceneObject& object, const std::string& name, float value) {
    glm::vec3 position = object.LocalPosition(), scale = object.LocalScale();
    constexpr std::string_view axes = "xyz";
    if (name.size() == 1 && axes.find(name) != std::string_view::npos) {
        // The place in "xyz" is also the index into the vector, so "y" sets position[1] and leaves
        // the other two.
        position[static_cast<int>(axes.find(name))] = value;
        object.SetLocalPosition(position);
    } else if (name == "rotation") {
        object.SetLocalRotation(EulerRotation({0, 0, value}));
    } else if (name == "scale") {
        object.SetLocalScale(glm::vec3(value));
    } else if (name == "scaleX") {
        object.SetLocalScale({value, scale.y, scale.z});
    } else if (name == "scaleY") {
        object.SetLocalScale({scale.x, value, scale.z});
    } else if (name == "active") {
        object.SetActive(value >= 0.5f);
    } else {
        return TrySetField(object, name, value);
    }
    return true;
}

// Looping wraps with floor, which also holds below zero: with a length of 2, time 5 gives 1 and
// -0.5 gives 1.5. Exactly 2 gives 0, whereas without looping it stays at 2, the last picture.
float WithinLength(const ObjectAnimation& animation, float time) {
    if (!animation.Loop) return std::clamp(time, 0.0f, animation.Length);
    return animation.Length > 0 ? time - std::floor(time / animation.Length) * animation.Length : 0;
}

}  // namespace

void ObjectAnimation::Apply(SceneObject& root, float time) const {
    time = WithinLength(*this, time);
    // A value that finds no target or field is logged at each call, and the rest are still
    // applied. Where two set the same thing, the later one wins.
    for (const AnimatedValue& value : Values) {
        SceneObject* const target = value.Target.empty() ? &root : root.Find(value.Target);
        if (!target || !TrySet(*target, value.Value, value.Keys.At(time))) {
            Log::Error("Nothing to animate at " + value.Target + " " + value.Value, root.Path() + " " + Name);
        }
    }
}

// --- Player

std::vector<AnimationPlayer::State>& AnimationPlayer::States() {
    // Made on first use. The states point into `_animations`, so that list must not grow or move
    // afterwards.
    if (_states.empty()) {
        for (const ObjectAnimation& animation : _animations) _states.push_back({&animation});
    }
    return _states;
}

void AnimationPlayer::OnStart() {
    // A Play that came before the start keeps its choice.
    if (_playOnStart && _playing < 0) Play();
}

bool AnimationPlayer::Play(std::string_view name) {
    std::vector<State>& states = States();
    const auto state = name.empty() ? states.begin() : std::ranges::find_if(states, [name](const State& known) {
        return known.Animation->Name == name;
    });
    if (state == states.end()) {
        Log::Error("There is no animation \"" + std::string(name) + "\"", Describe());
        return false;
    }
    // Starts over even if it is already playing, but keeps the state's speed. Nothing moves until
    // the next update or Sample.
    _playing = static_cast<int>(state - states.begin());
    state->Time = 0;
    return true;
}

void AnimationPlayer::Sample() {
    std::vector<State>& states = States();
    if (states.empty()) return;
    // While stopped, `_playing` is -1 and the first animation is shown.
    const State& state = states[static_cast<size_t>(std::max(_playing, 0))];
    state.Animation->Apply(Owner(), state.Time);
}

void AnimationPlayer::OnUpdate(float deltaTime) {
    if (_playing < 0) return;
    State& state = States()[static_cast<size_t>(_playing)];
    state.Time += deltaTime * state.Speed;
    Sample();
    // Stops after sampling, so the last picture is reached: at length 1, a time of 1.02 is shown
    // as 1.
    if (!state.Animation->Loop && state.Time >= state.Animation->Length) Stop();
}

// --- Animator

void Animator::OnStart() {
    if (!_states.empty()) _states[_current].Apply(Owner(), _time);
}

void Animator::Play(std::string_view name, float normalizedTime) {
    const auto state = std::ranges::find(_states, name, &ObjectAnimation::Name);
    if (state == _states.end()) return Log::Error("There is no state \"" + std::string(name) + "\"", Describe());
    _current = static_cast<size_t>(state - _states.begin());
    _time = normalizedTime * state->Length;
    state->Apply(Owner(), _time);
}

void Animator::SetTrigger(std::string_view name) {
    if (_states.empty()) return;
    // The first fitting transition in authored order is taken. A trigger that fits none is
    // forgotten, not kept for later.
    for (const AnimatorTransition& transition : _transitions) {
        if (transition.Trigger != name) continue;
        if (transition.From.empty() || transition.From == _states[_current].Name) return Play(transition.To);
    }
}

Animator::StateInfo Animator::CurrentState() const {
    if (_states.empty()) return {};
    const ObjectAnimation& state = _states[_current];
    return {state.Name, state.Length > 0 ? _time / state.Length : 0};
}

void Animator::OnUpdate(float deltaTime) {
    if (_states.empty() || Speed == 0) return;
    const ObjectAnimation& state = _states[_current];
    _time += deltaTime * Speed;
    state.Apply(Owner(), _time);
    // A looping state also leaves after its first pass if it has such a transition. Otherwise
    // `_time` grows on, which lets CurrentState count passes: 3 seconds at length 2 give 1.5.
    if (_time < state.Length) return;
    for (const AnimatorTransition& transition : _transitions) {
        if (transition.Trigger.empty() && transition.From == state.Name) return Play(transition.To);
    }
}

}  // namespace Engine
