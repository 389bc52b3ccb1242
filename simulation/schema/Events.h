/*
 * Defines the battle events as plain structs whose behaviour comes from two tables. EventTypes
 * gives the name and the delivery flags by id, and each struct lists its members in Fields.
 * BattleEvent joins the two: it fills, dumps, resets, serializes and hashes an event by walking
 * Fields, so a struct rarely needs code of its own. An event is filled with Set before it is
 * written, dumped or hashed. The order in Fields decides the order of Set's arguments, of the
 * stream and of the hash, so changing it changes all three.
 */
#pragma once
#include <stdexcept>

#include "simulation/kit/Event.h"
#include "simulation/schema/BattleSteps.h"

// What a battle tells the presentation, the analytics and the match client. Those named Analytics… follow the event of
// the same name; synced ones are raised for verified ticks only.
namespace Ostrels {

// One row of the event table. The defaults describe an ordinary event, neither synced nor lasting,
// so such a row needs only its name.
struct EventType {
    const char* Name;
    bool Synced = false;
    bool Lasting = false;  // who was away must still hear of it
};

// By id.
inline constexpr EventType EventTypes[] = {
    {"OnModifyMonsterHealth"},
    {"OnMonsterVFX"},
    {"OnStatusEvent"},
    {"AnalyticsOnStatusEvent", true},
    {"OnMonsterFaint"},
    {"AnalyticsOnMonsterFaint", true},
    {"OnMonsterAttack"},
    {"OnAttackMiss"},
    {"OnAttackHit"},
    {"AnalyticsOnAttackHit", true},
    {"OnHeal"},
    {"AnalyticsOnHeal", true},
    {"OnRecoverSP"},
    {"OnRemoveSP"},
    {"OnBoost"},
    {"OnBoostAddFinish"},
    {"OnBoostsRemoved"},
    {"OnDamagePrevented"},
    {"OnDealDamage"},
    {"AnalyticsOnDealDamage", true},
    {"OnUseAttackPrevented"},
    {"OnPreventFaint"},
    {"OnGameEnd", true, true},
    {"OnRequestCalculateChecksum", true, true},
    {"AnalyticsOnGameEnd", true, true},
    {"OnFinishUseSkill"},
    {"OnSkillEvent"},
    {"AnalyticsOnSkillEvent", true},
    {"OnStageChange"},
    {"AnalyticsOnStageChange", true},
    {"OnShowText"},
    {"OnShowBattleStepSource"},
    {"OnHideBattleStepSource"},
    {"OnModifySkillsCooldown"},
    {"OnDisableAccessory"},
    {"OnTurnEnd"},
    {"OnSpawnTimeline"},
    {"OnDestroyTimeline"},
};
// Follows the table by itself: with 38 rows the last valid id is 37. The id of an event is its
// row, so a row put in the middle would shift the later ones away from the ids written in the
// structs below; a new event belongs at the end.
inline constexpr int EventTypeCount = static_cast<int>(std::size(EventTypes));

// Throws std::out_of_range("eventID") for an id that no event has.
inline const EventType& GetEventType(int id) {
    // Also refuses -1, the value with which GetParentEventID says that there is no parent, before
    // it can index the table.
    if (id < 0 || id >= EventTypeCount) throw std::out_of_range("eventID");
    return EventTypes[id];
}

// None: no event derives from another.
constexpr int GetParentEventID(int /*id*/) {
    // -1 can't be mistaken for an event, as ids start at 0.
    return -1;
}

// The 12th prime for event 0, the next one for event 1 and so on.
constexpr uint32_t EventHashSeed(int id) {
    // Gives each event type its own start for GetHashCode, so that events with equal fields but
    // different ids start from different values. Id 0 stops at the 12th prime, 37; id 1 gives 41
    // and id 37 gives 227.
    uint32_t candidate = 1;
    // Counts down the primes still to be found, id + 12 of them, and stops on the last one.
    for (int left = id + 12; left > 0;) {
        ++candidate;
        uint32_t divisor = 2;
        while (candidate % divisor != 0) ++divisor;
        // The search above ends at the smallest divisor from 2 up, at the latest at candidate
        // itself. If it gets that far, candidate is prime: 9 stops at 3 and doesn't count, 11
        // stops at 11 and does.
        if (divisor == candidate) --left;
    }
    return candidate;
}

// Everything about an event that follows from its id and its Fields.
template <class Self, int EventId>
class BattleEvent : public SimKit::Event {
public:
    // Self is still incomplete when this base is instantiated, so what is needed at class level
    // comes from EventId and the table. Self::Fields is used only inside member functions, which
    // are compiled once Self is complete.
    static constexpr int ID = EventId;
    // Read at compile time, so an EventId outside the table doesn't compile.
    static constexpr bool IsSynced = EventTypes[EventId].Synced;

