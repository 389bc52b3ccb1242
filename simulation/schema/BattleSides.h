#pragma once
#include "simulation/kit/FixedList.h"
#include "simulation/schema/BattleMonster.h"
#include "simulation/schema/Input.h"

// Teams and their battle slots, players and what they are choosing.
namespace Ostrels {

struct BattleSlot {
    uint8_t Id = 0;            // counted over all teams
    uint8_t Index = 0;         // within the team
    EntityRef LastMonsterRef;  // who held the slot until it was last freed
    EntityRef MonsterRef;      // none while it is free
    EntityRef TeamRef;

    static constexpr uint32_t HashSeed = 229;
    static constexpr auto Fields = std::tuple{
        Field{"Id", &BattleSlot::Id},
        Field{"Index", &BattleSlot::Index},
        Field{"LastMonsterRef", &BattleSlot::LastMonsterRef},
        Field{"MonsterRef", &BattleSlot::MonsterRef},
        Field{"TeamRef", &BattleSlot::TeamRef},
    };
};

using SlotIds = SimKit::FixedList<uint8_t, 16>;        // inputs name slots by 16 bits, so a battle has no more
using MonsterRefs = SimKit::FixedList<EntityRef, 16>;  // nor a player more creatures

struct BattleTeam {
    uint8_t Id = 0;
    ListPtr<BattleSlot> Slots;

    static bool HasValidMonsterInBench(SimFrame& frame, EntityRef battleTeamRef, int& count);
    static bool HasAliveMonsters(SimFrame& frame, EntityRef battleTeamRef);
    static int GetFaintMonstersCount(SimFrame& frame, EntityRef teamRef);
    static bool TryGetRandomPlayerInTeam(SimFrame& frame, EntityRef battleTeamRef, EntityRef& playerRef);

    static constexpr uint32_t HashSeed = 787;
    static constexpr auto Fields = std::tuple{
        Field{"Id", &BattleTeam::Id},
        Field{"SlotsPtr", &BattleTeam::Slots, OnAdd},
    };
};

struct BattlePlayer {
    uint8_t Id = 0;  // counted over all teams
    InputType LastSendInput = InputType::None;
    PlayerRef SimPlayerRef;  // none until the player joins
    Bool32 EndOfTurnSelected;
    ListPtr<EntityRef> Monsters;  // in set-up order
    EntityRef TeamRef;

    // Neither in battle nor fainted.
    bool HasValidMonsterInBench(SimFrame& frame, int& count) const;
    bool TryGetMonsterInBenchIndex(SimFrame& frame, int benchIndex, EntityRef& monsterRef) const;
    bool HasAliveMonsters(SimFrame& frame) const;

    static constexpr uint32_t HashSeed = 509;
    static constexpr auto Fields = std::tuple{
        Field{"Id", &BattlePlayer::Id},
        Field{"LastSendInput", &BattlePlayer::LastSendInput},
        Field{"SimPlayerRef", &BattlePlayer::SimPlayerRef},
        Field{"EndOfTurnSelected", &BattlePlayer::EndOfTurnSelected},
        Field{"MonstersPtr", &BattlePlayer::Monsters, OnAdd},
        Field{"TeamRef", &BattlePlayer::TeamRef},
    };
};

struct BattleTamer {
    ListPtr<TamerSkillInstance> Skills;
    EntityRef BattlePlayerRef;
    EntityRef BattleTeamRef;
    Ostrels::TamerInstance TamerInstance;

    void Free(SimFrame& frame);

    static constexpr uint32_t HashSeed = 773;
    static constexpr auto Fields = std::tuple{
        Field{"SkillsPtr", &BattleTamer::Skills, OnAdd},
        Field{"BattlePlayerRef", &BattleTamer::BattlePlayerRef},
        Field{"BattleTeamRef", &BattleTamer::BattleTeamRef},
        Field{"TamerInstance", &BattleTamer::TamerInstance},
    };
};

// A creature about to come in. It is named by its place on the bench, since places change hands as each one enters.
struct SwitchInMonster {
    uint8_t BenchIndex = 0;
    uint8_t SlotId = 0;
    EntityRef BattlePlayerRef;

    SwitchInMonster() = default;
    SwitchInMonster(SimFrame& frame, EntityRef monsterRef, uint8_t slotId);

    bool TryGetBenchMonster(SimFrame& frame, EntityRef& monsterRef) const;
    bool TryGetMonsterInBattle(SimFrame& frame, EntityRef& monsterRef) const;
    bool IsMonsterRef(SimFrame& frame, EntityRef monsterRef) const;

    static constexpr uint32_t HashSeed = 359;
    static constexpr auto Fields = std::tuple{
        Field{"BenchIndex", &SwitchInMonster::BenchIndex},
        Field{"SlotId", &SwitchInMonster::SlotId},
        Field{"BattlePlayerRef", &SwitchInMonster::BattlePlayerRef},
    };
};

// A player's cursor while actions are chosen. "The selected creature" is GetSelectedMonster.
struct MonsterSelectionInfo {
    uint8_t MonsterTurnIndex = 0;   // in MonstersTurnOrder; 255 = none
    uint8_t SelectedSkillSlot = 0;  // 255 = none
    Bool32 CanAttack;
    Bool32 CanSwitch;
    Bool32 HasPendingSwitch;
    Bool32 HasSelectedAction;
    ListPtr<EntityRef> MonstersTurnOrder;  // fastest first
    SkillAssetRef SelectedSkillAsset;
    EntityRef BattlePlayerRef;
    EntityRef CurrentAttackerMonsterRef;
    EntityRef SelectedBenchMonster;  // to come in
    EntityRef SwitchMonster;         // to go out

