#pragma once
#include <memory>
#include <optional>

#include "simulation/kit/BitStream.h"
#include "simulation/kit/FixedPoint.h"

namespace Ostrels {

class BattleSetup;

// What a match is started from. Every peer holds the same record and the simulation never changes it.
struct RuntimeConfig {
    int32_t Seed = 0;              // of the frame's random generator
    int64_t Map = 0;               // guid; carried for the kit
    int64_t SimulationConfig = 0;  // guid; carried for the kit
    std::shared_ptr<const Ostrels::BattleSetup> BattleSetup;
    SimKit::FP TimelineSpeed = 1;  // factor on the time of timelines

    // Fails, and writes nothing that can be read back, while there is no battle set-up.
    void Serialize(SimKit::BitStream& stream);
    // Empty while there is no battle set-up.
    static std::vector<uint8_t> ToByteArray(RuntimeConfig config);
    // None when the bytes are cut short or broken.
    static std::optional<RuntimeConfig> FromByteArray(std::span<const uint8_t> data);

    std::string Dump() const;  // seed and guids
};

// What each client sends for its own player slot.
struct RuntimePlayer {
    std::string Id;  // of the user

    void Serialize(SimKit::BitStream& stream) { stream.Serialize(Id); }
    static std::vector<uint8_t> ToByteArray(RuntimePlayer player);
    static std::optional<RuntimePlayer> FromByteArray(std::span<const uint8_t> data);

    std::string Dump() const { return {}; }  // a user's id stays out of dumps
};

}  // namespace Ostrels
