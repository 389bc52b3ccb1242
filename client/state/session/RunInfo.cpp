#include "client/state/session/RunInfo.h"

#include "client/GameCore.h"
#include "client/state/gamedata/GameDataModule.h"
#include "framework/core/build/BuildPipelineSettings.h"
#include "framework/services/App.h"
#include "framework/services/RemoteConfig.h"

namespace Ostrels {
namespace {

std::string Joined(const std::vector<std::string>& tags) {
    std::string text;
    for (const std::string& tag : tags) text += (text.empty() ? "" : ", ") + tag;
    return text;
}

}  // namespace

std::vector<RunInfo> RunInfo::Read() {
    const SessionInformation& session = Core::App()->SessionInfo();
    const auto build = Core::BuildSettings();
    const auto* const remote = Core::RemoteConfig() ? Core::RemoteConfig()->Value() : nullptr;
    const GameDataModule* const data = GameCore::GameData();
    return {
        {"Client Info", "Client Version", session.Version},
        {"Client Info", "Gameplay Version", session.GetCustomField("GameplayVersion")},
        {"Client Info", "Installer Name", session.InstallerName},
        {"Client Info", "Install Mode", session.InstallMode},
        {"Build Info", "Build Number", session.BuildNumber},
        {"Build Info", "Bundle Id", session.BundleId},
        {"Build Info", "Platform", session.Platform},
        {"Build Info", "App Name", session.AppName},
        {"Build Info", "Tags", build ? Joined(build->TagsList()) : ""},
        {"Build Info", "Profile", build ? build->Profile() : ""},
        {"Build Info", "Branch", build ? build->Branch() : ""},
        {"Build Info", "Commit", build ? build->Sha() : ""},
        {"Backend Info", "GameData Version", data ? data->Version() : ""},
        {"Backend Info", "Session Id", session.SessionId},
        {"Backend Info", "Tessik", session.GetCustomField("TessikName")},
        {"Backend Info", "Drovak", session.GetCustomField("DrovakAuthName")},
        {"Content", "Bundles Id", remote ? remote->BundlesId : ""},
        {"Content", "Branch", remote ? remote->Branch : ""},
        {"Content", "Version", remote ? remote->Version : ""},
        {"Device Info", "Device ID", session.DeviceId},
        {"Device Info", "Device Model", session.DeviceModel},
        {"Device Info", "Graphics Device Version", session.GraphicsDeviceVersion},
        {"Device Info", "Operating System", session.OperatingSystem},
    };
}

}  // namespace Ostrels
