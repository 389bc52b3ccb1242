#pragma once
#include <utility>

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

constexpr std::pair<const char*, Ease> EaseNames[] = {
    {"Linear", Ease::Linear},         {"InSine", Ease::InSine},   {"OutSine", Ease::OutSine},
    {"InOutSine", Ease::InOutSine},   {"InQuad", Ease::InQuad},   {"OutQuad", Ease::OutQuad},
    {"InOutQuad", Ease::InOutQuad},   {"InCubic", Ease::InCubic}, {"OutCubic", Ease::OutCubic},
    {"InOutCubic", Ease::InOutCubic}, {"InBack", Ease::InBack},   {"OutBack", Ease::OutBack},
    {"InOutBack", Ease::InOutBack}};
constexpr auto& NamesOf(Ease) {
    return EaseNames;
}

/// The whole project's default.
inline constexpr Ease DefaultEase = Ease::OutQuad;

/// From 0 at time 0 to 1 at time 1.
float Apply(Ease ease, float time);

}  // namespace Engine
