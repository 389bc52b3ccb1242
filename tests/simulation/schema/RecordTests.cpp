#include <gtest/gtest.h>

#include <map>

#include "simulation/schema/Components.h"

namespace Ostrels {
namespace {

template <class... Ts>
struct Types {};

// The values that components are made of, in the order of their hash seeds.
using Structs = Types<AbilitiesInstances, AbilityCache, AbilityCacheList, AbilityInstance, AbilityInstanceEntityKey,
                      AccessoryInstance, AccessoryToDisable, AccessoryToDisableList, BattleSlot, BattleStageInstance,
                      BattleStepData, BattleStepIgnoresBoostEventData, BattleStepModifySkillsCooldownEventData,
                      BattleStepStatusAddEventData, BattleStepStatusRemoveEventData, BattleStepTamerMimicEventData,
                      BattleStepTimelineEventData, BoostEventData, BoostInstance, BoostList, BotInput, EntityTargets,
                      Input, MonsterSkillInfo, SkillInstance, SkeletonAnimationEndInfo, SkeletonAnimationInfo, Stat,
                      StatusInstance, StatusList, SwitchInMonster, TamerInstance, TamerSkillInstance,
                      TimelineAnimationContext, TimelineLoopInfo, TimelineLoopsInfo, TimelineStepState, TimelineTargets,
                      TraitInstance, TraitState, TurnAction, UseSkillInstance>;

uint32_t NextPrime(uint32_t after) {
    const auto isPrime = [](uint32_t n) {
        for (uint32_t d = 2; d * d <= n; ++d)
            if (n % d == 0) return false;
        return true;
    };
    do ++after;
    while (!isPrime(after));
    return after;
}

// Gives every value in the record another one, and every collection two elements.
struct Filler {
    FrameHeap& Heap;
    int Next = 1;

