#include "client/api/services/AuthService.h"

#include "client/Links.h"
#include "client/api/AnswerRecord.h"
#include "client/api/BackendService.h"
#include "client/state/session/LoginTokens.h"
#include "engine/world/World.h"
#include "framework/core/modules/Core.h"
#include "framework/services/App.h"
#include "framework/services/RemoteConfig.h"
#include "framework/services/http/HttpRequests.h"

namespace Ostrels {
namespace {

constexpr int Tries = 3;
constexpr int32_t UsualInterval = 5;

/// Null, with an error in the log, when the remote configuration has none.
const JsonNode* FindSettings() {
    const JsonNode* settings = Core::RemoteConfig()->Value()->Data.Find("DrovakAuth");
    if (!settings) Logger::LogError("DrovakAuth field not found in remote config");
    return settings;
}

std::string GetUrl() {
    const JsonNode* settings = FindSettings();
    if (!settings) return "";
    if (!settings->Find("Url")) {
        Logger::LogError("DrovakAuth url not found in remote config");
        return "";
    }
    Core::App()->SessionInfo().SetCustomField("DrovakAuthName", settings->GetText("EnvName"));
    return settings->GetText("Url");
}

std::string GetLoginUrl() {
    const JsonNode* settings = FindSettings();
    if (settings && !settings->Find("LoginUrl")) {
        Logger::LogError("DrovakAuth login url not found in remote config");
    }
    return settings ? settings->GetText("LoginUrl") : "";
}

JsonNode GetHeaders() {
    JsonNode headers = MakeObject({{"Content-Type", "application/json"}});
    const std::string accessToken = LoginTokens::Read().AccessToken;
    if (!accessToken.empty()) headers.Add("Authorization", "Bearer " + accessToken);
    return headers;
}

template <class T>
RequestHandlePtr<T> Post(const std::string& route, const JsonNode& body, const JsonNode& headers, bool logEvent) {
    auto request = Core::HttpRequests()->PostAsync<T>(GetUrl() + route, body, headers, logEvent, Tries);
    request->ProcessResponse = [](const ResponseHandle& response) {
        T record;
        record.Deserialize(response.JsonMessage());
        return record;
    };
    return request;
}

}  // namespace

void AuthService::ValidateLoginTokenResponse::Deserialize(const JsonNode& json) {
    const JsonNode& data = JSONObjectExt::GetNode(json, "data");
    const JsonNode& auth = JSONObjectExt::GetNode(data, "auth");
    const std::string status = data.GetText("status");
    AccessToken = auth.GetText("access_token");
    RefreshToken = auth.GetText("refresh_token");
    ExpiresInSeconds = data.GetInt("ttl");
    Status = status == "pending" ? StatusEnum::Pending : status == "complete" ? StatusEnum::Complete : StatusEnum::None;
}

void AuthService::ValidateTokenResponse::Deserialize(const JsonNode& json) {
    const JsonNode& data = JSONObjectExt::GetNode(json, "data");
    AccessToken = data.GetText("access_token");
    RefreshToken = data.GetText("refresh_token");
    ExpiresInSeconds = data.GetFloat("expires_in_seconds");
}

RequestHandlePtr<std::string> AuthService::RequestLoginToken() {
    auto request = Core::HttpRequests()->PostAsync<std::string>(
        GetUrl() + "/login/init", JsonNode(JsonNode::Kind::Object), GetHeaders(), true, Tries);
    request->ProcessResponse = [](const ResponseHandle& response) {
        return response.HasError() ? std::string() : response.JsonMessage().GetText("message");
    };
    return request;
}

bool AuthService::Login(const std::string& token) {
    if (token.empty()) return false;
    const std::string url = GetLoginUrl() + "&session=" + BackendService::Escape(token);
    return LinkHelper::OpenInWebView ? LinkHelper::OpenInWebView(url) : Core::World()->Application.OpenUrl(url);
}

RequestHandlePtr<AuthService::ValidateLoginTokenResponse> AuthService::RetrieveLoginToken(const std::string& token) {
    return Post<ValidateLoginTokenResponse>("/login/retrieve", MakeObject({{"token", token}}), {}, true);
}

int32_t AuthService::GetLoginTokenValidationInterval() {
    constexpr const char* key = "LoginTokenValidationIntervalSeconds";
    const JsonNode* settings = FindSettings();
    if (!settings) return 0;
    if (!settings->Find(key)) Logger::LogError("DrovakAuth LoginTokenValidationInterval not found in remote config");
    return settings->GetInt(key, UsualInterval);
}

RequestHandlePtr<AuthService::ValidateTokenResponse> AuthService::ValidateToken(const std::string& accessToken,
                                                                                const std::string& refreshToken) {
    return Post<ValidateTokenResponse>("/login/refresh-token",
                                       MakeObject({{"access_token", accessToken}, {"refresh_token", refreshToken}}), {},
                                       false);
}

}  // namespace Ostrels