    // Each event carries both the Server and the Client flag; Synced is added only if the table
    // says so.
    BattleEvent()
        : Event(EventId, static_cast<uint32_t>(EventFlags::Server) | static_cast<uint32_t>(EventFlags::Client) |
                             static_cast<uint32_t>(IsSynced ? EventFlags::Synced : EventFlags::None)) {}

    // Taken from the table and not from the struct, so one template such as AmountEvent can serve
    // several events with different names.
    const char* Name() const final { return EventTypes[EventId].Name; }
    bool IsLasting() const final { return EventTypes[EventId].Lasting; }

    // All fields, in their order. Integers are cut to the width of the field.
    template <class... Values>
    void Set(const Values&... values) {
        // Catches a forgotten or surplus argument at compile time. It can't catch two arguments of
        // the same type in the wrong order.
        static_assert(sizeof...(Values) == std::tuple_size_v<std::remove_const_t<decltype(Self::Fields)>>);
        // Pairs the n-th value with the n-th field, then assigns them from left to right.
        std::apply([&](const auto&... field) { (Assign(static_cast<Self&>(*this).*field.Pointer, values), ...); },
                   Self::Fields);
    }
    // The fields by name.
    JsonNode Dump(const Dumper& dumper) const override {
        // Starts as an object, so an event without fields dumps as an empty object. Subclasses may
        // add to it, which is why Dump is not final as its neighbours are.
        JsonNode node(JsonNode::Kind::Object);
        SimKit::ForEachField<Self>([&](const auto& field) {
            node.Add(field.Name, DumpField(dumper, static_cast<const Self&>(*this).*field.Pointer));
        });
        return node;
    }
    // Sets each field to its empty value, not to its member initializer. The two agree here
    // because the initializers of the fields are zero, false or the enumerator 0; a field with
    // another default would not get it back.
    void Reset() final {
        SimKit::ForEachField<Self>([&](const auto& field) { static_cast<Self&>(*this).*field.Pointer = {}; });
    }
    void Write(SimKit::BitStream& stream) final {
        // No frame belongs to an event, so the serializer gets a null second member and only its
        // stream is used for strings and bools.
        SimKit::FrameSerializer s{stream, nullptr};
        SimKit::ForEachField<Self>([&](const auto& field) { WriteField(s, static_cast<Self&>(*this).*field.Pointer); });
    }
    int32_t GetHashCode() const final {
        // Each field multiplies the hash so far by 31 and adds its own, so the same values in
        // another order give another hash. The arithmetic is unsigned because it is meant to wrap,
        // which signed integers may not do.
        uint32_t hash = EventHashSeed(EventId);
        SimKit::ForEachField<Self>([&](const auto& field) {
            hash = hash * 31 + static_cast<uint32_t>(HashOf(static_cast<const Self&>(*this).*field.Pointer));
        });
        return static_cast<int32_t>(hash);
    }

private:
    template <class T>
    static JsonNode DumpField(const Dumper& dumper, const T& value) {
        // Strings and bools become JSON values directly; other types go through the kit, which
        // also gets the dumper.
        if constexpr (std::is_same_v<T, std::string> || std::is_same_v<T, bool>)
            return JsonNode(value);
        else
            return SimKit::DumpValue(dumper, value);
    }
    template <class T>
    static void WriteField(SimKit::FrameSerializer& s, T& value) {
        // Makes the same split as DumpField, so a field type that needs special care has to be
        // handled in both. The value is taken by non-const reference because the stream's
        // Serialize serves reading as well as writing.
        if constexpr (std::is_same_v<T, std::string> || std::is_same_v<T, bool>)
            s.Stream.Serialize(value);
        else
            SimKit::SerializeValue(s, value);
    }
    template <class T, class Value>
    static void Assign(T& field, const Value& value) {
        // The cast lets callers pass an int for a narrower field without a warning and keeps the
        // low bits: 40000 in an int16_t becomes -25536. Enums aren't arithmetic, so they are
        // assigned as they are, and a plain int for an enum field doesn't compile.
        if constexpr (std::is_arithmetic_v<T> && std::is_arithmetic_v<Value>)
            field = static_cast<T>(value);
        else
            field = value;
    }
    template <class T>
    static int32_t HashOf(const T& value) {
        return SimKit::HashValue(value);
    }
    // Being no template, this overload wins over the one above for a std::string.
    static int32_t HashOf(const std::string& text) {
        uint32_t hash = 0;
        // The cast to uint8_t makes bytes from 0x80 up count the same whether char is signed or
        // not. "ab" gives 97 * 31 + 98 = 3105.
        for (const char byte : text) hash = hash * 31 + static_cast<uint8_t>(byte);
        return static_cast<int32_t>(hash);
    }
};

enum class StatusEventType : int32_t {
    None = 0,
    Start = 1,
    End = 2,
    AlreadyStarted = 3,
    Activate = 4,
    Immune = 5,
    BeforeAttack = 6,
    BeforeAttackActivate = 7
};
enum class SkillEventType : int32_t { None = 0, Start = 1, Launched = 2 };
enum class StageEventType : int32_t { None = 0, Start = 1, Changed = 2, End = 3 };
// Has no None: 0 is Center, so that is what a reset event holds.
enum class MonsterPosition : int32_t { Center = 0, Bottom = 1 };

// --- Health, skill points and boosts ---

struct EventOnModifyMonsterHealth final : BattleEvent<EventOnModifyMonsterHealth, 0> {
    EntityRef MonsterRef;
    // Narrower than the int32_t of AmountEvent. Set cuts larger amounts to 16 bits, so only -32768
    // to 32767 arrive unchanged.
    int16_t Amount = 0;  // as asked for, before clamping
    BattleStepSourceData SourceData;

