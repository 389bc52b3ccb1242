/*
 * Prepares calls to the gateway, with the method's name in a header and the access token in the
 * body. PostAsync first asks FindRefusal; a reason that is not empty becomes an error handle and
 * nothing is sent. The address is read in OnDependenciesReady, and while it is empty the module
 * counts as not initialized.
 */
#include "framework/services/backend/VessoryModule.h"

#include "framework/services/Logger.h"
#include "framework/services/RemoteConfig.h"

namespace Ostrels {

namespace {
constexpr const char* NotInitialized = "VessoryModule not initialized";
}

void VessoryModule::SetAccessToken(const std::string& accessToken) {
    _accessToken = accessToken;
    OnAccessTokenChanged.Raise(accessToken);
}

VessoryModule::Json VessoryModule::GetHeaders(const std::string& method) const {
    Json headers;
    headers.Add("Content-Type", "application/json; charset=utf-8");
    headers.Add("X-Service-Method", method);
    return headers;
}

// Changes the caller's own body and returns the same node, so the token remains in it after the
// call.
VessoryModule::Json& VessoryModule::AddLauncherJwtToBody(Json& body) const {
    body.Set("launcherJwt", _accessToken);
    return body;
}

bool VessoryModule::CheckCanSendRequest() const {
    if (!IsInitialized()) Logger::LogError(NotInitialized);
    return IsInitialized();
}

std::string VessoryModule::FindRefusal(const std::string& method) const {
    // The address is checked first: with neither an address nor a method, the reason is the
    // missing address.
    if (!CheckCanSendRequest()) return NotInitialized;
    if (!method.empty()) return {};
    const char* const message = "Method cannot be null or empty";
    Logger::LogError(message);
    return message;
}

std::vector<ModuleType> VessoryModule::GetDependencies() {
    return {typeid(RemoteConfig)};
}

void VessoryModule::OnDependenciesReady() {
    _apiEndpoint = GetApiEndpoint();
    if (_apiEndpoint.empty()) Logger::LogError("Api Vessory can't be an empty value");
}

std::string VessoryModule::GetApiEndpoint() {
    const Json* settings = Core::RemoteConfig()->Value()->Data.Find("Vessory");
    if (!settings) {
        Logger::LogError("Vessory configuration is missing");
        return {};
    }
    if (!settings->Find("Url")) {
        Logger::LogError("Vessory url not found in remote config");
        return {};
    }
    // Reached only when both the section and its "Url" exist; otherwise the two heartbeat fields
    // keep their earlier values, at first 0 and false.
    _heartbeatIntervalInMinutes = RemoteConfig::ReadInt(*settings, "HeartbeatIntervalInMinutes", 1);
    _sendHeartbeat = settings->GetBool("SendHeartbeat");
    return settings->GetText("Url");
}

}  // namespace Ostrels
