#pragma once
#include <memory>
#include <string>
#include <vector>

#include "client/match/session/SimulationModule.h"
#include "engine/world/Event.h"
#include "framework/core/modules/IModule.h"
#include "simulation/schema/Events.h"

namespace Ostrels {

class BattleSetup;
class IBattleSimulationController;

/// The one battle that this player takes part in or watches: from its start over loading, play and end to the way back
/// to the menu.
class BattleSimulation : public IModule {
public:
    static constexpr const char* RUNNER_ID = "Battle";

    enum class State {
        Idle = 0,
        StartSimulation = 1,      // waiting for the match to begin
        LoadingBattleAssets = 2,  // the scene is being made ready
        OnBattle = 3,
        Paused = 4,  // the connection dropped; there is no runner
        OnInitializationError = 5,
        OnChecksumError = 6,
        End = 7,  // the runner goes at the end of the frame
        Exit = 8
    };
    enum class BattleMode { Local = 0, Online = 1 };

    BattleSimulation();
    ~BattleSimulation() override;

    /// The start failed, or the server ended the match; with the reason.
    Engine::Event<const std::string&> OnFailStartGame;
    Engine::Event<const EventOnGameEnd&> OnGameEnd;
    Engine::Event<const EventOnRequestCalculateChecksum&> OnRequestCalculateChecksum;
    Engine::Event<> OnBattleExit;
    Engine::Event<> OnChecksumErrorEvent;
    /// Once in each battle, when its creatures are there; not again for who comes back into it.
    Engine::Event<> OnGameStartEvent;

    /// A battle that is still there ends first.
    void StartBattle(BattleMode mode, bool forceReloadScene, std::shared_ptr<const BattleSetup> setup,
                     const std::string& localClientId);
    /// The start can't go on: everybody who listens to OnFailStartGame is told.
    void FailStartGame(const std::string& message);
    void Exit();
    /// For who only watches.
    void StopSpectating();
    /// The connection dropped, but the match will be joined again.
    void OnDisconnect();
    /// Without a line it is told as soon as the match is joined again, also by a game that was started anew.
    void Surrender();

    bool TryGetRunner(SimKit::Runner*& runner) const;
    bool TryGetFrame(SimFrame*& frame, bool verified) const;

    /// The battle stands still until the server is heard again.
    bool IsLineLost() const;

    State CurrentState() const { return _state; }
    BattleMode Mode() const { return _battleMode; }
    /// Null without a battle; of an ended one until Exit.
    const std::shared_ptr<const BattleSetup>& Setup() const { return _setup; }
    const std::string& LocalClientId() const { return _localClientId; }

    void OnCreate() override;
    void Dispose() override;
    void ModuleUpdate(float deltaTime) override;
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override;

private:
    void CreateController();
    SimulationParameters GetStartParameters(BattleMode mode) const;
    void StartGame(SimulationParameters parameters);
    void ChangeState(State state);
    void SendPlayerData(SimKit::Session& game);
    void TellSurrender();
    void OnGameEndEvent(EventOnGameEnd& end);
    void AnnounceStart();
    bool ShutdownRunner();

    State _state = State::Idle;
    BattleMode _battleMode = BattleMode::Local;
    std::shared_ptr<const BattleSetup> _setup;
    std::string _localClientId;
    std::unique_ptr<IBattleSimulationController> _controller;
    std::vector<SimKit::Subscription> _runnerEvents;
    bool _startAnnounced = false;
    int _battleNumber = 0;
};

}  // namespace Ostrels