    static constexpr auto Fields = std::tuple{
        Field{"MonsterRef", &EventOnModifyMonsterHealth::MonsterRef},
        Field{"Amount", &EventOnModifyMonsterHealth::Amount},
        Field{"SourceData", &EventOnModifyMonsterHealth::SourceData},
    };
};

// One layout for six events. Each id makes a separate type with its own name and flags:
// EventOnHeal, 10, is not synced, while EventAnalyticsOnHeal, 11, is.
template <int Id>
struct AmountEvent final : BattleEvent<AmountEvent<Id>, Id> {
    EntityRef MonsterRef;
    int32_t Amount = 0;
    BattleStepSourceData SourceData;
    // What the creature really gained or lost. It says nothing new, so it is no field.
    int32_t Applied = 0;

    static constexpr auto Fields = std::tuple{
        Field{"MonsterRef", &AmountEvent::MonsterRef},
        Field{"Amount", &AmountEvent::Amount},
        Field{"SourceData", &AmountEvent::SourceData},
    };

    // Hides the Set of the base, so callers have to give the applied amount as well. A heal of 50
    // that could restore only 20 has Amount 50 and Applied 20.
    void Set(EntityRef monster, int amount, const BattleStepSourceData& source, int applied) {
        // The base has to be named, since a plain Set would find the function it stands in.
        BattleEvent<AmountEvent, Id>::Set(monster, amount, source);
        Applied = applied;
    }
    JsonNode Dump(const Dumper& dumper) const override {
        JsonNode node = BattleEvent<AmountEvent, Id>::Dump(dumper);
        // Applied isn't in Fields, so it has to be added by hand to show up in a dump. For the
        // same reason it enters neither the stream nor the hash.
        node.Add("Applied", Applied);
        return node;
    }
};
using EventOnHeal = AmountEvent<10>;
using EventAnalyticsOnHeal = AmountEvent<11>;
using EventOnRecoverSP = AmountEvent<12>;
using EventOnRemoveSP = AmountEvent<13>;
using EventOnDealDamage = AmountEvent<18>;
using EventAnalyticsOnDealDamage = AmountEvent<19>;

template <int Id>
struct BoostEvent final : BattleEvent<BoostEvent<Id>, Id> {
    EntityRef MonsterRef;
    BoostEventData BoostData;
    BattleStepSourceData SourceData;

