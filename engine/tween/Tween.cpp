/*
 * Turns steps of time into shown values. Advance adds up the elapsed time and gives it to Seek,
 * which begins the tween once its delay is over, goes through the rounds and shows a moment of one
 * through ShowRound and the virtual Show. A Sequence shows itself by calling Seek on its parts,
 * whose own elapsed time is not used. Callbacks run in between and may kill the tween, so
 * _isActive is asked again after them.
 */
#include "engine/tween/Tween.h"

#include <limits>

namespace Engine {

TweenRef Tween::SetEase(Ease ease) {
    _ease = ease;
    return shared_from_this();
}

TweenRef Tween::SetLoops(int rounds, Loop kind) {
    // Any negative number is endless, and 0 still plays one round.
    _rounds = rounds < 0 || rounds == std::numeric_limits<int>::max() ? Endless : std::max(rounds, 1);
    _loop = kind;
    return shared_from_this();
}

TweenRef Tween::SetDelay(float seconds) {
    _delay = std::max(seconds, 0.0f);
    return shared_from_this();
}

TweenRef Tween::SetUnscaled(bool unscaled) {
    _isUnscaled = unscaled;
    return shared_from_this();
}

TweenRef Tween::SetRelative(bool relative) {
    _isRelative = relative;
    return shared_from_this();
}

TweenRef Tween::OnStart(std::function<void()> callback) {
    _onStart = std::move(callback);
    return shared_from_this();
}

TweenRef Tween::OnUpdate(std::function<void()> callback) {
    _onUpdate = std::move(callback);
    return shared_from_this();
}

TweenRef Tween::OnComplete(std::function<void()> callback) {
    _onComplete = std::move(callback);
    return shared_from_this();
}

float Tween::TotalDuration() const {
    return _rounds == Endless ? std::numeric_limits<float>::infinity()
                              : _delay + _duration * static_cast<float>(_rounds);
}

void Tween::Advance(float deltaTime, float unscaledDeltaTime) {
    if (!IsPlaying()) return;
    const TweenRef self = shared_from_this();  // a callback may drop the last reference
    _elapsed += _isUnscaled ? unscaledDeltaTime : deltaTime;
    // Seek can report the end although a callback has just killed the tween; OnComplete must not
    // follow then.
    if (Seek(_elapsed, 0) && _isActive) Finish();
}

void Tween::Complete() {
    if (!_isActive) return;
    const TweenRef self = shared_from_this();
    Seek(_rounds == Endless ? _delay + _duration * static_cast<float>(_round + 1) : TotalDuration(), 0);
    if (_isActive) Finish();
}

void Tween::Finish() {
    // Both are set before the callback, so that a Complete or Advance from inside it does nothing.
    _isComplete = true;
    _isActive = false;
    if (_onComplete) _onComplete();
}

bool Tween::Seek(float seconds, int outerRound) {
    if (!_hasBegun) {
        if (seconds < _delay) return false;
        _hasBegun = true;
        // Runs before Begin, so what this callback changes is still part of the start value read
        // there.
        if (_onStart) _onStart();
        Begin();
    }
    const float time = std::max(seconds - _delay, 0.0f);
    const bool isAtEnd = _rounds != Endless && time >= _duration * static_cast<float>(_rounds);
    int round = _duration > 0 ? static_cast<int>(time / _duration) : 0;
    // The end belongs to the last round at its full length. Two rounds of 0.5 seconds give 2 at
    // time 1, but the last index is 1.
    if (isAtEnd) round = _rounds - 1;
    // Every round is seen to its end, so that the next one starts from there.
    while (_round < round && _isActive) {
        ShowRound(_duration, outerRound);
        ++_round;
        // A Sequence sees this as a move backwards and opens the parts ahead again for the next
        // round.
        if (_loop == Loop::Restart) ShowRound(0, outerRound);
    }
    // Set before ShowRound, which reads it. On a move back to an earlier round the loop above does
    // nothing, and this alone changes the round.
    _round = round;
    const float withinRound = round == 0 ? time : time - _duration * static_cast<float>(round);
    if (_isActive) ShowRound(isAtEnd ? _duration : withinRound, outerRound);
    if (_isActive && _onUpdate) _onUpdate();
    return isAtEnd;
}

// In a YoYo of 2 seconds, 0.5 into round 1 shows 1.5. In an incremental loop the round is added to
// the part of the way: linear from 10 to 14, the middle of round 2 is 2.5 ways, so 20.
void Tween::ShowRound(float seconds, int outerRound) {
    const bool isBackwards = _loop == Loop::YoYo && _round % 2 == 1;
    Show(isBackwards ? _duration - seconds : seconds, outerRound + (_loop == Loop::Incremental ? _round : 0));
}

TweenRef Tween::Position(SceneObject* target, glm::vec3 end, float duration) {
    return To(target, &SceneObject::Position, &SceneObject::SetPosition, end, duration);
}

TweenRef Tween::LocalPosition(SceneObject* target, glm::vec3 end, float duration) {
    return To(target, &SceneObject::LocalPosition, &SceneObject::SetLocalPosition, end, duration);
}

TweenRef Tween::AnchoredPosition(SceneObject* target, glm::vec2 end, float duration, bool wholePixels) {
    const Ref<SceneObject> held = target;
    return Of<glm::vec2>([held] { return held ? held->AnchoredPosition() : glm::vec2(0); },
                         [held, wholePixels](const glm::vec2& value) {
                             // Only the written value is rounded; start and end stay exact, so no
                             // error builds up.
                             if (held) held->SetAnchoredPosition(wholePixels ? glm::round(value) : value);
                         },
                         end, duration);
}

TweenRef Tween::Scale(SceneObject* target, glm::vec3 end, float duration) {
    return To(target, &SceneObject::LocalScale, &SceneObject::SetLocalScale, end, duration);
}

TweenRef Tween::SizeDelta(SceneObject* target, glm::vec2 end, float duration) {
    return To(target, &SceneObject::SizeDelta, &SceneObject::SetSizeDelta, end, duration);
}

TweenRef Tween::EulerAngles(SceneObject* target, glm::vec3 end, float duration) {
    return To(target, &SceneObject::LocalEulerAngles, &SceneObject::SetLocalEulerAngles, end, duration);
}

// --- Sequence

void Sequence::Add(Part part) {
    // The length is read now, so delay and loops must be set before a tween is added.
    const float end = part.Start + (part.Content ? part.Content->TotalDuration() : 0);
    _duration = std::max(_duration, end);
    _lastStart = part.Start;
    const auto after =
        std::find_if(_parts.begin(), _parts.end(), [&part](const Part& known) { return known.Start > part.Start; });
    _parts.insert(after, std::move(part));
}

Sequence& Sequence::Append(TweenRef tween) {
    return Insert(_duration, std::move(tween));
}
Sequence& Sequence::Join(TweenRef tween) {
    return Insert(_lastStart, std::move(tween));
}

Sequence& Sequence::Insert(float seconds, TweenRef tween) {
    Add({seconds, std::move(tween), nullptr});
    return *this;
}

Sequence& Sequence::AppendInterval(float seconds) {
    // A Join after this starts together with the pause, an Append after it. With 1 second so far
    // and a pause of 0.5, these are 1 and 1.5.
    _lastStart = _duration;
    _duration += std::max(seconds, 0.0f);
    return *this;
}

Sequence& Sequence::AppendCallback(std::function<void()> callback) {
    return InsertCallback(_duration, std::move(callback));
}

Sequence& Sequence::InsertCallback(float seconds, std::function<void()> callback) {
    // Add moves _lastStart to the callback. It is put back so that Join does not go by callbacks.
    const float lastStart = _lastStart;
    Add({seconds, nullptr, std::move(callback)});
    _lastStart = lastStart;
    return *this;
}

void Sequence::Show(float seconds, int round) {
    // Standing still counts as forwards, so that the first Show at 0 reaches the parts that start
    // there.
    const bool isForward = seconds >= _shown;
    _shown = seconds;
    if (isForward) {
        for (size_t i = 0; i < _parts.size() && IsActive(); ++i) {
            Part& part = _parts[i];
            if (part.Start > seconds || part.IsPassed) continue;
            if (part.Content) {
                if (!part.Content->_isActive && !part.Content->_isComplete) continue;  // killed on its own
                if (!part.Content->Seek(seconds - part.Start, round)) continue;
                part.IsPassed = true;
                // Called directly and not through Finish, which would make the content inactive.
                // Seek shows nothing on an inactive tween, so the part could not run again in a
                // further round.
                if (part.Content->_onComplete) part.Content->_onComplete();
            } else {
                part.IsPassed = true;
                part.Callback();
            }
        }
        return;
    }
    // From last to first, so that where several parts change one value, the earliest has the last
    // word and its value stays.
    for (size_t i = _parts.size(); i-- > 0 && IsActive();) {
        Part& part = _parts[i];
        if (part.Content && part.Content->_hasBegun && part.Start + part.Content->TotalDuration() > seconds) {
            // A part that lies wholly ahead is put at its start: going back to 0.5 seeks 0 in a
            // part from 1 to 2. Parts that have not begun are left alone, since Seek could begin
            // them.
            part.Content->Seek(std::max(seconds - part.Start, 0.0f), round);
            part.IsPassed = false;
        }
        // Callbacks are not called on the way back, only made ready for the next pass forwards.
        if (part.Callback && part.Start > seconds) part.IsPassed = false;
    }
}

}  // namespace Engine
