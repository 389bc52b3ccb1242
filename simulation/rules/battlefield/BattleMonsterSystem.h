#pragma once
#include "simulation/rules/battlefield/SimFrame.h"

namespace Ostrels {

// Keeps the creatures' current stats and the turn order that players see.
class BattleMonsterSystem final : public SimSystem, public ISignalOnEndOfTurn {
public:
    void Update(SimFrame& f) override;
    void OnEndOfTurn(SimFrame& f, EntityRef stepRef) override;
};

}  // namespace Ostrels
