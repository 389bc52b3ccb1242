#pragma once
#include "simulation/kit/Fields.h"

namespace SimKit {

// Flags for buttons that are held. This game has none.
enum class InputButtons : int32_t {};
constexpr bool IsFlagSet(InputButtons self, InputButtons flag) {
    return (static_cast<int32_t>(self) & static_cast<int32_t>(flag)) == static_cast<int32_t>(flag);
}
constexpr InputButtons SetFlag(InputButtons self, InputButtons flag) {
    return static_cast<InputButtons>(static_cast<int32_t>(self) | static_cast<int32_t>(flag));
}
constexpr InputButtons ClearFlag(InputButtons self, InputButtons flag) {
    return static_cast<InputButtons>(static_cast<int32_t>(self) & ~static_cast<int32_t>(flag));
}

// What one player chose in one tick. All zero means no choice.
struct Input {
    static constexpr int MAX_COUNT = 6;  // input slots, and so players, of a match

    uint8_t Param1 = 0;
    uint8_t Param2 = 0;
    uint8_t Type = 0;
    uint16_t Targets = 0;  // bit i: target slot or creature i is chosen

    constexpr bool IsDown(InputButtons) const { return false; }
    constexpr bool WasPressed(InputButtons) const { return false; }

    // 40 bits.
    void Serialize(BitStream& stream) {
        stream.Serialize(Param1);
        stream.Serialize(Param2);
        stream.Serialize(Type);
        stream.Serialize(Targets);
    }
    friend bool operator==(const Input&, const Input&) = default;

    static constexpr uint32_t HashSeed = 311;
    static constexpr auto Fields = std::tuple{
        Field{"Param1", &Input::Param1},
        Field{"Param2", &Input::Param2},
        Field{"Type", &Input::Type},
        Field{"Targets", &Input::Targets},
    };
};

}  // namespace SimKit
