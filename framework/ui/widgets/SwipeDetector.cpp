/*
 * Turns the path of a single finger into one of four swipe events. MonoUpdate notes where and when
 * a touch began and measures it when the same finger ends; Recognize picks the direction.
 */
#include "framework/ui/widgets/SwipeDetector.h"

#include <glm/geometric.hpp>

#include "framework/core/modules/Core.h"
#include "framework/ui/input/InputModule.h"

namespace Ostrels {

void SwipeDetector::MonoUpdate(float deltaTime) {
    _time += deltaTime;
    InputModule* const input = Core::Input();
    if (!input) return;
    const std::vector<Engine::Touch>& touches = input->Touches();
    if (touches.size() != 1) {
        _finger = NoFinger;  // a second finger makes it something else
        return;
    }
    const Engine::Touch touch = touches.front();
    if (touch.Phase == Engine::TouchPhase::Began) {
        _finger = touch.FingerId;
        _startPosition = touch.Position;
        _time = 0;
    } else if (touch.Phase == Engine::TouchPhase::Ended && touch.FingerId == _finger) {
        _finger = NoFinger;
        const glm::vec2 way = touch.Position - _startPosition;
        // With the defaults, 60 pixels in 0.3 seconds count, but 40 pixels or 0.5 seconds do not.
        if (_time < maxSwipeTime && glm::length(way) >= minSwipeDistance) Recognize(way);
    }
}

void SwipeDetector::Recognize(glm::vec2 way) const {
    // Slightly less than the cosine of 45 degrees, about 0.707, so no direction falls between the
    // axes. An exact diagonal passes both tests, and the vertical one wins by coming first.
    constexpr float closeness = 0.7f;  // of the direction to an axis, as a cosine
    // A zero vector has no direction to normalize; it can get here if the minimum distance is set
    // to 0.
    if (glm::length(way) <= 1e-5f) return;
    const glm::vec2 direction = glm::normalize(way);
    if (direction.y > closeness) {
        OnSwipeUp.Raise();
    } else if (direction.y < -closeness) {
        OnSwipeDown.Raise();
    } else if (direction.x < -closeness) {
        OnSwipeLeft.Raise();
    } else if (direction.x > closeness) {
        OnSwipeRight.Raise();
    }
}

}  // namespace Ostrels
