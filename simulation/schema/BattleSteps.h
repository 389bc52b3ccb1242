/*
 * Plain data for battle steps, with no methods of its own: state structs that sit on step
 * entities, and small records that tell the presentation what a step did. Control runs through
 * BattleStep, whose parent and sub-step links form the tree; the state beside it holds the step's
 * inputs and what it has gathered so far. Most states embed a TimelineStepState, while a few hold
 * a timeline reference or none. Kinds with the same inputs share a template, and its seed argument
 * keeps them apart as types. Each struct repeats its members in Fields, so both must change
 * together.
 */
#pragma once
#include "simulation/schema/BattleFlow.h"
#include "simulation/schema/Timelines.h"

// The tree of steps that carries out a turn. Each step is an entity with a BattleStep and the state of its kind, which
// owns the collections it is given.
namespace Ostrels {

// SubSteps and ParentStep are the two directions of one link. Whoever adds, moves or removes a
// step has to update both, or a walk down the tree and a walk up from the child will disagree.
struct BattleStep {
    // An 8-bit count, so it can tell apart the values 0 to 255. A step that waits for long
    // shouldn't measure time by it; BattleStepDelayState keeps its remaining seconds for that.
    uint8_t Phase = 0;            // own updates so far
    Bool32 BlockChildSteps;       // the step goes on and its sub-steps are held
    // A request and not the destruction itself: the entity and its state are still there after
    // this is set, until the step's turn comes round again.
    Bool32 Finish;                // to be destroyed at its next turn
    ListPtr<EntityRef> SubSteps;  // in the order in which they run
    BattleStepAssetRef Asset;
    EntityRef ParentStep;

    // No two types in this file have the same seed. A new state needs an unused number, above all
    // in the templates below, where the seed is the one thing that differs between kinds.
    static constexpr uint32_t HashSeed = 541;
    // Pairs a name with each member by hand, in the order of declaration. The compiler doesn't
    // notice a member left out here, and code that goes through Fields would then pass over it.
    // Names of list and dictionary members end in Ptr, unlike the members themselves.
    static constexpr auto Fields = std::tuple{
        Field{"Phase", &BattleStep::Phase},   Field{"BlockChildSteps", &BattleStep::BlockChildSteps},
        Field{"Finish", &BattleStep::Finish}, Field{"SubStepsPtr", &BattleStep::SubSteps, OnAdd},
        Field{"Asset", &BattleStep::Asset},   Field{"ParentStep", &BattleStep::ParentStep},
    };
};

using BattlePhaseBlocker = Marker<503>;  // on every step: the phase doesn't advance meanwhile
using BattleStepParallel = Marker<619>;  // the next sibling may run in the same tick
using BattleStepQueued = Marker<647>;

// --- What a step shows to the presentation ---

struct BattleStepStatusRemoveEventData {
    StatusCategory Category = StatusCategory::None;
    BaseDataAssetRef StatusType;

    static constexpr uint32_t HashSeed = 263;
    static constexpr auto Fields = std::tuple{
        Field{"Category", &BattleStepStatusRemoveEventData::Category},
        Field{"StatusType", &BattleStepStatusRemoveEventData::StatusType},
    };
};

// Has the same fields as the removal record but is a type of its own, with its own seed and tag,
// so a reader learns from the tag whether the status came or went.
struct BattleStepStatusAddEventData {
    StatusCategory Category = StatusCategory::None;
    BaseDataAssetRef StatusType;

    static constexpr uint32_t HashSeed = 257;
    static constexpr auto Fields = std::tuple{
        Field{"Category", &BattleStepStatusAddEventData::Category},
        Field{"StatusType", &BattleStepStatusAddEventData::StatusType},
    };
};

struct BattleStepTimelineEventData {
    FixedString64 MessageKey;

    static constexpr uint32_t HashSeed = 271;
    static constexpr auto Fields = std::tuple{Field{"MessageKey", &BattleStepTimelineEventData::MessageKey}};
};

struct BattleStepTamerMimicEventData {
    FixedString64 CopySkillId;

