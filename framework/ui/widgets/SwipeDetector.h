#pragma once
#include <glm/vec2.hpp>

#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

/// Hears of quick strokes across the screen with a single finger or the mouse.
class SwipeDetector : public MonoObject, public IUpdate {
    ENGINE_CLASS(SwipeDetector, MonoObject) {
        FIELD(minSwipeDistance);
        FIELD(maxSwipeTime);
    }

public:
    Engine::Event<> OnSwipeLeft, OnSwipeRight, OnSwipeUp, OnSwipeDown;

    void MonoUpdate(float deltaTime) override;

private:
    static constexpr int32_t NoFinger = -1;
    void Recognize(glm::vec2 way) const;

    float minSwipeDistance = 50;  // pixels
    float maxSwipeTime = 0.5f;    // seconds
    glm::vec2 _startPosition{0};
    float _time = 0;  // since the start
    int32_t _finger = NoFinger;
};

}  // namespace Ostrels