    static constexpr auto Fields = std::tuple{
        Field{"MonsterRef", &BoostEvent::MonsterRef},
        Field{"BoostData", &BoostEvent::BoostData},
        Field{"SourceData", &BoostEvent::SourceData},
    };
};
using EventOnBoost = BoostEvent<14>;
using EventOnBoostAddFinish = BoostEvent<15>;

// --- What happens to a creature, and why ---

template <int Id>
struct MonsterEvent final : BattleEvent<MonsterEvent<Id>, Id> {
    EntityRef MonsterRef;
    BattleStepSourceData SourceData;

    static constexpr auto Fields = std::tuple{
        Field{"MonsterRef", &MonsterEvent::MonsterRef},
        Field{"SourceData", &MonsterEvent::SourceData},
    };
};
using EventAnalyticsOnMonsterFaint = MonsterEvent<5>;
using EventOnBoostsRemoved = MonsterEvent<16>;
using EventOnUseAttackPrevented = MonsterEvent<20>;
using EventOnPreventFaint = MonsterEvent<21>;

// Carries only the creature; the cause of the faint travels with the synced
// EventAnalyticsOnMonsterFaint, which is a MonsterEvent.
struct EventOnMonsterFaint final : BattleEvent<EventOnMonsterFaint, 4> {
    EntityRef MonsterRef;

    static constexpr auto Fields = std::tuple{Field{"MonsterRef", &EventOnMonsterFaint::MonsterRef}};
};

// Both the plain event, 2, and its synced twin, 3, hold the whole status, so a listener can read
// it from the event itself.
template <int Id>
struct StatusEvent final : BattleEvent<StatusEvent<Id>, Id> {
    EntityRef MonsterRef;
    BattleStepSourceData SourceData;
    StatusInstance Status;
    StatusEventType EventType = StatusEventType::None;

    static constexpr auto Fields = std::tuple{
        Field{"MonsterRef", &StatusEvent::MonsterRef},
        Field{"SourceData", &StatusEvent::SourceData},
        Field{"Status", &StatusEvent::Status},
        Field{"EventType", &StatusEvent::EventType},
    };
};
using EventOnStatusEvent = StatusEvent<2>;
using EventAnalyticsOnStatusEvent = StatusEvent<3>;

struct EventOnDisableAccessory final : BattleEvent<EventOnDisableAccessory, 34> {
    EntityRef MonsterRef;
    AccessoryInstance Accessory;

    static constexpr auto Fields = std::tuple{
        Field{"MonsterRef", &EventOnDisableAccessory::MonsterRef},
        Field{"Accessory", &EventOnDisableAccessory::Accessory},
    };
};

// Position comes before the creature, unlike in most events here, so Set takes it first.
struct EventOnMonsterVFX final : BattleEvent<EventOnMonsterVFX, 1> {
    MonsterPosition Position = MonsterPosition::Center;
    EntityRef MonsterRef;
    std::string EffectName;

    static constexpr auto Fields = std::tuple{
        Field{"Position", &EventOnMonsterVFX::Position},
        Field{"MonsterRef", &EventOnMonsterVFX::MonsterRef},
        Field{"EffectName", &EventOnMonsterVFX::EffectName},
    };
};

struct EventOnShowText final : BattleEvent<EventOnShowText, 30> {
    EntityRef MonsterRef;
    std::string Text;

    static constexpr auto Fields = std::tuple{
        Field{"MonsterRef", &EventOnShowText::MonsterRef},
        Field{"Text", &EventOnShowText::Text},
    };
};

// --- Skills ---

template <int Id>
struct AttackEvent final : BattleEvent<AttackEvent<Id>, Id> {
    EntityRef SourceMonsterRef;
    BattleStepSourceData SourceData;