    static constexpr uint32_t HashSeed = 269;
    static constexpr auto Fields = std::tuple{Field{"CopySkillId", &BattleStepTamerMimicEventData::CopySkillId}};
};

// Holds the whole boost by value, so the record can still be read after the creature's own boosts
// have changed.
struct BattleStepIgnoresBoostEventData {
    BoostInstance Boost;

    static constexpr uint32_t HashSeed = 241;
    static constexpr auto Fields = std::tuple{Field{"Boost", &BattleStepIgnoresBoostEventData::Boost}};
};

// Signed, like the per-creature turns in BattleStepModifySkillCooldown, so that a shortening can
// be shown as well as a lengthening.
struct BattleStepModifySkillsCooldownEventData {
    int16_t Cooldown = 0;

    static constexpr uint32_t HashSeed = 251;
    static constexpr auto Fields = std::tuple{Field{"Cooldown", &BattleStepModifySkillsCooldownEventData::Cooldown}};
};

struct BattleStepCustomData
    : TaggedUnion<BattleStepCustomData, 439, UnionMember<"_StatusRemoveEventData", BattleStepStatusRemoveEventData>,
                  UnionMember<"_StatusAddEventData", BattleStepStatusAddEventData>,
                  UnionMember<"_TimelineEventData", BattleStepTimelineEventData>,
                  UnionMember<"_TamerMimicEventData", BattleStepTamerMimicEventData>,
                  UnionMember<"_IgnoresBoostEventData", BattleStepIgnoresBoostEventData>,
                  UnionMember<"_ModifySkillsCooldownEventData", BattleStepModifySkillsCooldownEventData>> {
    // The numbers follow the order of the UnionMember list above, counted from 1:
    // STATUSADDEVENTDATA is 2 and BattleStepStatusAddEventData is the second member. A new kind
    // goes at the end of both lists, since one put in the middle would shift the numbers after it.
    // 0 is left for a union that holds nothing.
    enum Tag : int32_t {
        NONE = 0,
        STATUSREMOVEEVENTDATA = 1,
        STATUSADDEVENTDATA = 2,
        TIMELINEEVENTDATA = 3,
        TAMERMIMICEVENTDATA = 4,
        IGNORESBOOSTEVENTDATA = 5,
        MODIFYSKILLSCOOLDOWNEVENTDATA = 6
    };
};

// Joins what is to be shown with whom it concerns. The targets stand outside the union, so they
// can be read without looking at the tag first.
struct BattleStepData {
    BattleStepCustomData CustomData;
    EntityTargets Targets;

    static constexpr uint32_t HashSeed = 239;
    static constexpr auto Fields = std::tuple{
        Field{"CustomData", &BattleStepData::CustomData},
        Field{"Targets", &BattleStepData::Targets},
    };
};

// Keeps both numbers because they can differ. If 3 levels are asked for and 1 is applied, Amount
// is 1 and OriginalValue is 3; an Amount of 0 beside a nonzero OriginalValue means that the boost
// had no effect.
struct BoostEventData {
    int16_t Amount = 0;         // levels applied
    int16_t OriginalValue = 0;  // levels asked for
    StatType Stat = StatType::None;

    static constexpr uint32_t HashSeed = 277;
    static constexpr auto Fields = std::tuple{
        Field{"Amount", &BoostEventData::Amount},
        Field{"OriginalValue", &BoostEventData::OriginalValue},
        Field{"Stat", &BoostEventData::Stat},
    };
};

// --- Values given to steps ---

struct AccessoryToDisable {
    uint8_t RandomCount = 0;  // that many at random; 0: the one named here
    // Counts when RandomCount is 0. With a RandomCount of 2, two accessories are drawn by chance
    // and this one doesn't name them.
    AccessoryInstance Accessory;

