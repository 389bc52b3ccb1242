#pragma once
#include "simulation/rules/battlefield/SimFrame.h"

namespace Ostrels {

// How a bot plays. It acts like a person: through inputs, each some time after the one before.
class BotAsset : public Asset {
public:
    // Once a tick for each bot that plays this way.
    virtual void Update(SimFrame& f, EntityRef battlePlayerRef, Bot& bot) = 0;

    // Takes the next input once its time has come.
    static bool TryGetInput(SimFrame& f, Bot& bot, Input& input);

protected:
    // The delay in seconds is the wait after this input.
    static void AddInput(SimFrame& f, const Bot& bot, const Input& input, FP delay);
};

// Uses a random skill that it can pay on a random sensible target, and rests when there is none.
class SimpleBot final : public BotAsset {
public:
    std::string_view ClassName() const override { return "SimpleBot"; }
    void Update(SimFrame& f, EntityRef battlePlayerRef, Bot& bot) override;

private:
    static void SendAttacks(SimFrame& f, const BattlePlayer& player, const Bot& bot);
    static void SendSwitch(SimFrame& f, EntityRef battlePlayerRef, const Bot& bot);
};

}  // namespace Ostrels