    static constexpr auto Fields = std::tuple{
        Field{"SourceMonsterRef", &AttackEvent::SourceMonsterRef},
        Field{"SourceData", &AttackEvent::SourceData},
    };
};
using EventOnMonsterAttack = AttackEvent<6>;
using EventOnAttackMiss = AttackEvent<7>;

// The plain hit, 8, and its synced twin, 9, take the same six values, so one argument list can
// fill both.
template <int Id>
struct AttackHitEvent final : BattleEvent<AttackHitEvent<Id>, Id> {
    EntityRef SourceMonsterRef;
    EntityRef TargetRef;
    BattleStepSourceData SourceData;
    int32_t Damage = 0;
    bool IsCritical = false;
    AttackEffectiveness Effectiveness = AttackEffectiveness::Normal;

    static constexpr auto Fields = std::tuple{
        Field{"SourceMonsterRef", &AttackHitEvent::SourceMonsterRef},
        Field{"TargetRef", &AttackHitEvent::TargetRef},
        Field{"SourceData", &AttackHitEvent::SourceData},
        Field{"Damage", &AttackHitEvent::Damage},
        Field{"IsCritical", &AttackHitEvent::IsCritical},
        Field{"Effectiveness", &AttackHitEvent::Effectiveness},
    };
};
using EventOnAttackHit = AttackHitEvent<8>;
using EventAnalyticsOnAttackHit = AttackHitEvent<9>;

// Calls its target TargetMonsterRef where AttackHitEvent says TargetRef. Dump uses these names as
// keys, so whoever reads a dump has to tell them apart.
struct EventOnDamagePrevented final : BattleEvent<EventOnDamagePrevented, 17> {
    EntityRef SourceMonsterRef;
    EntityRef TargetMonsterRef;
    BattleStepSourceData SourceData;

    static constexpr auto Fields = std::tuple{
        Field{"SourceMonsterRef", &EventOnDamagePrevented::SourceMonsterRef},
        Field{"TargetMonsterRef", &EventOnDamagePrevented::TargetMonsterRef},
        Field{"SourceData", &EventOnDamagePrevented::SourceData},
    };
};

struct EventOnSkillEvent final : BattleEvent<EventOnSkillEvent, 26> {
    EntityRef MonsterRef;
    // Holds the skill itself, although the same name stands for a BattleStepSourceData in other
    // events.
    SkillInstance SourceData;
    SkillEventType EventType = SkillEventType::None;

    static constexpr auto Fields = std::tuple{
        Field{"MonsterRef", &EventOnSkillEvent::MonsterRef},
        Field{"SourceData", &EventOnSkillEvent::SourceData},
        Field{"EventType", &EventOnSkillEvent::EventType},
    };
};

// Not a second id of EventOnSkillEvent, because it also lists the targets. They stand second in
// Fields, so Set takes them between the creature and the skill.
struct EventAnalyticsOnSkillEvent final : BattleEvent<EventAnalyticsOnSkillEvent, 27> {
    EntityRef MonsterRef;
    EntityTargets TargetRefs;
    SkillInstance SourceData;
    SkillEventType EventType = SkillEventType::None;

    static constexpr auto Fields = std::tuple{
        Field{"MonsterRef", &EventAnalyticsOnSkillEvent::MonsterRef},
        Field{"TargetRefs", &EventAnalyticsOnSkillEvent::TargetRefs},
        Field{"SourceData", &EventAnalyticsOnSkillEvent::SourceData},
        Field{"EventType", &EventAnalyticsOnSkillEvent::EventType},
    };
};

struct EventOnFinishUseSkill final : BattleEvent<EventOnFinishUseSkill, 25> {
    // The empty tuple is still needed, as the base reads Fields. Set then takes no arguments, and
    // the hash is the bare seed, 157 for id 25.
    static constexpr auto Fields = std::tuple{};
};

struct EventOnModifySkillsCooldown final : BattleEvent<EventOnModifySkillsCooldown, 33> {
    EntityRef MonsterRef;
    int32_t Cooldown = 0;

