#pragma once
#include <memory>

#include "simulation/kit/Log.h"
#include "simulation/rules/battlefield/SimFrame.h"
#include "simulation/rules/setup/BattleSetup.h"

namespace Ostrels {

struct BattleResult {
    bool Over = false;  // false when the match was stopped before its end
    int WinnerTeam = 0;
    bool Draw = false;
    bool Surrender = false;
    int Turns = 0;
    int Ticks = 0;
};

// Tells on standard output what happens in a match.
class Teller {
public:
    virtual ~Teller() = default;
    virtual void OnStart(const BattleSetup&, int /*seed*/) {}
    virtual void OnLog(LogLevel level, std::string_view text) = 0;
    virtual void OnEvent(SimFrame& f, const Event& event) = 0;  // in the order raised, after the tick
    virtual void OnTick(SimFrame&) {}                           // after the tick's events
    virtual void OnResult(const BattleResult& result) = 0;
};

std::unique_ptr<Teller> MakeStoryTeller(bool colours);
std::unique_ptr<Teller> MakeJsonTeller(int checksumInterval);

}  // namespace Ostrels
