#pragma once
#include "simulation/rules/battlefield/SimFrame.h"

namespace Ostrels {

class BotSystem final : public SimSystem {
public:
    void Update(SimFrame& f) override;
};

// Turns the inputs of players and bots, and the players' commands, into selections and queued actions.
class ActionSystem final : public SimSystem {
public:
    void Update(SimFrame& f) override;
};

// Applies the selections that were queued with a delay.
class MonsterSelectionSystem final : public SimSystem {
public:
    void Update(SimFrame& f) override;
};

}  // namespace Ostrels
