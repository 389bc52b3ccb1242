#pragma once
#include "simulation/kit/Input.h"

namespace Ostrels {
using SimKit::Input;

// What a player's input means. Creatures are named by their BattleMonster::Index, which is the player's own numbering.
enum class InputType : int32_t {
    None = 0,
    SelectSkill = 1,
    SelectMonster = 2,
    SelectSkillTargets = 3,
    SelectSwitchBenchMonster = 4,
    CancelAction = 5,
    SelectSwitch = 6,
    CancelSwitch = 7,
    ForceSwitch = 8,
    Switch = 9,
    EndOfTurn = 10,
    SelectNextMonster = 11,
    SelectPreviousMonster = 12
};

}  // namespace Ostrels