    static constexpr uint32_t HashSeed = 223;
    static constexpr auto Fields = std::tuple{
        Field{"RandomCount", &AccessoryToDisable::RandomCount},
        Field{"Accessory", &AccessoryToDisable::Accessory},
    };
};

using AccessoryToDisableList = InlineArray<AccessoryToDisable, 8, 227>;
using BoostList = InlineArray<BoostInstance, 8, 283>;
using StatusList = InlineArray<StatusInstance, 8, 353>;

// --- States of the steps that play a timeline ---

template <uint32_t Seed>
struct AmountStepState {
    // With Amount 30 and an Amounts entry of 12 for creature B, targets A and B get 30 and 12. The
    // value is unsigned, so the direction comes from the kind of step: healing and damage both
    // store a positive number.
    uint16_t Amount = 0;  // for every target without an entry in Amounts
    // Holds the exceptions to Amount. Being listed here is separate from being listed in Targets,
    // so a creature that needs its own number belongs in both.
    DictPtr<EntityRef, uint16_t> Amounts;
    ListPtr<EntityRef> Targets;
    // The type is written with its namespace because the member has the same name. Without it, the
    // name would mean two things within the struct, which C++ doesn't allow. The states below do
    // the same.
    Ostrels::TimelineStepState TimelineStepState;

    // Taken from the template argument, which makes each alias below a separate type. Two aliases
    // with the same seed would be one and the same type, and an entity with one state couldn't be
    // told from an entity with the other.
    static constexpr uint32_t HashSeed = Seed;
    static constexpr auto Fields = std::tuple{
        Field{"Amount", &AmountStepState::Amount},
        Field{"AmountsPtr", &AmountStepState::Amounts},
        Field{"TargetsPtr", &AmountStepState::Targets},
        Field{"TimelineStepState", &AmountStepState::TimelineStepState},
    };
};
using BattleStepDealDamageState = AmountStepState<569>;
using BattleStepHealState = AmountStepState<599>;
using BattleStepRecoverSp = AmountStepState<653>;
using BattleStepRemoveHpState = AmountStepState<673>;
using BattleStepRemoveSpState = AmountStepState<677>;

// For kinds that need to know whom they act on and nothing more. What happens to the targets
// follows from which alias the entity carries, as no field here says it.
template <uint32_t Seed>
struct TargetsStepState {
    ListPtr<EntityRef> Targets;
    Ostrels::TimelineStepState TimelineStepState;

    static constexpr uint32_t HashSeed = Seed;
    static constexpr auto Fields = std::tuple{
        Field{"TargetsPtr", &TargetsStepState::Targets},
        Field{"TimelineStepState", &TargetsStepState::TimelineStepState},
    };
};
using BattleStepDefeatMonsterState = TargetsStepState<571>;
using BattleStepRemoveBoosts = TargetsStepState<661>;
using BattleStepSwitchOutState = TargetsStepState<743>;

// Like TargetsStepState, but for kinds that concern exactly one creature, so there is no list to
// own or to free.
template <uint32_t Seed>
struct MonsterStepState {
    EntityRef MonsterRef;
    Ostrels::TimelineStepState TimelineStepState;

    static constexpr uint32_t HashSeed = Seed;
    static constexpr auto Fields = std::tuple{
        Field{"MonsterRef", &MonsterStepState::MonsterRef},
        Field{"TimelineStepState", &MonsterStepState::TimelineStepState},
    };
};
using BattleStepPreventFaint = MonsterStepState<631>;
using BattleStepPreventUseSkill = MonsterStepState<643>;

// One status type and one duration serve all the targets. Giving two creatures different durations
// takes two steps.
struct BattleStepAddStatus {
    uint8_t TurnDuration = 0;
    ListPtr<EntityRef> Targets;
    BaseDataAssetRef StatusType;
    Ostrels::TimelineStepState TimelineStepState;

