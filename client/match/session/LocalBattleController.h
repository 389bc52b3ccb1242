#pragma once
#include <memory>
#include <string>

#include "engine/world/Event.h"
#include "framework/core/modules/IModule.h"
#include "simulation/rules/setup/BattleSetup.h"

namespace Ostrels {

class Team;

/// Battles on this device alone, against bots. None of them needs the online services.
class LocalBattleController : public IModule {
public:
    // False when the battle can't begin. One that fails later tells the player so and goes back to the menu.

    /// The signed-in player takes part when the description has them, and only watches otherwise.
    bool StartBattle(std::shared_ptr<const BattleSetup> setup, bool forceReloadScene);
    /// Against a bot, both with random creatures.
    bool StartRandomBattle(bool forceLoadScene);
    /// One of the player's teams against a practice opponent; as a spectator two such opponents, and no team is needed.
    bool StartPracticeBattle(const std::string& teamId, bool startAsSpectator);

    static BattleSetup::SimUser GetSimUser(Team& team);

    void OnCreate() override {}
    void Dispose() override {}

private:
    void OnFailStartGame();
    void BattleExitBattle();

    bool _isListening = false;
    bool _isStarting = false;
    Engine::Subscription _failListener, _exitListener;
};

}  // namespace Ostrels
