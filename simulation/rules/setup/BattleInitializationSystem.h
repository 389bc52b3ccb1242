#pragma once
#include "simulation/rules/battlefield/SimFrame.h"

namespace Ostrels {

// Builds the battle in the first tick, and binds players as they arrive.
class BattleInitializationSystem final : public SimSystem, public IPlayerDataSignal {
public:
    void Update(SimFrame& f) override;
    void OnPlayerDataSet(Frame& frame, PlayerRef player) override;
};

}  // namespace Ostrels