    static constexpr uint32_t HashSeed = 557;
    static constexpr auto Fields = std::tuple{
        Field{"TurnDuration", &BattleStepAddStatus::TurnDuration},
        Field{"TargetsPtr", &BattleStepAddStatus::Targets},
        Field{"StatusType", &BattleStepAddStatus::StatusType},
        Field{"TimelineStepState", &BattleStepAddStatus::TimelineStepState},
    };
};

struct BattleStepMonsterFaintState {
    // The TimelineStepState below is part of the struct whether or not this is set, so check this
    // flag before relying on it.
    Bool32 WithoutTimeline;
    ListPtr<EntityRef> Targets;
    Ostrels::TimelineStepState TimelineStepState;

    static constexpr uint32_t HashSeed = 617;
    static constexpr auto Fields = std::tuple{
        Field{"WithoutTimeline", &BattleStepMonsterFaintState::WithoutTimeline},
        Field{"TargetsPtr", &BattleStepMonsterFaintState::Targets},
        Field{"TimelineStepState", &BattleStepMonsterFaintState::TimelineStepState},
    };
};

struct BattleStepSwitchInState {
    Bool32 StartOfBattle;
    // Entries are SwitchInMonster and not plain references, since each arrival also needs its slot
    // and its player. Several creatures can come in with one step.
    ListPtr<SwitchInMonster> Targets;
    Ostrels::TimelineStepState TimelineStepState;

    static constexpr uint32_t HashSeed = 733;
    static constexpr auto Fields = std::tuple{
        Field{"StartOfBattle", &BattleStepSwitchInState::StartOfBattle},
        Field{"TargetsPtr", &BattleStepSwitchInState::Targets},
        Field{"TimelineStepState", &BattleStepSwitchInState::TimelineStepState},
    };
};

struct BattleStepTimelineState {
    // Slot numbers and not creatures, unlike Targets in the other states. Look up who holds the
    // slot before using them as creatures. The list is marked OnAdd, which the Targets of the
    // other states are not.
    ListPtr<uint8_t> Targets;  // battle slots
    EntityRef SourceMonsterRef;
    FixedString64 MessageKey;
    Ostrels::TimelineStepState TimelineStepState;

    static constexpr uint32_t HashSeed = 757;
    static constexpr auto Fields = std::tuple{
        Field{"TargetsPtr", &BattleStepTimelineState::Targets, OnAdd},
        Field{"SourceMonsterRef", &BattleStepTimelineState::SourceMonsterRef},
        Field{"MessageKey", &BattleStepTimelineState::MessageKey},
        Field{"TimelineStepState", &BattleStepTimelineState::TimelineStepState},
    };
};

struct BattleStepAddBoost {
    // The request: for each creature, the boosts it is to get, in a BoostList of fixed size 8.
    DictPtr<EntityRef, BoostList> BoostsTargets;
    // The outcome, as against the request above. A key holds one BoostEventData and that has one
    // Stat, so two boosts given to the same creature at once can't both be recorded here.
    DictPtr<EntityRef, BoostEventData> LastBoostEvents;  // of the last time boosts were given
    Ostrels::TimelineStepState TimelineStepState;

    static constexpr uint32_t HashSeed = 547;
    static constexpr auto Fields = std::tuple{
        Field{"BoostsTargetsPtr", &BattleStepAddBoost::BoostsTargets},
        Field{"LastBoostEventsPtr", &BattleStepAddBoost::LastBoostEvents, OnAdd},
        Field{"TimelineStepState", &BattleStepAddBoost::TimelineStepState},
    };
};

// Each creature has its own list of entries, and an entry either names an accessory or asks for
// some at random, so both ways can be mixed within one step.
struct BattleStepDisableAccessories {
    DictPtr<EntityRef, AccessoryToDisableList> Targets;
    Ostrels::TimelineStepState TimelineStepState;