    template <class T>
    void Fill(ListPtr<T>& list) {
        list = Heap.AllocateList<T>();
        for (int i = 0; i < 2; ++i) Heap.Resolve(list).Add(Make<T>());
    }
    template <class T>
    void Fill(SetPtr<T>& set) {
        set = Heap.AllocateSet<T>();
        for (int i = 0; i < 2; ++i) Heap.Resolve(set).Add(Make<T>());
    }
    template <class K, class V>
    void Fill(DictPtr<K, V>& dict) {
        dict = Heap.AllocateDict<K, V>();
        for (int i = 0; i < 2; ++i) Heap.Resolve(dict).Set(Make<K>(), Make<V>());
    }
    template <class T, int Capacity, uint32_t Seed>
    void Fill(InlineArray<T, Capacity, Seed>& array) {
        for (T& element : array) Fill(element);
    }
    void Fill(BattleStepSourceData& source) { Fill(source.Select<BattleStepSourceData::USESKILL>()); }
    void Fill(BattleStepCustomData& data) { Fill(data.Select<BattleStepCustomData::TIMELINEEVENTDATA>()); }
    void Fill(FixedString64& text) { text = "text " + std::to_string(Next++); }
    void Fill(EntityRef& entity) { entity = {Next++, Next++}; }
    void Fill(PlayerRef& player) { player.Stored = Next++; }
    void Fill(Bool32& flag) { flag = true; }
    void Fill(FP& number) { number.RawValue = int64_t{Next++} << 33 | 5; }
    void Fill(Input& input) { input = {1, 2, 3, static_cast<uint16_t>(Next++)}; }
    template <class T>
    void Fill(T& value) {
        if constexpr (DescribedRecord<T>)
            ForEachField<T>([&](const auto& field) { Fill(value.*field.Pointer); });
        else
            value = static_cast<T>(Next++);
    }
    template <class T>
    T Make() {
        T value{};
        Fill(value);
        return value;
    }
};

template <class T>
std::vector<uint8_t> Write(FrameHeap& heap, T& record) {
    BitStream stream;
    FrameSerializer s{stream, &heap};
    SerializeValue(s, record);
    return stream.TakeWritten();
}

template <class T>
void CheckRecord(const char* name) {
    SCOPED_TRACE(name);
    FrameHeap heap(0), otherHeap(0);
    Filler filler{heap};
    T record = filler.Make<T>();

    const std::vector<uint8_t> written = Write(heap, record);
    BitStream stream(written);
    FrameSerializer s{stream, &otherHeap};
    T read{};
    SerializeValue(s, read);
    EXPECT_FALSE(stream.Failed());
    EXPECT_EQ(stream.BytesLeft(), 0u);
    EXPECT_EQ(Write(otherHeap, read), written);

    for (size_t length = 0; length < written.size(); length += 1 + length / 16) {
        BitStream cut(std::span<const uint8_t>(written.data(), length));
        FrameSerializer cutSerializer{cut, &otherHeap};
        T unfinished{};
        SerializeValue(cutSerializer, unfinished);
        EXPECT_TRUE(cut.Failed()) << length << " of " << written.size() << " bytes";
    }

    if constexpr (DescribedRecord<T>) {
        std::map<std::string, int32_t> byName;
        ForEachField<T>([&](const auto& field) {
            EXPECT_TRUE(byName.emplace(field.Name, HashValue(record.*field.Pointer)).second) << field.Name;
        });
        uint32_t hash = T::HashSeed;
        for (const auto& [_, value] : byName) hash = hash * 31 + static_cast<uint32_t>(value);
        EXPECT_EQ(HashValue(record), static_cast<int32_t>(hash));
    }
}

TEST(Records, EveryComponentIsWrittenReadAndHashedByItsDescription) {
    ForEachGameComponent([]<class T>(const NamedComponent<T>& component) { CheckRecord<T>(component.Name); });
}

TEST(Records, EveryTypeHasItsHashSeed) {
    uint32_t seed = 179;
    const auto check = [&]<class T>(const char* name) {
        seed = NextPrime(seed);
        uint32_t expected = seed;
        if constexpr (DescribedRecord<T>) {
            EXPECT_EQ(T::HashSeed, expected) << name;
        } else {  // an array or the input: all zero, so only the seed counts
            const int factors = std::is_same_v<T, Input> ? 4 : 1;
            for (int i = 0; i < factors; ++i) expected *= 31;
            int32_t elements = 0;
            if constexpr (requires { T::Count; })
                for (const auto& element : T{}) elements = elements * 31 + HashValue(element);
            EXPECT_EQ(HashValue(T{}), static_cast<int32_t>(expected) + elements) << name;
        }
    };
    [&]<class... Ts>(Types<Ts...>) { (check.template operator()<Ts>(typeid(Ts).name()), ...); }(Structs{});
    EXPECT_EQ(seed, 431u);
    seed = 443;  // between them come the globals and the two unions
    ForEachGameComponent([&]<class T>(const NamedComponent<T>& c) { check.template operator()<T>(c.Name); });
    EXPECT_EQ(seed, 941u);
}

TEST(Records, HashesOfTheStoredForm) {
    EXPECT_EQ(HashValue(ActionQueued{.MonsterRef = {3, 7}}), 14291 + 3 * 59209 + 7);
    EXPECT_EQ(HashValue(AttackTaken{}), 467);
    EXPECT_EQ(HashValue(BattleStepModifySkillsCooldownEventData{-2}), static_cast<int32_t>(251 * 31 + 0xFFFEFFFEu));
    EXPECT_EQ(HashValue(FixedString64("ab")), 67 * 961 + 2 * 31 + 'a' * 31 + 'b');
    EXPECT_EQ(HashValue(SkillAssetRef::FromGuid(0x0000000500000003)), 139 * 31 + (5 ^ 3));
    EXPECT_EQ(HashValue(Input{}), 287215031);
}

TEST(Components, AreRegisteredByNameWithSevenSingletons) {
    std::vector<std::string> names, singletons;
    ForEachGameComponent([&]<class T>(const NamedComponent<T>& component) {
        names.push_back(component.Name);
        if constexpr (requires { T::Singleton; }) singletons.push_back(component.Name);
    });
    EXPECT_EQ(names.size(), 74u);
    EXPECT_TRUE(std::is_sorted(names.begin(), names.end()));
    EXPECT_EQ(singletons,
              (std::vector<std::string>{"AbilitiesCache", "BattleConfig", "BattleStage", "BattleState",
                                        "BattleTurnOrder", "InitializationComplete", "PlayersSwitchRequests"}));
}

TEST(Components, ReleaseTheCollectionsThatTheyAllocate) {
    ForEachGameComponent([]<class T>(const NamedComponent<T>& component) {
        FrameHeap heap(0);
        T record{};
        AllocatePointers(heap, record);
        ClearPointers(heap, record);
        ClearPointers(heap, record);  // has nothing left to free
        // The lists inside the two dictionaries are freed by the ability system, which needs the dictionaries for it.
        const uint32_t kept = std::is_same_v<T, AbilitiesCache> ? 4 : 0;  // each is a header and its elements
        EXPECT_EQ(heap.LiveAllocations(), kept) << component.Name;
    });
}

TEST(Components, ATimelineStartsWithTheCollectionsOfItsContext) {
    FrameHeap heap(0);
    TimelineAnimator animator;
    AllocatePointers(heap, animator);
    EXPECT_TRUE(animator.Context.TargetRefs);
    EXPECT_TRUE(animator.Context.LoopInfo);
}

TEST(Components, CopiesOfAnInstanceNeverFreeItsUses) {
    FrameHeap heap(0);
    SkillInstance skill;
    skill.Abilities.Abilities = heap.AllocateDict<uint8_t, AbilityInstance>();
    const uint32_t live = heap.LiveAllocations();
    BattleStepMissAttack step{.SkillInstance = skill, .TimelineStepState = {}};
    step.TimelineStepState.SourceData.Select<BattleStepSourceData::SKILL>() = skill;
    ClearPointers(heap, step);
    EXPECT_EQ(heap.LiveAllocations(), live);
    EXPECT_FALSE(step.SkillInstance.Abilities.Abilities);
    EXPECT_FALSE(step.TimelineStepState.SourceData.Try<BattleStepSourceData::SKILL>()->Abilities.Abilities);
}

TEST(Unions, LookingChangesNothingAndSelectingClearsOnlyTheMember) {
    using Data = BattleStepCustomData;
    Data data = Data::Of<Data::TIMELINEEVENTDATA>({"0123456789abcdefghijklmnopqrst"});
    EXPECT_EQ(data.Try<Data::STATUSADDEVENTDATA>(), nullptr);
    ASSERT_NE(data.Try<Data::TIMELINEEVENTDATA>(), nullptr);
    EXPECT_EQ(data.Try<Data::TIMELINEEVENTDATA>()->MessageKey, "0123456789abcdefghijklmnopqrst");

    data.Select<Data::STATUSADDEVENTDATA>();
    EXPECT_EQ(data.Field(), 2);
    FrameHeap heap(0);
    EXPECT_EQ(Write(heap, data).size(), 4u + 4 + 8);
    Data fresh;
    fresh.Select<Data::STATUSADDEVENTDATA>();
    EXPECT_EQ(Write(heap, data), Write(heap, fresh));
    EXPECT_NE(HashValue(data), HashValue(fresh));  // the hash sees what was left behind the member

    Data none;
    EXPECT_EQ(Write(heap, none).size(), 4u);
}

TEST(FixedString, HoldsUpTo62BytesOfText) {
    const auto repeat = [](std::string_view part, int times) {
        std::string text;
        while (times-- > 0) text += part;
        return text;
    };
    struct Case {
        std::string Text;
        bool Fits;
        int Length;
    };
    for (const Case& c : {Case{"", true, 0}, Case{repeat("a", 62), true, 62}, Case{repeat("a", 63), false, 0},
                          Case{repeat("é", 31), true, 31}, Case{repeat("é", 32), false, 0}, Case{"a🐉", true, 3}}) {
        SCOPED_TRACE(c.Text);
        EXPECT_EQ(FixedString64::CanHold(c.Text), c.Fits);
        if (!c.Fits) {
            EXPECT_THROW(FixedString64{c.Text}, std::length_error);
            continue;
        }
        EXPECT_EQ(FixedString64(c.Text).ToString(), c.Text);
        EXPECT_EQ(FixedString64(c.Text).Length(), c.Length);
    }
}

TEST(FixedString, ComparesByBytesAndThenByLength) {
    struct Case {
        const char* A;
        const char* B;
        int Sign;
        int AgainstText;
    };
    for (const Case& c : {Case{"abc", "abc", 0, 0}, Case{"abc", "abcd", -1, -1}, Case{"", "abc", -3, -3},
                          Case{"abc", "", 3, 3}, Case{"aé", "aéé", -2, -1}}) {
        EXPECT_EQ(FixedString64(c.A).CompareOrdinal(FixedString64(c.B)), c.Sign) << c.A << " " << c.B;
        EXPECT_EQ(FixedString64(c.A).CompareOrdinal(std::string_view(c.B)), c.AgainstText) << c.A << " " << c.B;
    }
    EXPECT_LT(FixedString64("z").CompareOrdinal(FixedString64("é")), 0);  // bytes are unsigned
    EXPECT_GT(FixedString64("b").CompareOrdinal(std::string_view("abc")), 0);
}

TEST(FixedString, RefusesAnImpossibleLength) {
    std::vector<uint8_t> bytes(70, 'a');
    bytes[0] = 63, bytes[1] = 0;
    BitStream stream(bytes);
    FixedString64 text;
    text.Serialize(stream);
    EXPECT_TRUE(stream.Failed());
    EXPECT_TRUE(text.Empty());
}

}  // namespace
}  // namespace Ostrels
