#pragma once
#include <compare>
#include <cstdint>

namespace SimKit {

// A number with 16 fraction bits in 64 bits (1.0 = 65536). Products are floored, quotients cut toward zero;
// a division by zero gives zero, so that no data can stop a match.
struct FP {
    int64_t RawValue = 0;

    constexpr FP() = default;
    constexpr FP(int value) : RawValue(int64_t{value} * 65536) {}
    static constexpr FP FromRaw(int64_t raw) {
        FP result;
        result.RawValue = raw;
        return result;
    }
    static constexpr FP FromRatio(int64_t numerator, int64_t denominator) {
        return FromRaw(numerator * 65536 / denominator);
    }

    constexpr int FloorToInt() const { return static_cast<int>(RawValue >> 16); }

    friend constexpr FP operator+(FP a, FP b) { return FromRaw(a.RawValue + b.RawValue); }
    friend constexpr FP operator-(FP a, FP b) { return FromRaw(a.RawValue - b.RawValue); }
    friend constexpr FP operator-(FP a) { return FromRaw(-a.RawValue); }
    friend constexpr FP operator*(FP a, FP b) { return FromRaw((a.RawValue * b.RawValue) >> 16); }
    friend constexpr FP operator/(FP a, FP b) {
        return b.RawValue == 0 ? FP{} : FromRaw(a.RawValue * 65536 / b.RawValue);
    }
    constexpr FP& operator+=(FP other) { return *this = *this + other; }
    constexpr FP& operator-=(FP other) { return *this = *this - other; }
    friend constexpr auto operator<=>(FP, FP) = default;
};

template <class T>
constexpr T Clamp(T value, T low, T high) {
    return value < low ? low : high < value ? high : value;
}

}  // namespace SimKit
