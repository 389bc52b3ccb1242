// Changes of values over time. Nothing here runs by itself: the owner advances a tween, with its own idea of time.
//
//     auto fade = Tween::To(group, &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, 0.0f, 0.25f);
//     auto pulse = Sequence::Make();
//     pulse->Append(Tween::Scale(icon, {1.2f, 1.2f, 1}, 0.1f));
//     pulse->Append(Tween::Scale(icon, {1, 1, 1}, 0.1f));
//     pulse->SetLoops(Tween::Endless);
//     ... each frame: pulse->Advance(deltaTime, unscaledDeltaTime);
#pragma once
#include <cmath>
#include <functional>
#include <memory>
#include <type_traits>
#include <vector>

#include "engine/drawing/Color.h"
#include "engine/tween/Ease.h"
#include "engine/world/SceneObject.h"

namespace Engine {

class Tween;
class Sequence;
using TweenRef = std::shared_ptr<Tween>;

/// What a further round does: begin again, run back and forth, or go on from where the last one ended.
enum class Loop { Restart, YoYo, Incremental };

class Tween : public std::enable_shared_from_this<Tween> {
public:
    static constexpr int Endless = -1;

    virtual ~Tween() = default;

    // --- Settings, before the first step. Each returns the tween itself.

    /// Of the change itself; parts of a sequence have their own.
    TweenRef SetEase(Ease ease);
    /// Rounds in all. The largest whole number counts as endless too.
    TweenRef SetLoops(int rounds, Loop kind = Loop::Restart);
    /// Waits once, before the first round.
    TweenRef SetDelay(float seconds);
    /// Follows real time even where the owner's time stands still.
    TweenRef SetUnscaled(bool unscaled = true);
    /// The end value is added to the start value.
    TweenRef SetRelative(bool relative = true);
    TweenRef OnStart(std::function<void()> callback);
    /// After each step.
    TweenRef OnUpdate(std::function<void()> callback);
    /// When it comes to its end by itself or through Complete, and not when it is killed.
    TweenRef OnComplete(std::function<void()> callback);

    // --- Running

    /// One step. A tween always ends in a step, also one that takes no time.
    void Advance(float deltaTime, float unscaledDeltaTime);
    void Advance(float deltaTime) { Advance(deltaTime, deltaTime); }
    void Pause() { _isPaused = true; }
    void Play() { _isPaused = false; }
    /// Stops it where it is, without a callback. Harmless when it has ended.
    void Kill() { _isActive = false; }
    /// Jumps to the end and tells OnComplete. An endless one ends its present round.
    void Complete();

    /// Neither killed nor complete.
    bool IsActive() const { return _isActive; }
    bool IsPlaying() const { return _isActive && !_isPaused; }
    bool IsComplete() const { return _isComplete; }
    /// Seconds since the first step, without the delay.
    float Elapsed() const { return _elapsed > _delay ? _elapsed - _delay : 0; }
    /// One round, and all of it with the delay (infinite when endless).
    float Duration() const { return _duration; }
    float TotalDuration() const;

    /// For whoever manages many tweens.
    int32_t Id = 0;

    // --- Making them. The value is read when the change begins. The target is held weakly: once it is gone nothing
    // moves.

    template <class Target, class Value, class End>
    static TweenRef To(Target* target, Value (Target::*get)() const, void (Target::*set)(std::type_identity_t<Value>),
                       const End& end, float duration) {
        const Ref<Target> held = target;
        return Of<std::remove_cvref_t<Value>>(
            [held, get] { return held ? ((*held).*get)() : std::remove_cvref_t<Value>(); },
            [held, set](const std::remove_cvref_t<Value>& value) {
                if (held) ((*held).*set)(value);
            },
            std::remove_cvref_t<Value>(end), duration);
    }
    /// Any value that can be added and multiplied by a number, colours and whole numbers too.
    template <class Value>
    static TweenRef Of(std::function<Value()> get, std::function<void(const Value&)> set, Value end, float duration);

