/*
 * Bends a time between 0 and 1 along a curve, deriving the ways out and in-out from the way in by
 * mirroring it.
 */
#include "engine/tween/Ease.h"

#include <cmath>
#include <numbers>

namespace Engine {
namespace {

// The ways in. The ways out are these turned round.
float Sine(float t) {
    return 1 - std::cos(t * std::numbers::pi_v<float> / 2);
}
float Quad(float t) {
    return t * t;
}
float Cubic(float t) {
    return t * t * t;
}
float Back(float t) {
    constexpr float overshoot = 1.70158f;
    return t * t * ((overshoot + 1) * t - overshoot);
}

}  // namespace

float Apply(Ease ease, float time) {
    // Linear must leave here, as its index below would be -1.
    if (ease == Ease::Linear || time <= 0 || time >= 1) return time <= 0 ? 0 : time >= 1 ? 1 : time;
    static constexpr float (*curves[])(float) = {Sine, Quad, Cubic, Back};
    // After Linear the names stand in threes, in the order of the curves. OutCubic has index 7: 7
    // / 3 = 2 picks Cubic, 7 % 3 = 1 the way out. Both orders must stay in step.
    const int index = static_cast<int>(ease) - static_cast<int>(Ease::InSine);
    const auto in = curves[index / 3];
    switch (index % 3) {
        case 0:
            return in(time);
        case 1:
            return 1 - in(1 - time);
        default:
            return time < 0.5f ? in(2 * time) / 2 : 1 - in(2 - 2 * time) / 2;
    }
}

}  // namespace Engine