    static constexpr uint32_t HashSeed = 593;
    static constexpr auto Fields = std::tuple{
        Field{"TargetsPtr", &BattleStepDisableAccessories::Targets},
        Field{"TimelineStepState", &BattleStepDisableAccessories::TimelineStepState},
    };
};

struct BattleStepModifySkillCooldown {
    // With -2 for A and 1 for B, A's cooldowns get two turns shorter and B's one turn longer. The
    // targets are the keys, so there is no separate list.
    DictPtr<EntityRef, int16_t> Targets;  // turns; negative shortens
    Ostrels::TimelineStepState TimelineStepState;

    static constexpr uint32_t HashSeed = 613;
    static constexpr auto Fields = std::tuple{
        Field{"TargetsPtr", &BattleStepModifySkillCooldown::Targets},
        Field{"TimelineStepState", &BattleStepModifySkillCooldown::TimelineStepState},
    };
};

struct BattleStepStatusRemove {
    // Names the statuses per creature as copies of their records, in a StatusList of fixed size 8.
    // Targets is kept beside it as a list of its own, so a change to one has to be matched in the
    // other.
    DictPtr<EntityRef, StatusList> StatusByEntity;
    ListPtr<EntityRef> Targets;
    Ostrels::TimelineStepState TimelineStepState;

    static constexpr uint32_t HashSeed = 719;
    static constexpr auto Fields = std::tuple{
        Field{"StatusByEntityPtr", &BattleStepStatusRemove::StatusByEntity},
        Field{"TargetsPtr", &BattleStepStatusRemove::Targets},
        Field{"TimelineStepState", &BattleStepStatusRemove::TimelineStepState},
    };
};

// Source is the attacker here and target the defender. BattleStepRedirectAttackState below has it
// the other way round.
struct BattleStepPreventSkillHit {
    EntityRef SourceRef;  // whose skill would have hit
    EntityRef TargetRef;  // whose ability prevents it
    Ostrels::TimelineStepState TimelineStepState;

    static constexpr uint32_t HashSeed = 641;
    static constexpr auto Fields = std::tuple{
        Field{"SourceRef", &BattleStepPreventSkillHit::SourceRef},
        Field{"TargetRef", &BattleStepPreventSkillHit::TargetRef},
        Field{"TimelineStepState", &BattleStepPreventSkillHit::TimelineStepState},
    };
};

// The roles follow the redirection and not the skill: the source is the creature that steps in,
// and the target is the attacker. Code copied from BattleStepPreventSkillHit has to swap the two.
struct BattleStepRedirectAttackState {
    EntityRef SourceMonsterRef;  // who takes the skill on itself
    EntityRef TargetMonsterRef;  // who uses the skill
    Ostrels::TimelineStepState TimelineStepState;

    static constexpr uint32_t HashSeed = 659;
    static constexpr auto Fields = std::tuple{
        Field{"SourceMonsterRef", &BattleStepRedirectAttackState::SourceMonsterRef},
        Field{"TargetMonsterRef", &BattleStepRedirectAttackState::TargetMonsterRef},
        Field{"TimelineStepState", &BattleStepRedirectAttackState::TimelineStepState},
    };
};

// Names both tamers, while the record for the presentation, BattleStepTamerMimicEventData, carries
// a single skill id.
struct BattleStepTamerMimicState {
    EntityRef MimicTamerRef;  // whose skills are copied
    EntityRef TamerRef;       // who copies them
    Ostrels::TimelineStepState TimelineStepState;

    static constexpr uint32_t HashSeed = 751;
    static constexpr auto Fields = std::tuple{
        Field{"MimicTamerRef", &BattleStepTamerMimicState::MimicTamerRef},
        Field{"TamerRef", &BattleStepTamerMimicState::TamerRef},
        Field{"TimelineStepState", &BattleStepTamerMimicState::TimelineStepState},
    };
};

// Describes the condition, while SelectedTargets has room for the creatures picked by it. Operator
// and Stat start as None, so the creator has to set both. No number to compare with is stored
// here.
struct BattleStepDefeatMonsterWithStatState {
    ComparisonOperator Operator = ComparisonOperator::None;
    ConditionalStat Stat = ConditionalStat::None;
    ListPtr<EntityRef> SelectedTargets;
    Ostrels::TimelineStepState TimelineStepState;

