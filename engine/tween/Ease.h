#pragma once

namespace Engine {

/// How a change runs over its time. Back overshoots a little.
enum class Ease {
    Linear,
    InSine,
    OutSine,
    InOutSine,
    InQuad,
    OutQuad,
    InOutQuad,
    InCubic,
    OutCubic,
    InOutCubic,
    InBack,
    OutBack,
    InOutBack
};

/// The whole project's default.
inline constexpr Ease DefaultEase = Ease::OutQuad;

/// From 0 at time 0 to 1 at time 1.
float Apply(Ease ease, float time);

}  // namespace Engine
