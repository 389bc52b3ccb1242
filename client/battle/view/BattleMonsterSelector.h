#pragma once
#include <glm/vec2.hpp>
#include <map>
#include <set>
#include <span>
#include <vector>

#include "engine/world/Event.h"
#include "simulation/kit/References.h"

namespace Ostrels {

class SimFrame;
class SkillAsset;
struct BattleMonsterState;

enum class SelectorMode : int32_t {
    None = 0,
    SelectSkill = 1,
    SelectSkillTarget = 2,
    ActionQueued = 3,
    SelectSwitch = 4,
    EndOfTurn = 5
};

/// What the local player is choosing right now, and which creatures the fingers point at. Everything is made anew with
/// each view frame.
class BattleMonsterSelector {
public:
    struct EntityOrder {
        bool operator()(SimKit::EntityRef a, SimKit::EntityRef b) const {
            return a.Index != b.Index ? a.Index < b.Index : a.Version < b.Version;
        }
    };
    using EntityRef = SimKit::EntityRef;
    using EntitySet = std::set<EntityRef, EntityOrder>;
    static constexpr int32_t NoSkill = 255;

    SelectorMode Mode = SelectorMode::None;
    EntityRef SelectedMonster;  // whose action is being chosen
    EntityRef AttackerMonster;
    int32_t SelectedMonsterSlotId = -1;     // -1 off the field, as below
    int32_t SelectedMonsterSlotIndex = -1;  // within its team
    EntityRef SwitchMonster;                // to go out
    int32_t SelectedSkillSlot = NoSkill;
    const SkillAsset* SelectedSkill = nullptr;
    bool SelectedMonsterHasPendingSwitch = false;
    std::vector<uint8_t> SelectedTargets;            // slot ids; current in ActionQueued
    std::vector<EntityRef> SelectedMonstersTargets;  // those who stand there
    std::set<uint8_t> ValidSlotTargets;              // current in SelectSkillTarget
    EntitySet ValidMonstersTargets;
    EntityRef SelectedBenchMonster;
    EntityRef SelectedBenchSwitchMonster;  // queued to take the selected creature's slot
    bool SelectedMonsterHasActionQueued = false;
    bool CanGoToNextMonster = false;
    bool CanGoToPreviousMonster = false;
    bool AllMonstersWithActions = false;
    bool CanAttack = false;
    bool CanSwitch = false;
    bool HasSelectedAction = false;

    // With the finger.
    Engine::Event<int32_t, EntityRef> OnPointerOverMonster;
    Engine::Event<int32_t, EntityRef> OnPointerLeaveMonster;

    /// Each view frame, after the mirror.
    void UpdateView(SimFrame& frame);
    /// Each frame of the engine: follows the fingers.
    void UpdateTargetSelection();

    /// The creature that shows at a point of the screen, in pixels from the lower-left corner.
    bool CheckTouchMonster(glm::vec2 screenPosition, EntityRef& monster) const;
    /// Whether pointing at that creature means anything now.
    bool IsValidTarget(EntityRef monster) const;
    /// Whether the chosen skill would reach that creature if it were dropped where a finger is.
    bool IsPointerOverAnyTargetMonster(EntityRef monster) const;
    const std::map<int32_t, EntityRef>& PointersOverMonster() const { return _pointers; }

    /// False for no slots or without a battle.
    bool SelectSkillTargets(std::span<const uint8_t> targetSlots);
    void SelectMonster(EntityRef monster);

    /// What the creature would lose, by the actions queued and the skill being aimed. `isSource` tells whether the
    /// selected creature does it. Give it the frame that a view update hands out.
    int32_t GetHPPreview(SimFrame& frame, const BattleMonsterState& monster, bool& isSource) const;
    /// What the creature would spend.
    int32_t GetSPPreview(SimFrame& frame, const BattleMonsterState& monster, bool& isSource) const;

private:
    void SetMode(SimFrame& frame);
    void UpdateValidTargets(SimFrame& frame);
    void UpdateSelectedTargets(SimFrame& frame);
    int32_t GetQueuedDamage(SimFrame& frame, const BattleMonsterState& monster, bool& isSource) const;
    int32_t GetPreviewedDamage(SimFrame& frame, const BattleMonsterState& monster, bool& isSource) const;
    bool IsPointerOver(EntityRef monster) const;
    void LeaveMonster(int32_t finger);

    std::map<int32_t, EntityRef> _pointers;      // by finger
    std::map<int32_t, EntityRef> _leftPointers;  // since the last pass
};

}  // namespace Ostrels
