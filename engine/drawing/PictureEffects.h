#pragma once
#include "engine/drawing/Color.h"

namespace Engine {

/// What is done to the finished picture of the world before the screen canvases are drawn. The default changes nothing.
struct PictureEffects {
    Color VignetteColor{0, 0, 0};
    float VignetteIntensity = 0;  // 0..1, darkness towards the corners

    Color ColorFilter{1, 1, 1};  // multiplied with every colour
    float Saturation = 0;        // -100 grey .. 100 doubled
    float Contrast = 0;          // -100 flat grey .. 100 doubled
    float HueShift = 0;          // degrees

    float ChromaticAberration = 0;  // 0..1, colours part towards the edges
    float Bloom = 0;                // strength of the glow around bright places

    bool operator==(const PictureEffects&) const = default;
};

}  // namespace Engine
