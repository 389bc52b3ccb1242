#pragma once
#include "simulation/kit/BitStream.h"

namespace SimKit {

// What one player chose in one tick. All zero means no choice.
struct Input {
    static constexpr int MAX_COUNT = 6;  // input slots, and so players, of a match

    uint8_t Param1 = 0;
    uint8_t Param2 = 0;
    uint8_t Type = 0;
    uint16_t Targets = 0;  // bit i: target slot or creature i is chosen

    // 40 bits.
    void Serialize(BitStream& stream) {
        stream.Serialize(Param1);
        stream.Serialize(Param2);
        stream.Serialize(Type);
        stream.Serialize(Targets);
    }
    int32_t GetHashCode() const {
        uint32_t hash = 311;
        for (uint32_t value : {uint32_t{Param1}, uint32_t{Param2}, uint32_t{Targets}, uint32_t{Type}})
            hash = hash * 31 + value;
        return static_cast<int32_t>(hash);
    }
    friend bool operator==(const Input&, const Input&) = default;
};

}  // namespace SimKit
