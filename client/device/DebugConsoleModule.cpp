/*
 * Supplies the debug console with facts about this run and with actions to try. Once the remote
 * configuration is there, its DebugConsole entry either fills the console or locks it. The facts
 * are gathered again at each opening, while the options are built once and kept by name, so that
 * this module takes back only what it added. Two options edit the item key and quantity, which a
 * third sends to the backend.
 */
#include "client/device/DebugConsoleModule.h"

#include "client/GameCore.h"
#include "client/api/AnswerRecord.h"
#include "client/state/session/RunInfo.h"
#include "client/state/user/User.h"
#include "engine/world/Log.h"
#include "engine/world/World.h"
#include "framework/core/modules/PauseManager.h"
#include "framework/services/App.h"
#include "framework/services/RemoteConfig.h"
#include "framework/services/backend/TessikModule.h"

namespace Ostrels {

namespace {

// RemoveInfos clears just these categories. A fact added under another one would appear once more
// with each opening.
constexpr const char* Categories[] = {"Client Info", "Build Info",  "Backend Info",
                                      "Content",     "Device Info", "Session Info"};
constexpr int Created = 201;

}  // namespace

std::vector<ModuleType> DebugConsoleModule::GetDependencies() {
    return {typeid(RemoteConfig)};
}

void DebugConsoleModule::OnDependenciesReady() {
    const auto* const settings = Core::RemoteConfig()->Value()->Data.Find("DebugConsole");
    if (!settings) return;
    if (settings->GetBool("Enabled")) {
        UpdateSettings();
        UpdateOptions();
        // Much of it is only known later.
        _console.OnOpening = [this] { UpdateSettings(); };
    } else {
        _console.DestroyPanel();
        // With the trigger off, the console's Update returns before it looks at the input.
        _console.SetTriggerEnabled(false);
    }
}

void DebugConsoleModule::Dispose() {
    RemoveInfos();
    // The panel's rows hold callbacks with a pointer to this module, so it goes now.
    _console.DestroyPanel();
}

void DebugConsoleModule::RemoveInfos() {
    for (const char* const category : Categories) _console.RemoveInfo(category);
}

void DebugConsoleModule::UpdateSettings() {
    // This runs at every opening, so the old facts must go first or each would be listed twice.
    RemoveInfos();
    SessionInformation& session = Core::App()->SessionInfo();
    const auto tell = [this](const char* category, const char* title, const std::string& value) {
        _console.AddInfo(category, title, value);
    };
    // These come first in the text, as the console keeps the order of adding.
    for (const RunInfo& info : RunInfo::Read()) _console.AddInfo(info.Category, info.Title, info.Value);
    tell("Client Info", "Environment", session.Environment);
    tell("Content", "Bundles URL", Core::RemoteConfig()->Value()->BundlesUrl);
    tell("Session Info", "Session Id", session.SessionId);
    tell("Session Info", "Ip", session.Ip());
    tell("Session Info", "Local Ip", session.LocalIp());
    tell("Session Info", "Language", session.Language);
    tell("Session Info", "Platform", session.Platform);
}

void DebugConsoleModule::UpdateOptions() {
    using Action = std::function<void()>;
    // AddOption refuses a name that is already there, so without this a second call would keep the
    // old callbacks. Options that others added through this module go as well.
    RemoveAllOptions();
    AddOption({"General", "Restart App", Action(Core::Reset)});
    AddOption({"General", "Delete Preferences", Action([] {
                   Core::World()->Preferences.DeleteAll();
                   Core::World()->Preferences.Save();
               })});
    // These two act on the world as the system would; the two under Core go through the
    // PauseManager instead.
    AddOption({"General", "Simulate Pause", Action([] { SimulatePause(true); })});
    AddOption({"General", "Simulate Resume", Action([] { SimulatePause(false); })});
    AddOption({"Core", "Pause", Action([] { Core::PauseManager()->Pause(); })});
    AddOption({"Core", "Resume", Action([] { Core::PauseManager()->Resume(); })});
    // The getter fills the field when the panel opens and the setter stores the text when editing
    // ends, so GenerateItem uses the last finished input.
    AddOption({"Endpoints", "Item Key",
               DebugConsole::Value<std::string>{[this] { return _generateItemKey; },
                                                [this](const std::string& key) { _generateItemKey = key; }}});
    AddOption({"Endpoints", "Item Qty",
               DebugConsole::Value<int32_t>{[this] { return _generateItemQty; },
                                            [this](int32_t quantity) { _generateItemQty = quantity; }}});
    AddOption({"Endpoints", "Generate Item", Action([this] { GenerateItem(); })});
}

void DebugConsoleModule::AddOption(DebugConsole::Option option) {
    // The name is entered before the option is moved away. It must be unique across categories,
    // since the set knows nothing else.
    if (_options.insert(option.Name).second) _console.AddOption(std::move(option));
}
void DebugConsoleModule::RemoveOption(const std::string& name) {
    // A name that was not added through this module is left in the console.
    if (_options.erase(name) > 0) _console.RemoveOption(name);
}
void DebugConsoleModule::RemoveAllOptions() {
    // The set is empty before the first removal, and the loop runs over the names it held.
    for (const std::string& name : std::exchange(_options, {})) _console.RemoveOption(name);
}

void DebugConsoleModule::SimulatePause(bool paused) {
    Core::World()->SetPaused(paused);
}

void DebugConsoleModule::GenerateItem() const {
    // The quantity is sent as typed; only the key is checked.
    if (_generateItemKey.empty()) {
        Engine::Log::Warning("Item Key cannot be empty");
        return;
    }
    const auto request = Core::GetModule<TessikModule>()->PostAsync<bool>(
        "/dev/generate-item", MakeObject({{"key", _generateItemKey}, {"qty", _generateItemQty}}), true, 0);
    // The request's bool is true for status 201 alone; a 200 gives false.
    request->ProcessResponse = [](const ResponseHandle& response) { return response.StatusCode() == Created; };
    request->OnComplete.Add([](auto& answer) {
        // The answer comes later, when there may be no user any more. If there is one, it is
        // initialized again after an answer without error.
        User* const user = GameCore::User();
        if (user && !answer.HasError()) user->InitializeAsync();
    });
}

}  // namespace Ostrels
