#include "engine/world/Input.h"

#include <algorithm>
#include <utility>

namespace Engine {

void Input::FeedTouch(int32_t finger, TouchPhase phase, glm::vec2 position, float pressure) {
    _touchEvents.push_back({finger, phase, position, pressure});
}

void Input::FeedMouseMove(glm::vec2 position) {
    _nextMousePosition = position;
}
void Input::FeedMouseButton(MouseButton button, bool down) {
    _nextButtons[static_cast<size_t>(button)].Set(down);
}
void Input::FeedScroll(glm::vec2 delta) {
    _nextScroll += delta;
}

void Input::FeedKey(Key key, bool down, bool shift, bool control) {
    _nextKeys[static_cast<size_t>(key)].Set(down);
    if (down) _nextKeyPresses.push_back({key, shift, control});
}

void Input::FeedText(std::string_view text) {
    _nextTyped += text;
}

void Input::FeedReleaseAll() {
    for (Press& button : _nextButtons) button.Set(false);
    for (Press& key : _nextKeys) key.Set(false);
    for (const Touch& touch : _touches) FeedTouch(touch.FingerId, TouchPhase::Cancelled, touch.Position, 0);
}

void Input::BeginFrame(float deltaTime) {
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
        touch->DeltaPosition += event.Position - touch->Position;
        touch->Position = touch->RawPosition = event.Position;
        touch->Pressure = event.Pressure;
        touch->MaximumPossiblePressure = 1;
        touch->Phase = event.Phase;
        if (event.Phase != TouchPhase::Moved) settled.push_back(event.Finger);
    }
    _touchEvents = std::move(later);

    _mousePosition = _nextMousePosition;
    _scroll = std::exchange(_nextScroll, {0, 0});
    _buttons = _nextButtons;
    _keys = _nextKeys;
    for (Press& button : _nextButtons) button.NextFrame();
    for (Press& key : _nextKeys) key.NextFrame();
    _keyPresses = std::exchange(_nextKeyPresses, {});
    _typed = std::exchange(_nextTyped, {});
}

}  // namespace Engine
