#include "client/match/adapters/DebugConsoleModule.h"

#include "client/GameCore.h"
#include "client/api/AnswerRecord.h"
#include "client/state/gamedata/GameDataModule.h"
#include "client/state/user/User.h"
#include "engine/world/Log.h"
#include "engine/world/World.h"
#include "framework/core/build/BuildPipelineSettings.h"
#include "framework/core/modules/PauseManager.h"
#include "framework/services/App.h"
#include "framework/services/RemoteConfig.h"
#include "framework/services/backend/TessikModule.h"

namespace Ostrels {

namespace {

constexpr const char* Categories[] = {"Client Info", "Build Info",  "Backend Info",
                                      "Content",     "Device Info", "Session Info"};
constexpr int Created = 201;

std::string Joined(const std::vector<std::string>& tags) {
    std::string text;
    for (const std::string& tag : tags) text += (text.empty() ? "" : ", ") + tag;
    return text;
}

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
        _console.SetTriggerEnabled(false);
    }
}

void DebugConsoleModule::Dispose() {
    RemoveInfos();
    _console.DestroyPanel();
}

void DebugConsoleModule::RemoveInfos() {
    for (const char* const category : Categories) _console.RemoveInfo(category);
}

void DebugConsoleModule::UpdateSettings() {
    RemoveInfos();
    SessionInformation& session = Core::App()->SessionInfo();
    const auto build = Core::BuildSettings();
    const RemoteConfig::RemoteConfigValue& remote = *Core::RemoteConfig()->Value();
    const GameDataModule* const data = GameCore::GameData();
    const auto tell = [this](const char* category, const char* title, const std::string& value) {
        _console.AddInfo(category, title, value);
    };
    tell("Client Info", "Client Version", session.Version);
    tell("Client Info", "Environment", session.Environment);
    tell("Client Info", "Gameplay Version", session.GetCustomField("GameplayVersion"));
    tell("Client Info", "Installer Name", session.InstallerName);
    tell("Client Info", "Install Mode", session.InstallMode);
    tell("Build Info", "Build Number", session.BuildNumber);
    tell("Build Info", "Bundle Id", session.BundleId);
    tell("Build Info", "Platform", session.Platform);
    tell("Build Info", "App Name", session.AppName);
    tell("Build Info", "Tags", build ? Joined(build->TagsList()) : "");
    tell("Build Info", "Profile", build ? build->Profile() : "");
    tell("Build Info", "Branch", build ? build->Branch() : "");
    tell("Build Info", "Commit", build ? build->Sha() : "");
    tell("Backend Info", "GameData Version", data ? data->Version() : "");
    tell("Backend Info", "Session Id", session.SessionId);
    tell("Backend Info", "Tessik", session.GetCustomField("TessikName"));
    tell("Backend Info", "Drovak", session.GetCustomField("DrovakAuthName"));
    tell("Content", "Bundles URL", remote.BundlesUrl);
    tell("Content", "Bundles Id", remote.BundlesId);
    tell("Content", "Branch", remote.Branch);
    tell("Content", "Version", remote.Version);
    tell("Device Info", "Device ID", session.DeviceId);
    tell("Device Info", "Device Model", session.DeviceModel);
    tell("Device Info", "Graphics Device Version", session.GraphicsDeviceVersion);
    tell("Device Info", "Operating System", session.OperatingSystem);
    tell("Session Info", "Session Id", session.SessionId);
    tell("Session Info", "Ip", session.Ip());
    tell("Session Info", "Local Ip", session.LocalIp());
    tell("Session Info", "Language", session.Language);
    tell("Session Info", "Platform", session.Platform);
}

void DebugConsoleModule::UpdateOptions() {
    using Action = std::function<void()>;
    RemoveAllOptions();
    AddOption({"General", "Restart App", Action(Core::Reset)});
    AddOption({"General", "Delete Preferences", Action([] {
                   Core::World()->Preferences.DeleteAll();
                   Core::World()->Preferences.Save();
               })});
    AddOption({"General", "Simulate Pause", Action([] { SimulatePause(true); })});
    AddOption({"General", "Simulate Resume", Action([] { SimulatePause(false); })});
    AddOption({"Core", "Pause", Action([] { Core::PauseManager()->Pause(); })});
    AddOption({"Core", "Resume", Action([] { Core::PauseManager()->Resume(); })});
    AddOption({"Endpoints", "Item Key",
               DebugConsole::Value<std::string>{[this] { return _generateItemKey; },
                                                [this](const std::string& key) { _generateItemKey = key; }}});
    AddOption({"Endpoints", "Item Qty",
               DebugConsole::Value<int32_t>{[this] { return _generateItemQty; },
                                            [this](int32_t quantity) { _generateItemQty = quantity; }}});
    AddOption({"Endpoints", "Generate Item", Action([this] { GenerateItem(); })});
}

void DebugConsoleModule::AddOption(DebugConsole::Option option) {
    if (_options.insert(option.Name).second) _console.AddOption(std::move(option));
}
void DebugConsoleModule::RemoveOption(const std::string& name) {
    if (_options.erase(name) > 0) _console.RemoveOption(name);
}
void DebugConsoleModule::RemoveAllOptions() {
    for (const std::string& name : std::exchange(_options, {})) _console.RemoveOption(name);
}

void DebugConsoleModule::SimulatePause(bool paused) {
    Core::World()->SetPaused(paused);
}

void DebugConsoleModule::GenerateItem() const {
    if (_generateItemKey.empty()) {
        Engine::Log::Warning("Item Key cannot be empty");
        return;
    }
    const auto request = Core::GetModule<TessikModule>()->PostAsync<bool>(
        "/dev/generate-item", MakeObject({{"key", _generateItemKey}, {"qty", _generateItemQty}}), true, 0);
    request->ProcessResponse = [](const ResponseHandle& response) { return response.StatusCode() == Created; };
    request->OnComplete.Add([](auto&) {
        if (User* const user = GameCore::User()) user->InitializeAsync();
    });
}

}  // namespace Ostrels
