#pragma once
#include <glm/vec2.hpp>

#include "engine/drawing/Geometry.h"

namespace Engine {

/// The drawing area. Set by the window or by whoever runs the world without one.
struct Screen {
    glm::ivec2 Size{1920, 1080};      // pixels
    Rect SafeArea{0, 0, 1920, 1080};  // pixels, clear of notches and round corners
    float DotsPerInch = 96;
    bool NeverSleep = false;

    void Resize(glm::ivec2 size) {
        Size = size;
        SafeArea = {0, 0, static_cast<float>(size.x), static_cast<float>(size.y)};
    }
};

}  // namespace Engine
