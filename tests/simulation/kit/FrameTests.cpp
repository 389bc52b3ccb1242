/*
 * Checks the ground the simulation stands on: entities and their components in a Frame, its lists
 * and dictionaries, player input, fixed-point numbers and the random generator. The frame tests
 * use the components of ToyMatch.h and concentrate on changes made while something else is under
 * way, such as destroying entities during a walk or from a reaction to a removal. Expected orders,
 * raw values and hashes are exact, so that a change in any of them shows.
 */
#include <gtest/gtest.h>

#include "simulation/kit/Log.h"
#include "tests/simulation/kit/ToyMatch.h"

using namespace Toy;

namespace {

struct FrameTest : testing::Test {
    // Declared before the frame, which is built on it.
    std::unique_ptr<MatchContext> Match = MakeContext(0);
    Frame f{*Match};

    EntityRef AddWalker(int energy) {
        const EntityRef entity = f.Create();
        f.Add<Walker>(entity, {.Energy = energy, .Path = {}, .Met = {}, .Position = 0});
        return entity;
    }
    std::vector<int> Energies() {
        std::vector<int> energies;
        for (auto [entity, walker] : f.Each<Walker>()) energies.push_back(walker->Energy);
        return energies;
    }
};

TEST_F(FrameTest, WalksInOrderOfAdditionWhateverHappensOnTheWay) {
    f.GetOrAddSingleton<Census>();
    std::vector<EntityRef> walkers;
    for (int i = 0; i < 6; ++i) walkers.push_back(AddWalker(i));
    std::vector<int> visited;
    // At 1 the walk loses the current walker, one still to come and one already visited, and gains
    // a new one at the end. So 2 is never visited, but 10 is. There the first six are destroyed,
    // three of them for the second time, which must do no harm.
    for (auto [entity, walker] : f.Each<Walker>()) {
        visited.push_back(walker->Energy);
        if (walker->Energy == 1) {
            f.Destroy(entity);
            f.Destroy(walkers[2]);
            f.Destroy(walkers[0]);
            EXPECT_FALSE(f.Exists(entity));
            AddWalker(10);
        }
        if (walker->Energy == 10)
            for (EntityRef other : walkers) f.Destroy(other);
    }
    EXPECT_EQ(visited, (std::vector{0, 1, 3, 4, 5, 10}));
    EXPECT_EQ(Energies(), std::vector{10});

    // A frame with gaps from destroyed entities must have the same checksum once copied.
    Frame copy(*Match);
    copy.CopyFrom(f);
    EXPECT_EQ(copy.CalculateChecksum(), f.CalculateChecksum());
}

// A system that does to each removed walker whatever the test asks for.
struct Meddler : System, ReactsToRemoved<Walker> {
    // Must be set before a walker is removed, since calling an empty function throws.
    std::function<void(Frame&, EntityRef)> OnWalkerRemoved;
    void Update(Frame&) override {}
    void OnRemoved(Frame& f, EntityRef entity, Walker&) override { OnWalkerRemoved(f, entity); }
};

TEST(FrameRemoval, ReactionsMayDestroyCreateAndThrow) {
    std::vector<std::unique_ptr<System>> systems;
    systems.push_back(std::make_unique<Meddler>());
    // Stays valid after the move below, because the vector owns only pointers to the systems.
    auto& meddler = static_cast<Meddler&>(*systems[0]);
    const std::unique_ptr<MatchContext> context = MakeContext(0);
    MatchContext match(context->Registry, std::move(systems));

    for (const bool destroys : {false, true}) {
        SCOPED_TRACE(destroys);
        Frame f(match);
        const EntityRef walker = f.Create();
        f.Add<Walker>(walker);
        f.Add<Tired>(walker);
        int calls = 0;
        meddler.OnWalkerRemoved = [&](Frame&, EntityRef entity) {
            // The reaction removes and destroys the very walker it is called for. It must not be
            // called again for that, which the count confirms.
            if (++calls > 1) return;
            for (int i = 0; i < 200; ++i) f.Create();
            f.Remove<Walker>(entity);
            f.Destroy(entity);
            EXPECT_EQ(f.Add<Walker>(entity), nullptr) << "it is being destroyed";
            // Must not get out of the frame: the call that caused the removal still returns true.
            throw std::runtime_error("on purpose");
        };
        EXPECT_TRUE(destroys ? f.Destroy(walker) : f.Remove<Walker>(walker));
        EXPECT_EQ(calls, 1);
        // Also holds where only the component was removed, because the reaction destroys the
        // entity itself.
        EXPECT_FALSE(f.Exists(walker));
        EXPECT_EQ(f.ComponentCount<Walker>() + f.ComponentCount<Tired>(), 0);

        // The slot is used again, and nothing of its former components may show up in it.
        const EntityRef next = f.Create();
        EXPECT_EQ(next.Index, walker.Index);
        EXPECT_FALSE(f.Has<Walker>(next) || f.Has<Tired>(next));
        BitStream written;
        f.Serialize(written);
        // Serialize works both ways: on a stream made from written bytes it reads.
        BitStream stream(written.Written());
        Frame(match).Serialize(stream);
        EXPECT_FALSE(stream.Failed());
    }
}

TEST_F(FrameTest, PointersHoldWhileOthersAreCreated) {
    Walker* first = f.Get<Walker>(AddWalker(1));
    const List<int32_t> path = f.Resolve(first->Path);
    path.Add(77);
    int32_t* step = &path[0];
    // Enough new walkers to make the storage grow; neither the component nor the list element may
    // move.
    for (int i = 0; i < 5000; ++i) AddWalker(i);
    EXPECT_EQ(first->Energy, 1);
    EXPECT_EQ(*step, 77);
    EXPECT_EQ(&f.Resolve(first->Path)[0], step);
}

TEST_F(FrameTest, DestroyingEverythingFreesEverything) {
    f.GetOrAddSingleton<Census>();
    // Taken after the singleton was added, so that its memory does not count as a leak.
    const uint32_t before = f.LiveAllocations();
    std::vector<EntityRef> walkers;
    for (int round = 0; round < 3; ++round) {
        for (int i = 0; i < 40; ++i) {
            walkers.push_back(AddWalker(i));
            for (int j = 0; j < 30; ++j) f.Resolve(f.Get<Walker>(walkers.back())->Path).Add(j);
        }
        for (EntityRef walker : walkers) f.Destroy(walker);
        walkers.clear();
    }
    // Each entity slot keeps its table of components for the next entity.
    EXPECT_EQ(f.LiveAllocations(), before + 40);
}

TEST_F(FrameTest, CollectionsKeepTheirOrder) {
    const auto list = f.Resolve(f.AllocateList<int32_t>(0));
    for (int i = 0; i < 20; ++i) list.Add(i % 10);
    list.RemoveAt(0);
    // After RemoveAt the list is 1 to 9, then 0 to 9. Only the first 9 goes, at index 8, so the
    // other one moves from 18 to 17.
    EXPECT_TRUE(list.Remove(9));
    EXPECT_EQ(list.IndexOf(9), 17);
    EXPECT_FALSE(list.Remove(50));
    const auto dict = f.Resolve(f.AllocateDict<EntityRef, int32_t>());
    for (int i = 1; i < 20; ++i) dict.GetOrAdd({i, 1}) = i;
    EXPECT_TRUE(dict.Remove({3, 1}));
    // Both parts of the reference must match. A key that is set again after its removal goes to
    // the end, so entry 2 is now key 4 and the last of the 19 is key 3.
    EXPECT_FALSE(dict.Remove({3, 2}));
    dict.Set({3, 1}, 30);
    EXPECT_EQ(dict.Entries()[2].Value, 4);
    EXPECT_EQ(dict.Entries()[18].Value, 30);
    // A list pointer that was never allocated can be freed and reads as an empty list.
    f.Free(ListPtr<int32_t>{});
    EXPECT_EQ(f.Resolve(ListPtr<int32_t>{}).Count(), 0);
}

TEST_F(FrameTest, InputSlotsAreSix) {
    f.SetPlayerInput(5, {.Param1 = 1, .Param2 = 2, .Type = 3, .Targets = 0x8001});
    EXPECT_EQ(f.GetPlayerInput(5).Targets, 0x8001);
    EXPECT_THROW(f.GetPlayerInput(6), std::out_of_range);
    EXPECT_THROW(f.SetPlayerInput(-1, {}), std::out_of_range);
    EXPECT_EQ(HashValue(Input{}), 287215031);
    BitStream stream;
    f.GetPlayerInput(5).Serialize(stream);
    // One byte for each of the first three fields, then Targets with the low byte first.
    EXPECT_EQ(stream.TakeWritten(), (std::vector<uint8_t>{1, 2, 3, 1, 0x80}));
}

TEST(FixedPoint, CutsAndFloorsAsTold) {
    // One is 65536 raw, so -13.75 is -901120, and its floor is -14. Dividing by zero gives zero.
    EXPECT_EQ((FP(-55) * FP(25) / FP(100)).RawValue, -901120);
    EXPECT_EQ((FP(-55) * FP(25) / FP(100)).FloorToInt(), -14);
    EXPECT_EQ((FP(-1) / FP(3)).RawValue, -21845) << "quotients are cut toward zero";
    EXPECT_EQ((FP::FromRaw(-1) * FP::FromRaw(1)).RawValue, -1) << "products are floored";
    EXPECT_EQ((FP(7) / FP(0)).RawValue, 0);
    EXPECT_EQ(Log::Format("{0} and {1}, {2}", FP::FromRatio(-3, 2), "two", 3), "-1.5 and two, 3");
}

TEST(Random, DrawsTakeOneStepAndStayInRange) {
    RandomGenerator a{0}, b{0};
    // The upper end is excluded, so 5 is the only possible result, yet the draw still uses up a
    // step. Draws of any width must do so to keep two generators together.
    EXPECT_EQ(a.Next(5, 6), 5);
    b.NextInclusive(0, 1000);
    EXPECT_EQ(a.State, b.State);
    bool low = false, high = false;
    // Enough draws that both ends of -2 to 2 turn up.
    for (int i = 0; i < 10000; ++i) {
        const int value = a.NextInclusive(-2, 2);
        ASSERT_TRUE(value >= -2 && value <= 2);
        low |= value == -2;
        high |= value == 2;
        ASSERT_EQ(a.NextInclusive(3, 3), 3);
        ASSERT_LT(a.Next(FP(0), FP(2)), FP(2));
        ASSERT_GE(a.NextInclusive(FP(1), FP(100)), FP(1));
    }
    EXPECT_TRUE(low && high);
}

}  // namespace
