#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "client/match/session/ISimulationViewUpdate.h"
#include "client/match/session/SimulationSessionConfig.h"
#include "engine/world/Event.h"
#include "framework/core/modules/IModule.h"
#include "framework/core/objects/UpdatableCollections.h"
#include "simulation/kit/Runners.h"
#include "simulation/rules/setup/BattleContext.h"

namespace Ostrels {

class IContextObject;
class MatchConnection;
class RealtimeClient;

/// Everything that a match is started with.
struct SimulationParameters {
    enum class GameMode { Multiplayer = 0, Local = 1 };

    RuntimeConfig Config;  // online, the server's takes its place: read it from the frames
    std::shared_ptr<const SimulationSessionConfig> SessionConfig;
    GameMode Mode = GameMode::Local;
    std::string RunnerId;
    int PlayerCount = 1;                            // slots that people play in
    int LocalPlayerCount = 1;                       // 0: this player only watches
    std::shared_ptr<RealtimeClient> NetworkClient;  // in the match's room; for multiplayer
    BattleContext::Assets AuthoredAssets;
    BattleContext::Assets InitialDynamicAssets;
    float StartGameTimeoutInSeconds = 30;  // a line that falls silent meanwhile ends sooner, and is joined again
};

/// Owns the running matches: starts and advances them, hands out their frames, and after each advance calls the view
/// objects that follow them.
class SimulationModule : public IModule {
public:
    static constexpr const char* DEFAULT_RUNNER = "DEFAULT";

    SimulationModule();
    ~SimulationModule() override;

    /// What matches tell, those still to come included. Answer InputPolled to play.
    SimKit::Notifications& Callbacks() const { return *_runners.Notify; }

    /// False, with the reason in the log, when it can't. Nothing is told within the call.
    bool StartSimulationGame(const std::string& clientId, SimulationParameters parameters);
    /// Its frames are gone at once. False when there is no such match.
    bool StopSimulation(const std::string& runnerId);

    bool TryGetRunner(const std::string& id, SimKit::Runner*& runner) const;
    /// Whose match it is; null for one that was stopped.
    const SimKit::Runner* FindRunner(const SimKit::Session& game) const { return _runners.Find(game); }
    /// Of the module registered in Core. An online match has no frames until the server has opened it.
    static bool TryGetFrame(const std::string& runnerId, SimFrame*& frame, bool verified);

    void OnCreate() override;
    void Dispose() override;
    void ModuleUpdate(float deltaTime) override;
    int32_t GetPriority() override { return 100; }
    bool CanUpdateWhileCoreInitialize() override { return true; }

private:
    using ViewObjects = UpdatableHash<ISimulationViewUpdate*>;

    void OnUpdateView(SimKit::Session& game);
    void MonoObjectsOnOnAddObject(IContextObject& object);
    void MonoObjectsOnOnRemoveObject(IContextObject& object);

    /// A match may be stopped by somebody whom it is just telling something, so it stays until the next update.
    struct Stopped {
        std::unique_ptr<SimKit::Runner> Runner;
        std::unique_ptr<MatchConnection> Connection;  // may be null; goes first
    };

    SimKit::Runners _runners;
    std::map<std::string, std::unique_ptr<MatchConnection>> _connections;  // of the online ones, by runner id
    std::vector<Stopped> _stopped;
    std::vector<std::string> _advancing;  // scratch

    std::map<int32_t, ViewObjects, std::greater<>> _simulationUpdates;  // by priority
    std::vector<ViewObjects*> _sortedSimulationViewUpdates;             // scratch
    bool _isPumping = false;
    SimKit::Subscription _viewUpdated;
    Engine::Subscription _addListener, _removeListener;
};

}  // namespace Ostrels
