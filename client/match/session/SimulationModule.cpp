/*
 * Runs matches by id: starts them locally or tied to a room, advances them on each module update
 * and passes their frames to view objects. A view object is filed by priority when it is added,
 * and is called when the match whose id it names reports ViewUpdated. Stopping takes a match out
 * of the active runners at once but keeps it alive until the next module update, so code of the
 * match that is still on the call stack can finish.
 */
#include "client/match/session/SimulationModule.h"

#include <optional>

#include "client/match/session/MatchConnection.h"
#include "framework/core/build/BuildPipelineSettings.h"
#include "framework/core/modules/Core.h"
#include "framework/core/objects/MonoObjects.h"
#include "framework/services/App.h"
#include "simulation/rules/battlefield/SimFrame.h"

namespace Ostrels {

namespace {

// Levels other than Info and Warning count as errors, so a level added later would still be
// logged.
void WriteSimulationLog(SimKit::LogLevel level, std::string_view text) {
    switch (level) {
        case SimKit::LogLevel::Info:
            return Logger::Log(text);
        case SimKit::LogLevel::Warning:
            return Logger::LogWarning(text);
        default:
            return Logger::LogError(text);
    }
}

// The factory copies the assets, because the parameters end with the start call, while the
// configuration comes later, with the opening. A configuration that can't be decoded gives a null
// context.
SimKit::MatchFactory MakeFactory(const SimulationParameters& parameters) {
    return [authored = parameters.AuthoredAssets, data = parameters.InitialDynamicAssets](
               std::span<const uint8_t> configuration, int players) -> std::unique_ptr<SimKit::MatchContext> {
        std::optional<RuntimeConfig> config = RuntimeConfig::FromByteArray(configuration);
        return config ? std::make_unique<BattleContext>(std::move(*config), players, authored, data) : nullptr;
    };
}

}  // namespace

SimulationModule::SimulationModule() {
    SimKit::Log::SetSink(WriteSimulationLog);
}

SimulationModule::~SimulationModule() = default;

void SimulationModule::OnCreate() {
    // Without this registry no view object is filed, but matches can still be started and
    // advanced.
    if (MonoObjects* objects = Core::MonoObjects()) {
        _addListener =
            objects->OnAddObject.Subscribe([this](IContextObject& object) { MonoObjectsOnOnAddObject(object); });
        _removeListener =
            objects->OnRemoveObject.Subscribe([this](IContextObject& object) { MonoObjectsOnOnRemoveObject(object); });
    }
    _viewUpdated = Callbacks().ViewUpdated.Subscribe([this](SimKit::Session& game) { OnUpdateView(game); });
    if (App* app = Core::App(); app && Core::BuildSettings())
        app->SessionInfo().SetCustomField("GameplayVersion", Core::BuildSettings()->GetCustomField("GameplayVersion"));
}

// Callbacks and view objects go first, so that none of them is called while the remaining matches
// are being stopped.
void SimulationModule::Dispose() {
    _addListener.Disconnect();
    _removeListener.Disconnect();
    Callbacks().Clear();
    _simulationUpdates.clear();
    while (!_runners.Active().empty()) StopSimulation(std::string(_runners.Active().back()->Id));
}

bool SimulationModule::StartSimulationGame(const std::string& clientId, SimulationParameters parameters) {
    const bool isLocal = parameters.Mode == SimulationParameters::GameMode::Local;
    // Stays null when the start doesn't get as far as a runner, and the call then returns false.
    SimKit::Runner* runner = nullptr;
    Guarded([&] {
        SimKit::SessionSettings settings;
        if (parameters.SessionConfig) settings.PredictionWindow = parameters.SessionConfig->PredictionWindow;
        // Seconds become microseconds: the default of 30 gives 30,000,000.
        settings.StartTimeout = static_cast<int64_t>(parameters.StartGameTimeoutInSeconds * 1'000'000);
        if (isLocal) {
            settings.PredictionWindow = 0;  // every tick is verified at once
            // Slots count from 0: two local players get 0 and 1, while a count of 0 leaves the
            // list empty for somebody who only watches.
            for (int player = 0; player < parameters.LocalPlayerCount; ++player)
                settings.LocalPlayers.push_back(player);
            runner = _runners.Start(parameters.RunnerId,
                                    std::unique_ptr<SimKit::MatchContext>(std::make_unique<BattleContext>(
                                        parameters.Config, parameters.PlayerCount, parameters.AuthoredAssets,
                                        parameters.InitialDynamicAssets)),
                                    settings);
        } else if (!parameters.NetworkClient || !parameters.NetworkClient->InRoom()) {
            Logger::LogError("A match of several players needs its room, which " + clientId + " is not in");
        } else {
            settings.Role = SimKit::SessionRole::Follower;
            // The runner has to exist before its connection, which keeps a reference to the
            // runner's session and asks for the match in its constructor.
            runner = _runners.Start(parameters.RunnerId, MakeFactory(parameters), settings);
            if (runner)
                _connections[runner->Id] = std::make_unique<MatchConnection>(parameters.NetworkClient, *runner->Game);
        }
    });
    // ModuleUpdate advances only the runners that carry this mark.
    if (runner) runner->AdvancedByOwner = true;
    return runner != nullptr;
}

bool SimulationModule::StopSimulation(const std::string& runnerId) {
    // Taking the runner out first means that a second stop with the same id finds nothing and
    // returns false.
    Stopped stopped{_runners.Take(runnerId)};
    if (!stopped.Runner) return false;
    // A view object may stop the match during OnUpdateView, which checks this flag before each
    // further call.
    stopped.Runner->Game->Paused = true;
    if (const auto connection = _connections.find(runnerId); connection != _connections.end()) {
        // Detached now and not on destruction, so no message reaches the paused session while it
        // waits to be freed.
        connection->second->Detach();
        stopped.Connection = std::move(connection->second);
        _connections.erase(connection);
    }
    _stopped.push_back(std::move(stopped));
    return true;
}

bool SimulationModule::TryGetRunner(const std::string& id, SimKit::Runner*& runner) const {
    runner = _runners.Find(id);
    return runner != nullptr;
}

// Always writes frame: null when the module, the match or a frame of the wanted kind is absent.
bool SimulationModule::TryGetFrame(const std::string& runnerId, SimFrame*& frame, bool verified) {
    const auto* module = Core::GetModule<SimulationModule>();
    SimKit::Runner* runner = nullptr;
    frame = module && module->TryGetRunner(runnerId, runner) ? static_cast<SimFrame*>(runner->Game->FindFrame(verified))
                                                             : nullptr;
    return frame != nullptr;
}

void SimulationModule::ModuleUpdate(float deltaTime) {
    // Frees the matches stopped since the last update, before any match is advanced and can call
    // out again.
    _stopped.clear();
    _advancing.clear();
    for (const auto& runner : _runners.Active())
        if (runner->AdvancedByOwner) _advancing.push_back(runner->Id);
    // Goes over copied ids, because callbacks may start or stop matches and so change the active
    // list. Each id is looked up again; a match started meanwhile waits for the next update.
    for (const std::string& id : _advancing) {
        SimKit::Runner* runner = _runners.Find(id);
        if (!runner) continue;
        // The session gets the current round trip before it advances. The inputs are taken and
        // sent after the advance.
        if (const auto connection = _connections.find(id); connection != _connections.end())
            connection->second->Prepare();
        // Microseconds again: a delta of 0.5 gives 500,000, and the cast drops any fraction.
        runner->Game->Advance(static_cast<int64_t>(deltaTime * 1'000'000));
        // Somebody may have stopped the match meanwhile.
        if (const auto connection = _connections.find(id); connection != _connections.end()) connection->second->Send();
    }
}

void SimulationModule::OnUpdateView(SimKit::Session& game) {
    const SimKit::Runner* runner = _runners.Find(game);
    const MonoObjects* objects = Core::MonoObjects();
    // A notification that arrives during a pass is ignored, since both would use the same scratch
    // list and flag.
    if (!runner || !objects || _isPumping) return;
    _sortedSimulationViewUpdates.clear();
    // Adding to a map doesn't move its values, so these pointers hold even if a view object adds
    // others during the pass. A group with a new priority is not in this list and waits for the
    // next one.
    for (auto& [priority, group] : _simulationUpdates) _sortedSimulationViewUpdates.push_back(&group);
    _isPumping = true;  // groups stay where they are, also empty ones
    // View objects get copies, which bear any question. One serves all that follow the same frames.
    std::optional<bool> copied;
    SimKit::Frame* frame = nullptr;
    for (ViewObjects* group : _sortedSimulationViewUpdates) {
        group->ForEach([&](ISimulationViewUpdate* element) {
            // An element called earlier in the pass may have stopped the match or removed this
            // one, so both are checked before the element is used.
            if (game.Paused || !group->Contains(element)) return;
            const auto* object = dynamic_cast<const IContextObject*>(element);
            if (object && objects->IsDisabled(*object)) return;
            if (element->SimulationRunnerId() != runner->Id) return;
            const bool verified = element->GetSimulationUpdateMode() == ISimulationViewUpdate::FrameMode::Verified;
            if (!game.FindFrame(verified)) return;
            // The empty optional differs from either mode, so the first element always causes a
            // copy. For elements that want verified, verified, unverified, verified, copies are
            // made at the first, third and fourth.
            if (copied != verified) frame = &game.ScratchFrame(verified);
            copied = verified;
            element->OnSimulationUpdateView(static_cast<SimFrame&>(*frame), Core::Time()->DeltaTime());
        });
    }
    _isPumping = false;
    // Clears the groups that emptied during the pass, which the remove handler leaves in place
    // while the flag is up.
    std::erase_if(_simulationUpdates, [](const auto& entry) { return entry.second.Count() == 0; });
}

void SimulationModule::MonoObjectsOnOnAddObject(IContextObject& object) {
    auto* element = dynamic_cast<ISimulationViewUpdate*>(&object);
    if (!element) return;
    const int32_t priority = element->GetSimulationUpdatePriority();
    ViewObjects& group = _simulationUpdates[priority];
    group.Priority = priority;
    group.Add(element);
}

// Finds the group by the priority that the object gives now, so an object must give the same
// number as when it was added, or its entry stays in the old group.
void SimulationModule::MonoObjectsOnOnRemoveObject(IContextObject& object) {
    auto* element = dynamic_cast<ISimulationViewUpdate*>(&object);
    if (!element) return;
    const auto group = _simulationUpdates.find(element->GetSimulationUpdatePriority());
    if (group == _simulationUpdates.end()) return;
    group->second.Remove(element);
    if (!_isPumping && group->second.Count() == 0) _simulationUpdates.erase(group);
}

}  // namespace Ostrels
