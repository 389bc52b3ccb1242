/*
 * Turns the match and player configurations into bytes and back. One Serialize serves both
 * directions, so the order of its fields is the format, and changing it makes existing data
 * unreadable. Failure shows as an empty array when a RuntimeConfig is written and as nullopt when
 * either type is read.
 */
#include "simulation/rules/setup/RuntimeConfig.h"

#include "simulation/kit/Asset.h"
#include "simulation/rules/setup/BattleSetup.h"

namespace Ostrels {

void RuntimeConfig::Serialize(SimKit::BitStream& stream) {
    stream.Serialize(Seed);
    stream.Serialize(Map);
    stream.Serialize(SimulationConfig);
    // A stream being written needs a setup; when reading, none is expected yet and an empty one is
    // filled.
    if (stream.Writing() && !BattleSetup) return stream.Fail();
    // Works on a copy, so that reading cannot change a setup that other configurations may share.
    auto setup =
        BattleSetup ? std::make_shared<Ostrels::BattleSetup>(*BattleSetup) : std::make_shared<Ostrels::BattleSetup>();
    setup->Serialize(stream);
    BattleSetup = std::move(setup);
    stream.Serialize(TimelineSpeed.RawValue);
}

std::vector<uint8_t> RuntimeConfig::ToByteArray(RuntimeConfig config) {
    SimKit::BitStream stream;
    config.Serialize(stream);
    return stream.Failed() ? std::vector<uint8_t>() : stream.TakeWritten();
}

std::optional<RuntimeConfig> RuntimeConfig::FromByteArray(std::span<const uint8_t> data) {
    SimKit::BitStream stream(data);
    RuntimeConfig config;
    config.Serialize(stream);
    if (stream.Failed()) return std::nullopt;
    return config;
}

std::string RuntimeConfig::Dump() const {
    return "\nSeed: " + std::to_string(Seed) + "\nMap.Guid: " + SimKit::GuidToText(Map) +
           "\nSimulationConfig.Guid: " + SimKit::GuidToText(SimulationConfig) + " \n";
}

std::vector<uint8_t> RuntimePlayer::ToByteArray(RuntimePlayer player) {
    SimKit::BitStream stream;
    player.Serialize(stream);
    return stream.TakeWritten();
}

std::optional<RuntimePlayer> RuntimePlayer::FromByteArray(std::span<const uint8_t> data) {
    SimKit::BitStream stream(data);
    RuntimePlayer player;
    player.Serialize(stream);
    if (stream.Failed()) return std::nullopt;
    return player;
}

}  // namespace Ostrels
