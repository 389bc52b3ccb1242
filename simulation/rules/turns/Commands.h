/*
 * The two commands differ in payload: a surrender carries nothing, an emote carries its index.
 */
#pragma once
#include "simulation/kit/Command.h"

// What players send besides their input.
namespace Ostrels {

class SurrenderCommand final : public SimKit::Command {
public:
    void Serialize(SimKit::BitStream&) override {}
    std::unique_ptr<SimKit::Command> Create() const override { return std::make_unique<SurrenderCommand>(); }
};

class EmoteCommand final : public SimKit::Command {
public:
    explicit EmoteCommand(int32_t emoteIndex = 0) : EmoteIndex(emoteIndex) {}
    void Serialize(SimKit::BitStream& stream) override { stream.Serialize(EmoteIndex); }
    // The new command starts at index 0, not with this one's index; Serialize is what carries the
    // value.
    std::unique_ptr<SimKit::Command> Create() const override { return std::make_unique<EmoteCommand>(); }

    int32_t EmoteIndex;
};

}  // namespace Ostrels