    static constexpr auto Fields = std::tuple{
        Field{"MonsterRef", &EventOnModifySkillsCooldown::MonsterRef},
        Field{"Cooldown", &EventOnModifySkillsCooldown::Cooldown},
    };
};

// --- Steps and timelines ---

template <int Id>
struct StepSourceEvent final : BattleEvent<StepSourceEvent<Id>, Id> {
    BattleStepSourceData SourceData;
    std::string EffectType;  // the name of the step's class
    BattleStepData StepData;

    static constexpr auto Fields = std::tuple{
        Field{"SourceData", &StepSourceEvent::SourceData},
        Field{"EffectType", &StepSourceEvent::EffectType},
        Field{"StepData", &StepSourceEvent::StepData},
    };
};
using EventOnShowBattleStepSource = StepSourceEvent<31>;
using EventOnHideBattleStepSource = StepSourceEvent<32>;

// The lower-case field names are the keys that appear in a dump, so changing their spelling
// changes the dump.
struct EventOnSpawnTimeline final : BattleEvent<EventOnSpawnTimeline, 36> {
    FixedString64 timelineName;
    EntityRef timelineRef;
    EntityRef source;
    TimelineTargets targets;
    TimelineLoopsInfo loopsInfo;
    BattleStepSourceData sourceData;

    static constexpr auto Fields = std::tuple{
        Field{"timelineName", &EventOnSpawnTimeline::timelineName},
        Field{"timelineRef", &EventOnSpawnTimeline::timelineRef},
        Field{"source", &EventOnSpawnTimeline::source},
        Field{"targets", &EventOnSpawnTimeline::targets},
        Field{"loopsInfo", &EventOnSpawnTimeline::loopsInfo},
        Field{"sourceData", &EventOnSpawnTimeline::sourceData},
    };
};

struct EventOnDestroyTimeline final : BattleEvent<EventOnDestroyTimeline, 37> {
    // EventOnSpawnTimeline has a reference of the same name, by which a listener can match the two
    // events.
    EntityRef timelineRef;

    static constexpr auto Fields = std::tuple{Field{"timelineRef", &EventOnDestroyTimeline::timelineRef}};
};

// --- The battle ---

template <int Id>
struct StageChangeEvent final : BattleEvent<StageChangeEvent<Id>, Id> {
    BattleStageInstance Stage;
    StageEventType EventType = StageEventType::None;

    static constexpr auto Fields = std::tuple{
        Field{"Stage", &StageChangeEvent::Stage},
        Field{"EventType", &StageChangeEvent::EventType},
    };
};
using EventOnStageChange = StageChangeEvent<28>;
using EventAnalyticsOnStageChange = StageChangeEvent<29>;

struct EventOnTurnEnd final : BattleEvent<EventOnTurnEnd, 35> {
    int32_t Turn = 0;

    static constexpr auto Fields = std::tuple{Field{"Turn", &EventOnTurnEnd::Turn}};
};

// Both ids, 22 and 24, are synced and lasting in the table.
template <int Id>
struct GameEndEvent final : BattleEvent<GameEndEvent<Id>, Id> {
    // One byte wide, so Set cuts a larger number: 256 would arrive as 0. Look at Draw before using
    // it.
    uint8_t WinnerTeam = 0;  // its BattleTeam::Id; without meaning in a draw
    bool Draw = false;
    bool Surrender = false;

    static constexpr auto Fields = std::tuple{
        Field{"WinnerTeam", &GameEndEvent::WinnerTeam},
        Field{"Draw", &GameEndEvent::Draw},
        Field{"Surrender", &GameEndEvent::Surrender},
    };
};
using EventOnGameEnd = GameEndEvent<22>;
using EventAnalyticsOnGameEnd = GameEndEvent<24>;

// Synced and lasting, like the end of the game. Set takes the frame, the checksum and the user in
// this order.
struct EventOnRequestCalculateChecksum final : BattleEvent<EventOnRequestCalculateChecksum, 23> {
    int32_t Frame = 0;
    uint64_t Checksum = 0;
    std::string UserId;  // empty at the end of the match

    static constexpr auto Fields = std::tuple{
        Field{"Frame", &EventOnRequestCalculateChecksum::Frame},
        Field{"Checksum", &EventOnRequestCalculateChecksum::Checksum},
        Field{"UserId", &EventOnRequestCalculateChecksum::UserId},
    };
};

}  // namespace Ostrels
