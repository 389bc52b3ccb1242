#pragma once
#include <cstdint>

namespace Ostrels {

// That percentage of the value, rounded down. The product wraps at 32 bits.
constexpr int32_t PercentageOf(int32_t percentage, int32_t value) {
    const int32_t product = static_cast<int32_t>(static_cast<uint32_t>(percentage) * static_cast<uint32_t>(value));
    return product / 100 - (product % 100 < 0 ? 1 : 0);
}

struct Range {
    int32_t Min = 0;
    int32_t Max = 0;

    constexpr int32_t Clamp(int32_t value) const { return value < Min ? Min : value > Max ? Max : value; }
    // Min and Max are percentages of the base.
    constexpr int32_t Clamp(int32_t base, int32_t value) const {
        return Range{PercentageOf(Min, base), PercentageOf(Max, base)}.Clamp(value);
    }
};

}  // namespace Ostrels
