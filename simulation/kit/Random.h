#pragma once
#include "simulation/kit/BitStream.h"
#include "simulation/kit/FixedPoint.h"

namespace SimKit {

// The generator of a frame: rolled back and copied with it. Every draw takes exactly one step, whatever its range.
struct RandomGenerator {
    uint64_t State = 0;

    // In [low, high); low when the range is empty.
    constexpr int Next(int low, int high) { return low + static_cast<int>(Below(Width(low, high))); }
    // In [low, high].
    constexpr int NextInclusive(int low, int high) { return low + static_cast<int>(Below(Width(low, high) + 1)); }
    constexpr FP Next(FP low, FP high) {
        return FP::FromRaw(low.RawValue + static_cast<int64_t>(Below(Width(low.RawValue, high.RawValue))));
    }
    constexpr FP NextInclusive(FP low, FP high) {
        return FP::FromRaw(low.RawValue + static_cast<int64_t>(Below(Width(low.RawValue, high.RawValue) + 1)));
    }

    void Serialize(BitStream& stream) { stream.Serialize(State); }
    constexpr int32_t GetHashCode() const {
        return static_cast<int32_t>(static_cast<uint32_t>(State) ^ static_cast<uint32_t>(State >> 32));
    }
    std::string ToString() const { return std::to_string(State); }

private:
    static constexpr uint64_t Width(int64_t low, int64_t high) {
        return high > low ? static_cast<uint64_t>(high - low) : 0;
    }
    // 0 when the width is.
    constexpr uint64_t Below(uint64_t width) {
        State += 0x9E3779B97F4A7C15u;
        uint64_t z = State;
        z = (z ^ (z >> 30)) * 0xBF58476D1CE4E5B9u;
        z = (z ^ (z >> 27)) * 0x94D049BB133111EBu;
        z ^= z >> 31;
        return static_cast<uint64_t>((static_cast<unsigned __int128>(z) * width) >> 64);
    }
};

}  // namespace SimKit
