#pragma once
#include "simulation/kit/Dump.h"

namespace SimKit {

class Session;

enum class EventFlags : uint32_t { None = 0, Synced = 1, Server = 2, Client = 4 };

// Something that the simulation tells the presentation about one tick. Events are not part of the frame's state.
// References to collections inside their records must not be followed: the frame may have moved on.
class Event {
public:
    Event(int id, uint32_t flags) : Id(id), Flags(flags) {}
    virtual ~Event() = default;

    const int Id;
    const uint32_t Flags;
    Session* Game = nullptr;  // the match it belongs to, set when it is delivered
    int Tick = 0;

    bool Synced() const { return Flags & static_cast<uint32_t>(EventFlags::Synced); }
    virtual const char* Name() const = 0;
    virtual int32_t GetHashCode() const = 0;  // of its contents
    // The contents without the collections that they refer to: equal events are written alike on every peer.
    virtual void Write(BitStream& stream) = 0;
    // Told even when its tick is only caught up with: who comes back must hear of it.
    virtual bool IsLasting() const { return false; }
    virtual JsonNode Dump(const Dumper&) const { return {}; }
    virtual void Reset() = 0;  // to empty contents, for another use
};

}  // namespace SimKit
