#pragma once
#include <vector>

namespace Engine {

/// A value over time through authored points. Authored as [[time, value], ...] or [[time, value, slope], ...].
struct Curve {
    struct Point {
        float Time = 0;
        float Value = 0;
        float SlopeIn = 0;
        float SlopeOut = 0;
    };
    std::vector<Point> Points;  // by time

    /// Before the first point and after the last the value stands still; without points it is 0.
    float At(float time) const;
};

}  // namespace Engine