    static TweenRef Position(SceneObject* target, glm::vec3 end, float duration);
    static TweenRef LocalPosition(SceneObject* target, glm::vec3 end, float duration);
    /// `wholePixels` keeps the rectangle sharp on its way.
    static TweenRef AnchoredPosition(SceneObject* target, glm::vec2 end, float duration, bool wholePixels = false);
    static TweenRef Scale(SceneObject* target, glm::vec3 end, float duration);
    static TweenRef SizeDelta(SceneObject* target, glm::vec2 end, float duration);
    /// Degrees; more than a full turn is possible.
    static TweenRef EulerAngles(SceneObject* target, glm::vec3 end, float duration);

protected:
    explicit Tween(float duration) : _duration(duration < 0 ? 0 : duration) {}

    /// The first step: read where things are.
    virtual void Begin() {}
    /// Shows a moment of one round; `round` counts up only for incremental loops.
    virtual void Show(float seconds, int round) = 0;

    float _duration;
    Ease _ease = DefaultEase;
    bool _isRelative = false;

private:
    friend class Sequence;
    /// Moves to a time since the first step, delay included, in either direction. Returns whether that is the end.
    bool Seek(float seconds, int outerRound);
    void ShowRound(float seconds, int outerRound);
    void Finish();

    float _delay = 0;
    float _elapsed = 0;
    int _rounds = 1;
    int _round = 0;
    Loop _loop = Loop::Restart;
    bool _isUnscaled = false, _isPaused = false, _isActive = true, _isComplete = false, _hasBegun = false;
    std::function<void()> _onStart, _onUpdate, _onComplete;
};

/// Tweens, pauses and calls in an order. A tween that was added belongs to the sequence and is not advanced on its own.
/// Of two that change the same value at the same time, the later added wins.
class Sequence final : public Tween {
public:
    static std::shared_ptr<Sequence> Make() { return std::shared_ptr<Sequence>(new Sequence); }

    /// After all that was added so far.
    Sequence& Append(TweenRef tween);
    /// Together with what was appended last.
    Sequence& Join(TweenRef tween);
    Sequence& Insert(float seconds, TweenRef tween);
    Sequence& AppendInterval(float seconds);
    /// Called when the time passes it forwards.
    Sequence& AppendCallback(std::function<void()> callback);
    Sequence& InsertCallback(float seconds, std::function<void()> callback);

private:
    Sequence() : Tween(0) {}
    void Show(float seconds, int round) override;

    struct Part {
        float Start;
        TweenRef Content;  // or else:
        std::function<void()> Callback;
        bool IsPassed = false;
    };
    void Add(Part part);

    std::vector<Part> _parts;  // by start, then as added
    float _lastStart = 0;
    float _shown = 0;
};

namespace Detail {

template <class Value>
Value Sum(const Value& a, const Value& b) {
    return static_cast<Value>(a + b);
}
inline Color Sum(const Color& a, const Color& b) {
    return {a.R + b.R, a.G + b.G, a.B + b.B, a.A + b.A};
}

template <class Value>
Value Between(const Value& a, const Value& b, float part) {
    if constexpr (std::is_integral_v<Value>) {
        const double start = static_cast<double>(a);
        return static_cast<Value>(std::llround(start + (static_cast<double>(b) - start) * static_cast<double>(part)));
    } else {
        return a + (b - a) * part;
    }
}
inline Color Between(const Color& a, const Color& b, float part) {
    return Color::Mix(a, b, part);
}

template <class Value>
class ValueTween final : public Tween {
public:
    ValueTween(std::function<Value()> get, std::function<void(const Value&)> set, Value end, float duration)
        : Tween(duration), _get(std::move(get)), _set(std::move(set)), _end(end) {}

private:
    void Begin() override {
        _start = _get();
        if (_isRelative) _end = Sum(_start, _end);
    }
    void Show(float seconds, int round) override {
        const float part = (_duration > 0 ? Apply(_ease, seconds / _duration) : 1) + static_cast<float>(round);
        _set(part == 1 ? _end : Between(_start, _end, part));  // the end exactly as given
    }

    std::function<Value()> _get;
    std::function<void(const Value&)> _set;
    Value _start{};
    Value _end;
};

}  // namespace Detail

template <class Value>
TweenRef Tween::Of(std::function<Value()> get, std::function<void(const Value&)> set, Value end, float duration) {
    return std::make_shared<Detail::ValueTween<Value>>(std::move(get), std::move(set), end, duration);
}

}  // namespace Engine
