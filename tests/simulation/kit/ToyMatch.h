/*
 * Defines a small deterministic match for the session tests. MakeContext puts together the
 * component types, two systems, the Shout command and the seed. BirthSystem creates walkers from
 * the players' inputs; WalkSystem moves them, wears down their energy and destroys them, and both
 * draw from the frame's RNG. Inputs, commands and player data leave their mark in the walkers or
 * in the Census singleton, so a session that handles them differently should end up with another
 * checksum.
 */
#pragma once
#include "simulation/kit/Session.h"

// A small game that uses everything a frame offers: walkers are born, collide, multiply and die by chance and by what
// the players choose.
namespace Toy {

using namespace SimKit;

struct Walker {
    int32_t Energy;
    // Births leave both pointers empty and WalkSystem resolves them without a check, so OnAdd
    // below has to provide the list and the dictionary when the component is added.
    ListPtr<int32_t> Path;
    DictPtr<EntityRef, int16_t> Met;
    FP Position;

    static constexpr uint32_t HashSeed = 3;
    static constexpr auto Fields = std::tuple{
        Field{"Energy", &Walker::Energy},
        Field{"PathPtr", &Walker::Path, OnAdd},
        Field{"MetPtr", &Walker::Met, OnAdd},
        Field{"Position", &Walker::Position},
    };
};
// Holds no data; whether an entity has it is the information.
struct Tired {
    static constexpr uint32_t HashSeed = 5;
    static constexpr auto Fields = std::tuple{};
};
struct Census {
    int32_t Deaths;
    int32_t Shouts;

    static constexpr bool Singleton = true;
    static constexpr uint32_t HashSeed = 7;
    static constexpr auto Fields = std::tuple{Field{"Deaths", &Census::Deaths}, Field{"Shouts", &Census::Shouts}};
};

struct Shout : Command {
    int32_t Loudness = 0;
    void Serialize(BitStream& stream) override { stream.Serialize(Loudness); }
    std::unique_ptr<Command> Create() const override { return std::make_unique<Shout>(); }
};

template <int EventId, bool OnlyVerified>
struct ToyEvent : Event {
    static constexpr int ID = EventId;
    static constexpr bool IsSynced = OnlyVerified;
    ToyEvent() : Event(EventId, OnlyVerified ? 7 : 6) {}
    int32_t Number = 0;
    const char* Name() const override { return "ToyEvent"; }
    // The session tests tell events apart by this value, together with tick and id.
    int32_t GetHashCode() const override { return Number; }
    void Write(BitStream& stream) override { stream.Serialize(Number); }
    void Reset() override { Number = 0; }
};
using WalkerDied = ToyEvent<0, false>;
using TenthTick = ToyEvent<1, true>;

struct Note : Asset {
    std::string_view ClassName() const override { return "Note"; }
};

struct BirthSystem : System, IPlayerDataSignal {
    void Update(Frame& f) override {
        // Added up front because WalkSystem::OnRemoved uses the singleton without a null check.
        f.GetOrAddSingleton<Census>();
        for (int player = 0; player < f.PlayerCount(); ++player) {
            // A player gets Param1 births, plus one while fewer than 5 walkers live. The limit of
            // 60 is checked before each birth: with 58 alive and 3 wanted, two are born.
            const int births = f.GetPlayerInput(player).Param1 + (f.ComponentCount<Walker>() < 5 ? 1 : 0);
            for (int i = 0; i < births && f.ComponentCount<Walker>() < 60; ++i)
                f.Add<Walker>(f.Create(), {.Energy = f.RNG().Next(20, 60), .Path = {}, .Met = {}, .Position = player});
            if (const auto* shout = dynamic_cast<const Shout*>(f.GetPlayerCommand(player)))
                f.GetSingleton<Census>()->Shouts += shout->Loudness;
        }
        if (f.Number() % 100 == 0) f.AddAsset(std::make_shared<Note>());
    }
    void OnPlayerDataSet(Frame& f, PlayerRef player) override {
        f.GetOrAddSingleton<Census>()->Shouts += static_cast<int>(f.GetPlayerData(player.Slot()).size());
    }
};

struct WalkSystem : System, ReactsToRemoved<Walker> {
    void Update(Frame& f) override {
        for (auto [entity, walker] : f.Each<Walker>()) {
            walker->Position += f.RNG().Next(FP(-1), FP(2)) * f.DeltaTime();
            f.Resolve(walker->Path).Add(walker->Position.FloorToInt());
            for (auto [other, near] : f.Each<Walker>())
                if (other != entity && near->Position == walker->Position) ++f.Resolve(walker->Met).GetOrAdd(other);
            // Energy starts at 20 or more and passes 5 once, so a walker that loses Tired below
            // doesn't get it back.
            if (--walker->Energy == 5) f.Add<Tired>(entity);
            if (walker->Energy <= 0) f.Destroy(entity);
        }
        for (auto [entity, tired, walker] : f.Each<Tired, Walker>())
            if (f.RNG().Next(0, 4) == 0) f.Remove<Tired>(entity);
        if (f.Number() % 10 == 0)
            if (auto* event = f.Raise<TenthTick>()) event->Number = f.Number();
    }
    void OnRemoved(Frame& f, EntityRef, Walker& walker) override {
        // Needs the path to be resolvable while the removal is reported. A walker with at least
        // one step behind it adds 1.
        f.GetSingleton<Census>()->Deaths += f.Resolve(walker.Path).Count() > 0;
        if (auto* event = f.Raise<WalkerDied>()) event->Number = 1;
    }
};

struct Context : MatchContext {
    using MatchContext::MatchContext;
    std::shared_ptr<Asset> CreateAsset(std::string_view name) const override {
        return name == "Note" ? std::make_shared<Note>() : nullptr;
    }
    // The seed travels in one byte, so 256 would come back as 0. Seeds of matches that peers join
    // have to stay within 0 to 255.
    std::vector<uint8_t> WriteConfiguration() const override { return {static_cast<uint8_t>(Seed)}; }
};

inline std::unique_ptr<MatchContext> MakeContext(int seed) {
    // Built on the first call and handed to the context of each call.
    static const ComponentRegistry registry = [] {
        ComponentRegistry types;
        types.Add<Walker>("Walker");
        types.Add<Tired>("Tired");
        types.Add<Census>("Census");
        return types;
    }();
    std::vector<std::unique_ptr<System>> systems;
    systems.push_back(std::make_unique<BirthSystem>());
    systems.push_back(std::make_unique<WalkSystem>());
    auto context = std::make_unique<Context>(registry, std::move(systems));
    context->Seed = seed;
    context->PlayerCount = 2;
    context->CommandFactories.push_back(std::make_unique<Shout>());
    return context;
}

}  // namespace Toy
