/*
 * Queues what is fed and shows it one frame at a time. Mouse, keys and text collect in _frames:
 * the getters read the front, while the Feed functions compare with the back and add to it.
 * Touches take another way and wait in _touchEvents until BeginFrame works them into _touches.
 * BeginFrame then drops the front, so the next queued frame shows.
 */
#include "engine/world/Input.h"

#include <algorithm>
#include <utility>

namespace Engine {

void Input::FeedTouch(int32_t finger, TouchPhase phase, glm::vec2 position, float pressure) {
    _touchEvents.push_back({finger, phase, position, pressure});
}

bool Input::Frame::HasClick() const {
    return std::ranges::any_of(Buttons, &Press::HasChanged);
}

Input::Frame Input::Frame::Next() const {
    Frame next{.Mouse = Mouse, .Buttons = Buttons, .Keys = Keys};
    // Only Held carries over; the changes belong to one frame.
    for (Press& button : next.Buttons) button = {.Held = button.Held};
    for (Press& key : next.Keys) key = {.Held = key.Held};
    return next;
}

Input::Frame& Input::Coming(bool isAnother) {
    // With a single frame the back is the one that shows now, which must not change any more.
    if (isAnother || _frames.size() == 1) _frames.push_back(_frames.back().Next());
    return _frames.back();
}

void Input::FeedMouseMove(glm::vec2 position) {
    if (position != _frames.back().Mouse) ComingBesideClicks().Mouse = position;
}

void Input::FeedMouseButton(MouseButton button, bool down) {
    const auto index = static_cast<size_t>(button);
    const Frame& last = _frames.back();
    if (down == last.Buttons[index].Held) return;
    // Press, release and press between two frames: the first two share a frame with Down and Up
    // set, and the second press opens another.
    const bool isAgain = down && last.Buttons[index].HasChanged();  // a press and its release show together
    const bool isAfterOther = last.Scroll != glm::vec2(0) || !last.KeyPresses.empty() || !last.Typed.empty();
    Coming(isAgain || isAfterOther).Buttons[index].Set(down);
}

void Input::FeedScroll(glm::vec2 delta) {
    ComingBesideClicks().Scroll += delta;
}

void Input::FeedKey(Key key, bool down, bool shift, bool control) {
    Frame& frame = ComingBesideClicks();
    frame.Keys[static_cast<size_t>(key)].Set(down);
    if (down) frame.KeyPresses.push_back({key, shift, control});
}

void Input::FeedText(std::string_view text) {
    ComingBesideClicks().Typed += text;
}

void Input::FeedReleaseAll() {
    Frame& frame = ComingBesideClicks();
    // Cancel leaves Up unset, so nobody takes this for a release by the player.
    for (Press& button : frame.Buttons) button.Cancel();
    for (Press& key : frame.Keys) key.Set(false);
    for (const Touch& touch : _touches) FeedTouch(touch.FingerId, TouchPhase::Cancelled, touch.Position, 0);
    // Loops over a copy, because FeedTouch appends to _touchEvents and would invalidate the
    // iterators.
    for (const TouchEvent& event : std::vector(_touchEvents)) {
        if (event.Phase == TouchPhase::Began) FeedTouch(event.Finger, TouchPhase::Cancelled, event.Position, 0);
    }
}

void Input::BeginFrame(float deltaTime) {
    // Relies on Ended and Cancelled being the last phases. Such touches have shown for one frame
    // by now.
    std::erase_if(_touches, [](const Touch& touch) { return touch.Phase >= TouchPhase::Ended; });
    for (Touch& touch : _touches) {
        touch.Phase = TouchPhase::Stationary;
        touch.DeltaPosition = {0, 0};
        touch.DeltaTime = deltaTime;
    }
    // One phase a frame and finger: a finger that comes and goes between two frames is seen to begin first, and the
    // rest of its events waits for the next frame.
    std::vector<TouchEvent> later;
    std::vector<int32_t> settled;
    const auto isSettled = [&settled](int32_t finger) {
        return std::find(settled.begin(), settled.end(), finger) != settled.end();
    };
    for (const TouchEvent& event : _touchEvents) {
        if (isSettled(event.Finger)) {
            later.push_back(event);
            continue;
        }
        auto touch = std::find_if(_touches.begin(), _touches.end(),
                                  [&event](const Touch& known) { return known.FingerId == event.Finger; });
        if (touch == _touches.end()) {
            if (event.Phase != TouchPhase::Began) continue;
            touch = _touches.insert(touch, Touch{.FingerId = event.Finger, .Position = event.Position, .TapCount = 1});
        }
        // Moves within a frame add up: from 10 to 14 to 20 gives 4 + 6 = 10.
        touch->DeltaPosition += event.Position - touch->Position;
        touch->Position = touch->RawPosition = event.Position;
        touch->Pressure = event.Pressure;
        touch->MaximumPossiblePressure = 1;
        touch->Phase = event.Phase;
        if (event.Phase != TouchPhase::Moved) settled.push_back(event.Finger);
    }
    _touchEvents = std::move(later);

    // Keeps one frame after the pop, since Now() needs a front.
    if (_frames.size() == 1) _frames.push_back(Now().Next());
    _frames.pop_front();
}

}  // namespace Engine
