#pragma once
#include "simulation/rules/battlefield/SimFrame.h"

namespace Ostrels {

// Moves the battle from phase to phase. What happens in a phase is done by steps, for which it waits.
class BattleSystem final : public SimSystem {
public:
    void Update(SimFrame& f) override;

    // True when the match is over, by this call or before.
    static bool CheckEndOfMatch(SimFrame& f);
    static void FinishGame(SimFrame& f, int winnerTeam, bool draw, bool surrender);
};

class TimerSystem final : public SimSystem {
public:
    void Update(SimFrame& f) override;
};

namespace TimerUtils {
bool IsTimerActive(SimFrame& f, EntityRef owner);
}

}  // namespace Ostrels