    void SelectSkillSlot(SimFrame& frame, EntityRef monsterRef, uint8_t skillSlot);
    void SelectMonster(SimFrame& frame, EntityRef monsterRef);
    void SelectSwitch(SimFrame& frame, EntityRef monsterRef, uint8_t skillSlotIndex);
    void CancelSwitch(SimFrame& frame);
    void ConfirmSwitch(SimFrame& frame, EntityRef benchMonsterRef, uint8_t slotId, uint8_t skillSlotIndex);
    void ConfirmTarget(SimFrame& frame, EntityRef monsterRef, uint8_t slotId, ListPtr<uint8_t> targetSlots);
    void SelectBenchMonsterIndex(SimFrame& frame, EntityRef benchMonsterRef);
    void Reset(SimFrame& frame);
    EntityRef GetSelectedMonster(SimFrame& frame) const;
    void SelectNextMonster(SimFrame& frame);
    void SelectPreviousMonster(SimFrame& frame);
    bool CanGoToNextMonster(SimFrame& frame) const;
    bool CanGoToPreviousMonster(SimFrame& frame) const;
    void SetCanSwitch(SimFrame& frame);
    void SetCanAttack(SimFrame& frame);
    void SetPendingSwitch(SimFrame& frame);
    void SetHasAction(SimFrame& frame);
    void SetSelectedSlot(SimFrame& frame);
    bool IsMonsterOnPendingSwitch(SimFrame& frame, EntityRef monsterRef) const;
    bool TryGetFasterMonsterInTeam(SimFrame& frame, ListPtr<EntityRef> ignore, bool readOnly,
                                   EntityRef& entityRef) const;
    EntityRef GetQueuedSwitchMonster(SimFrame& frame) const;
    bool AllMonstersWithActions(SimFrame& frame, bool readOnly) const;

    static constexpr uint32_t HashSeed = 853;
    static constexpr auto Fields = std::tuple{
        Field{"MonsterTurnIndex", &MonsterSelectionInfo::MonsterTurnIndex},
        Field{"SelectedSkillSlot", &MonsterSelectionInfo::SelectedSkillSlot},
        Field{"CanAttack", &MonsterSelectionInfo::CanAttack},
        Field{"CanSwitch", &MonsterSelectionInfo::CanSwitch},
        Field{"HasPendingSwitch", &MonsterSelectionInfo::HasPendingSwitch},
        Field{"HasSelectedAction", &MonsterSelectionInfo::HasSelectedAction},
        Field{"MonstersTurnOrderPtr", &MonsterSelectionInfo::MonstersTurnOrder, OnAdd},
        Field{"SelectedSkillAsset", &MonsterSelectionInfo::SelectedSkillAsset},
        Field{"BattlePlayerRef", &MonsterSelectionInfo::BattlePlayerRef},
        Field{"CurrentAttackerMonsterRef", &MonsterSelectionInfo::CurrentAttackerMonsterRef},
        Field{"SelectedBenchMonster", &MonsterSelectionInfo::SelectedBenchMonster},
        Field{"SwitchMonster", &MonsterSelectionInfo::SwitchMonster},
    };
};

struct BotInput {
    SimKit::Input Input;
    FP InputDelay;  // seconds to wait after it

    static constexpr uint32_t HashSeed = 293;
    static constexpr auto Fields = std::tuple{
        Field{"Input", &BotInput::Input},
        Field{"InputDelay", &BotInput::InputDelay},
    };
};

// On a player's entity while a bot plays for it.
struct Bot {
    Bool32 InitializedAsBot;  // from the set-up, not in place of a player who left
    ListPtr<BotInput> Inputs;
    uint32_t Phase = 0;  // the behaviour's own
    BotAssetRef Behaviour;
    FP InputDelay;  // seconds until the next input may be taken

    static constexpr uint32_t HashSeed = 811;
    static constexpr auto Fields = std::tuple{
        Field{"InitializedAsBot", &Bot::InitializedAsBot},
        Field{"InputsPtr", &Bot::Inputs, OnAdd},
        Field{"Phase", &Bot::Phase},
        Field{"Behaviour", &Bot::Behaviour},
        Field{"InputDelay", &Bot::InputDelay},
    };
};

// A player whose data arrived and who still has to be bound to a battle player.
struct PlayerAssignment {
    SimKit::PlayerRef PlayerRef;

    static constexpr uint32_t HashSeed = 859;
    static constexpr auto Fields = std::tuple{Field{"PlayerRef", &PlayerAssignment::PlayerRef}};
};

struct PlayerConnectedEvent {
    SimKit::PlayerRef PlayerRef;
    FP Cooldown;  // seconds

    static constexpr uint32_t HashSeed = 863;
    static constexpr auto Fields = std::tuple{
        Field{"PlayerRef", &PlayerConnectedEvent::PlayerRef},
        Field{"Cooldown", &PlayerConnectedEvent::Cooldown},
    };
};

}  // namespace Ostrels