    static constexpr uint32_t HashSeed = 577;
    static constexpr auto Fields = std::tuple{
        Field{"Operator", &BattleStepDefeatMonsterWithStatState::Operator},
        Field{"Stat", &BattleStepDefeatMonsterWithStatState::Stat},
        Field{"SelectedTargetsPtr", &BattleStepDefeatMonsterWithStatState::SelectedTargets, OnAdd},
        Field{"TimelineStepState", &BattleStepDefeatMonsterWithStatState::TimelineStepState},
    };
};

// One creature and one boost for each step. The boost is a copy, of the same type that
// BattleStepIgnoresBoostEventData carries to the presentation.
struct BattleStepIgnoresBoostState {
    EntityRef Target;
    Ostrels::BoostInstance BoostInstance;
    Ostrels::TimelineStepState TimelineStepState;

    static constexpr uint32_t HashSeed = 601;
    static constexpr auto Fields = std::tuple{
        Field{"Target", &BattleStepIgnoresBoostState::Target},
        Field{"BoostInstance", &BattleStepIgnoresBoostState::BoostInstance},
        Field{"TimelineStepState", &BattleStepIgnoresBoostState::TimelineStepState},
    };
};

// Keeps the skill that missed and names no target.
struct BattleStepMissAttack {
    Ostrels::SkillInstance SkillInstance;
    Ostrels::TimelineStepState TimelineStepState;

    static constexpr uint32_t HashSeed = 607;
    static constexpr auto Fields = std::tuple{
        Field{"SkillInstance", &BattleStepMissAttack::SkillInstance},
        Field{"TimelineStepState", &BattleStepMissAttack::TimelineStepState},
    };
};

// --- States of the other steps ---

struct BattleStepDelayState {
    // Counts down, so the original length isn't kept once the step has begun.
    FP Duration;  // seconds left

    static constexpr uint32_t HashSeed = 587;
    static constexpr auto Fields = std::tuple{Field{"Duration", &BattleStepDelayState::Duration}};
};

struct BattleStepTurnOrder {
    // Holds what is left and not the whole turn: an action that has been taken off can't be found
    // here later.
    ListPtr<TurnAction> TurnActions;  // still to run

    static constexpr uint32_t HashSeed = 761;
    static constexpr auto Fields = std::tuple{Field{"TurnActionsPtr", &BattleStepTurnOrder::TurnActions, OnAdd}};
};

// Refers to its timeline by entity and has no TimelineStepState, as does BattleStepUseSkill, which
// is why both stand in this group.
struct BattleStepStagePhase {
    StageAssetRef Stage;
    EntityRef TimelineRef;

    static constexpr uint32_t HashSeed = 691;
    static constexpr auto Fields = std::tuple{
        Field{"Stage", &BattleStepStagePhase::Stage},
        Field{"TimelineRef", &BattleStepStagePhase::TimelineRef},
    };
};

struct BattleStepSwitchFromEachTeamState {
    uint8_t NumberForSwitchPerTeam = 0;
    // The cause is held by value, as it was when the copy was made, so it remains readable if the
    // record it came from changes or goes before the switches are done.
    BattleStepSourceData SourceData;

    static constexpr uint32_t HashSeed = 727;
    static constexpr auto Fields = std::tuple{
        Field{"NumberForSwitchPerTeam", &BattleStepSwitchFromEachTeamState::NumberForSwitchPerTeam},
        Field{"SourceData", &BattleStepSwitchFromEachTeamState::SourceData},
    };
};

struct BattleStepUseSkill {
    // Goes down as hits land, so a skill with 3 hits reads 2 after the first. The number it
    // started with can't be read from here later.
    uint8_t NumberOfHits = 0;  // still to land
    uint8_t SkillSlot = 0;
    uint16_t ManaCost = 0;
    uint16_t TotalDamage = 0;  // always 0
    Bool32 OnHitCalled;
    ListPtr<EntityRef> HitTargets;
    // Kept apart from HitTargets, so that a target whose hit was prevented isn't taken for one
    // that was hit.
    ListPtr<EntityRef> PreventedHitTargets;
    // Slots and not creatures, so the choice stands even if the creature in a slot changes before
    // the skill is carried out. The two lists above are marked OnAdd and hold creatures; this one
    // isn't, as it comes from outside.
    ListPtr<uint8_t> TargetSlots;  // given by the creator
    SkillAssetRef Skill;
    EntityRef SkillSource;
    EntityRef TimelineRef;

