/*
 * Reads the backend's address and game data version from the remote configuration and builds the
 * headers of the calls. While the address is empty, calls are refused with an error handle.
 * GetHeaders runs anew for each call, so a new token or version counts from the next call on.
 */
#include "framework/services/backend/TessikModule.h"

#include "framework/services/App.h"
#include "framework/services/Logger.h"
#include "framework/services/RemoteConfig.h"

namespace Ostrels {

void TessikModule::SetAccessToken(const std::string& accessToken) {
    // Stored before the event is raised, so that a listener that sends a call already uses the new
    // token.
    _accessToken = accessToken;
    OnAccessTokenChanged.Raise(accessToken);
}

// Only the event differs from SetAccessToken: calls use the new token at once here too.
void TessikModule::RenewAccessToken(const std::string& accessToken) {
    _accessToken = accessToken;
    OnAccessTokenRenewed.Raise(accessToken);
}

TessikModule::Json TessikModule::GetHeaders() const {
    Json headers;
    headers.Add("Authorization", "Bearer " + _accessToken);
    headers.Add("Content-Type", "application/json; charset=utf-8");
    headers.Add("x-gamedata", _gameDataVersion);
    headers.Add("x-game-version", Core::App()->SessionInfo().GetCustomField("GameplayVersion"));
    return headers;
}

bool TessikModule::CheckCanSendRequest() const {
    if (!IsInitialized()) Logger::LogError(NotInitialized);
    return IsInitialized();
}

std::vector<ModuleType> TessikModule::GetDependencies() {
    return {typeid(RemoteConfig)};
}

void TessikModule::OnDependenciesReady() {
    const Json& config = Core::RemoteConfig()->Value()->Data;
    const Json* settings = config.Find("Tessik");
    if (!settings) {
        Logger::LogError("Tessik not found!");
        return;
    }
    const Json* gameData = config.Find("GameData");
    _gameDataVersion = gameData ? gameData->GetText("Version") : "";
    Core::App()->SessionInfo().SetCustomField("TessikName", settings->GetText("EnvName"));
    _apiEndpoint = settings->GetText("Url");
    if (_apiEndpoint.empty()) Logger::LogError("Api Tessik can't be an empty value");
}

}  // namespace Ostrels
