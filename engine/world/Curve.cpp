/*
 * Finds the two points around a time and blends their values and slopes.
 */
#include "engine/world/Curve.h"

#include <algorithm>

namespace Engine {

float Curve::At(float time) const {
    if (Points.empty()) return 0;
    const auto next = std::find_if(Points.begin(), Points.end(), [time](const Point& p) { return p.Time > time; });
    if (next == Points.begin()) return Points.front().Value;
    if (next == Points.end()) return Points.back().Value;
    const Point& a = next[-1];
    const Point& b = *next;
    // A cubic through both points with the authored slopes.
    const float length = b.Time - a.Time;
    // The search leaves a.Time <= time < b.Time, so length is above zero. Between values 0 and 1
    // with flat slopes, t = 0.25 gives 0.15625.
    const float t = (time - a.Time) / length;
    const float t2 = t * t, t3 = t2 * t;
    return (2 * t3 - 3 * t2 + 1) * a.Value + (t3 - 2 * t2 + t) * length * a.SlopeOut + (3 * t2 - 2 * t3) * b.Value +
           (t3 - t2) * length * b.SlopeIn;
}

}  // namespace Engine