    static constexpr uint32_t HashSeed = 769;
    static constexpr auto Fields = std::tuple{
        Field{"NumberOfHits", &BattleStepUseSkill::NumberOfHits},
        Field{"SkillSlot", &BattleStepUseSkill::SkillSlot},
        Field{"ManaCost", &BattleStepUseSkill::ManaCost},
        Field{"TotalDamage", &BattleStepUseSkill::TotalDamage},
        Field{"OnHitCalled", &BattleStepUseSkill::OnHitCalled},
        Field{"HitTargetsPtr", &BattleStepUseSkill::HitTargets, OnAdd},
        Field{"PreventedHitTargetsPtr", &BattleStepUseSkill::PreventedHitTargets, OnAdd},
        Field{"TargetSlotsPtr", &BattleStepUseSkill::TargetSlots},
        Field{"Skill", &BattleStepUseSkill::Skill},
        Field{"SkillSource", &BattleStepUseSkill::SkillSource},
        Field{"TimelineRef", &BattleStepUseSkill::TimelineRef},
    };
};

// --- States that no step uses ---

struct BattleStepCantAttack {
    EntityRef MonsterRef;

    static constexpr uint32_t HashSeed = 563;
    static constexpr auto Fields = std::tuple{Field{"MonsterRef", &BattleStepCantAttack::MonsterRef}};
};

struct BattleStepRestState {
    EntityRef MonsterRef;

    static constexpr uint32_t HashSeed = 683;
    static constexpr auto Fields = std::tuple{Field{"MonsterRef", &BattleStepRestState::MonsterRef}};
};

struct BattleStepStatus {
    uint8_t StatusId = 0;
    BaseDataAssetRef StatusType;
    EntityRef Target;

    static constexpr uint32_t HashSeed = 701;
    static constexpr auto Fields = std::tuple{
        Field{"StatusId", &BattleStepStatus::StatusId},
        Field{"StatusType", &BattleStepStatus::StatusType},
        Field{"Target", &BattleStepStatus::Target},
    };
};

struct BattleStepStatusBeforeAttack {
    uint8_t StatusId = 0;
    BaseDataAssetRef StatusType;
    EntityRef Target;
    SkillInstance Skill;

    static constexpr uint32_t HashSeed = 709;
    static constexpr auto Fields = std::tuple{
        Field{"StatusId", &BattleStepStatusBeforeAttack::StatusId},
        Field{"StatusType", &BattleStepStatusBeforeAttack::StatusType},
        Field{"Target", &BattleStepStatusBeforeAttack::Target},
        Field{"Skill", &BattleStepStatusBeforeAttack::Skill},
    };
};

struct BattleStepSwitchMonsterState {
    uint8_t SlotId = 0;
    EntityRef MonsterRef;
    EntityRef SwitchInRef;
    EntityRef SwitchOutRef;

    static constexpr uint32_t HashSeed = 739;
    static constexpr auto Fields = std::tuple{
        Field{"SlotId", &BattleStepSwitchMonsterState::SlotId},
        Field{"MonsterRef", &BattleStepSwitchMonsterState::MonsterRef},
        Field{"SwitchInRef", &BattleStepSwitchMonsterState::SwitchInRef},
        Field{"SwitchOutRef", &BattleStepSwitchMonsterState::SwitchOutRef},
    };
};

}  // namespace Ostrels
