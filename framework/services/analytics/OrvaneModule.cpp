/*
 * Takes the analytics service's address from the remote configuration, asks for a session with the
 * device's id and keeps the decoded answer. From then on GetHeaders puts the session's token into
 * calls made through PostAsync. The first session request goes the same way, but without these
 * headers.
 */
#include "framework/services/analytics/OrvaneModule.h"

#include "framework/core/values/JwtDecoder.h"
#include "framework/services/App.h"
#include "framework/services/Logger.h"
#include "framework/services/RemoteConfig.h"

namespace Ostrels {

void Session::Deserialize(const Common::JsonNode& json) {
    Id = json.GetText("session_id");
    IAT = json.GetInt("iat");
    EXP = json.GetInt("exp");
}

void SessionResponse::Deserialize(const Common::JsonNode& json) {
    JwtToken = json.GetText("jwt_token");
    Message = json.GetText("message");
    Session = JwtDecoder::DecodePayload<Ostrels::Session>(JwtToken);
    // Set after the decoding, because the assignment above replaces the whole session, its token
    // included.
    Session.SetToken(JwtToken);
}

std::vector<ModuleType> OrvaneModule::GetDependencies() {
    return {typeid(RemoteConfig), typeid(App)};
}

void OrvaneModule::OnDependenciesReady() {
    const Json* settings = Core::RemoteConfig()->Value()->Data.Find("Orvane");
    _url = settings ? settings->GetText("Url") : "";
    Initialize();
}

void OrvaneModule::Initialize() {
    if (_url.empty()) {
        Logger::LogError("Cannot initialize! Orvane URL is empty");
        return;
    }
    GetSession();
}

void OrvaneModule::GetSession() {
    Json body;
    body.Add("device_id", Core::App()->SessionInfo().DeviceId);
    PostAsync<Ostrels::Session>("/session", body, 0)->ProcessResponse = [this](const ResponseHandle& response) {
        const Json& json = response.JsonMessage();
        // An answer without content leaves _initialized and _session as they were.
        if (json.IsNull() || json.Count() == 0) return Ostrels::Session();
        SessionResponse answer;
        // Stored only when Guarded returns true. _initialized is set after a false too, so
        // HasSession, not Initialized, tells whether calls are signed.
        if (Guarded([&] { answer.Deserialize(json); })) _session = answer.Session;
        _initialized = true;
        return answer.Session;
    };
}

OrvaneModule::Json OrvaneModule::GetHeaders() const {
    Json headers;
    if (!HasSession()) return headers;
    headers.Add("Authorization", "Bearer " + _session->JwtToken);
    headers.Add("Content-Type", "application/json; charset=utf-8");
    return headers;
}

}  // namespace Ostrels
