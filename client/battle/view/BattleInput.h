#pragma once
#include <cstdint>
#include <span>

#include "engine/world/Event.h"
#include "simulation/kit/References.h"
#include "simulation/kit/Subscriptions.h"
#include "simulation/schema/Input.h"

namespace SimKit {
struct InputPoll;
}

namespace Ostrels {

class SimFrame;

/// Turns what the player decides into what the match is told. A choice goes out with the next tick. Choices for
/// creatures that are not the player's own change nothing.
class BattleInput {
public:
    using EntityRef = SimKit::EntityRef;

    BattleInput();

    /// Told after a choice went out.
    Engine::Event<InputType> OnSendInput;

    void SelectSkill(SimFrame& frame, EntityRef monster, uint8_t skillSlot);
    void SelectMonster(SimFrame& frame, EntityRef monster);
    /// False when the creature is not the player's own. Slot ids are below 16.
    bool SelectSkillTargets(SimFrame& frame, EntityRef monster, uint8_t skillSlot,
                            std::span<const uint8_t> targetSlots);
    void SelectSwitchBenchMonster(SimFrame& frame, EntityRef benchMonster, EntityRef monsterOnBattle);
    void CancelAction(SimFrame& frame, EntityRef monster);
    void SelectSwitch(SimFrame& frame, EntityRef monster, uint8_t skillSlot);
    void CancelSwitch(SimFrame& frame, EntityRef monster);
    void ForceSwitch(SimFrame& frame, std::span<const EntityRef> monsters);
    void Switch(SimFrame& frame, EntityRef benchMonster, uint8_t slotId, uint8_t skillSlot);
    void EndOfTurn();
    void SelectNextMonster();
    void SelectPreviousMonster();

    /// What the next tick will get.
    const Input& Pending() const { return _input; }
    void Dispose() { _poll.Dispose(); }

private:
    void OnPoll(SimKit::InputPoll& poll);

    Input _input;
    SimKit::Subscription _poll;
};

}  // namespace Ostrels
