#pragma once
#include "simulation/kit/Asset.h"
#include "simulation/kit/Command.h"
#include "simulation/kit/ComponentRegistry.h"
#include "simulation/kit/Event.h"

namespace SimKit {

// Events in use or waiting to be used again.
class EventPool {
public:
    template <class E>
    E* Take() {
        if (static_cast<size_t>(E::ID) >= _free.size()) _free.resize(E::ID + 1);
        auto& free = _free[E::ID];
        if (free.empty()) return new E;
        E* event = static_cast<E*>(free.back().release());
        free.pop_back();
        return event;
    }
    void GiveBack(Event* event) {
        event->Reset();
        _free[event->Id].emplace_back(event);
    }

private:
    std::vector<std::vector<std::unique_ptr<Event>>> _free;  // by id
};

// The systems of a match that implement one interface, in system order.
template <class Interface>
class Implementers {
public:
    explicit Implementers(const std::vector<std::unique_ptr<System>>& systems) {
        for (const auto& system : systems)
            if (auto* implementer = dynamic_cast<Interface*>(system.get()))
                _entries.push_back({system->Index, implementer});
    }

    template <class FrameType, class Call>
    void ForEachEnabled(FrameType& frame, Call&& call) const {
        for (const Entry& entry : _entries)
            if (frame.IsSystemEnabled(entry.SystemIndex)) call(*entry.Implementer);
    }

private:
    struct Entry {
        int SystemIndex;
        Interface* Implementer;
    };
    std::vector<Entry> _entries;
};

// A system that is told when a player's data arrived. The tick is the same on every peer.
class IPlayerDataSignal {
public:
    virtual ~IPlayerDataSignal() = default;
    virtual void OnPlayerDataSet(Frame& frame, PlayerRef player) = 0;
};

// What all frames of a match share and none changes. A game derives from it to add its configuration.
class MatchContext {
public:
    // The systems get their indexes here.
    MatchContext(const ComponentRegistry& registry, std::vector<std::unique_ptr<System>> systems);
    virtual ~MatchContext() = default;

    // A frame of the game's own class, at the state before the first tick.
    virtual std::unique_ptr<Frame> CreateFrame();
    // Makes an asset that a restored frame had made during the match. Null for a class it doesn't know.
    virtual std::shared_ptr<Asset> CreateAsset(std::string_view className) const;

    // What another peer makes the same match from.
    virtual std::vector<uint8_t> WriteConfiguration() const { return {}; }

    const ComponentRegistry& Registry;
    const std::vector<std::unique_ptr<System>> Systems;
    const Implementers<IPlayerDataSignal> PlayerDataSignal;

    FP DeltaTime = FP::FromRatio(1, 60);  // seconds of a tick
    int PlayerCount = 1;
    int32_t Seed = 0;
    int64_t Map = 0;

    std::shared_ptr<const AssetDatabase> StaticAssets = std::make_shared<AssetDatabase>();  // authored; each has a path
    std::shared_ptr<const AssetDatabase> InitialAssets = std::make_shared<AssetDatabase>();  // made for the match

    std::vector<std::unique_ptr<Command>> CommandFactories;  // one of each kind that players may send

    EventPool Events;  // used by the match's own thread only

private:
    friend class Frame;
    struct Reaction {
        int SystemIndex;
        void* Target;
    };
    std::vector<std::vector<Reaction>> _removalReactions;  // by component type
};

}  // namespace SimKit
