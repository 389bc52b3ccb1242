// A battle in the running game, with its scene and views.
#pragma once
#include "client/GameCore.h"
#include "client/battle/view/BattleViewController.h"
#include "client/match/session/BattleSimulation.h"
#include "client/state/gamedata/GameDataModule.h"
#include "tests/client/GameApplication.h"

namespace Ostrels {

// Starts the real game against the test server and brings it into a local battle. StartBattle has
// to come first; PlayBattle adds further battles to the same game, and Frame and View can be used
// once one of them has returned true.
class BattleSceneTest : public GameStartTest {
protected:
    /// A battle in which "me" plays, or only watches two bots.
    bool StartBattle(bool isPlaying) {
        World->Screen.Resize({1280, 720});
        Engine::InstallUserInterface(*World);
        ReflectionHelpers::Clear();
        StartGame(*World, {.Content = CONTENT_DIR, .Own = Folder, .Server = Server.Url()});
        // The login scene must have opened before a battle is set up; if it does not, no battle is
        // tried.
        return OpensNode("scenes/Login") && PlayBattle(isPlaying);
    }
    /// One more, in the game that runs.
    bool PlayBattle(bool isPlaying) {
        const auto setup = std::make_shared<BattleSetup>();
        setup->MatchType = "default";
        SimKit::RandomGenerator random;
        // The third value of each player says whether it is a bot. A watched battle makes "me" a
        // bot as well, and the local player becomes "nobody", who belongs to neither team.
        setup->PopulateWithRandomPlayers(*GameCore::GameData()->Data(),
                                         {{"me", "Me", !isPlaying}, {"bot", "Bot", true}}, &random);
        GameCore::BattleSimulation()->StartBattle(BattleSimulation::BattleMode::Local, true, setup,
                                                  isPlaying ? "me" : "nobody");
        return RunUntil(
            [] { return GameCore::BattleSimulation()->CurrentState() == BattleSimulation::State::OnBattle; });
    }
    bool RunUntilPhase(BattlePhase phase) {
        return RunUntil([&] { return View().State().CurrentState.Phase == phase; });
    }
    // Needs a running battle, since the frame found is dereferenced unchecked.
    SimFrame& Frame() {
        SimFrame* frame = nullptr;
        GameCore::BattleSimulation()->TryGetFrame(frame, false);
        return *frame;
    }
    BattleViewController& View() { return *GameCore::BattleViewController(); }
};

}  // namespace Ostrels
