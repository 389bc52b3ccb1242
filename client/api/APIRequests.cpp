#include "client/api/APIRequests.h"

#include "framework/core/modules/Core.h"
#include "framework/core/values/JSONObjectExt.h"
#include "framework/services/App.h"
#include "framework/services/RemoteConfig.h"
#include "framework/services/http/HttpRequests.h"

namespace Ostrels {
namespace {

APIRequests::SupabaseEndPoint ReadEndPoint(const char* key) {
    const JsonNode& settings = JSONObjectExt::GetNode(Core::RemoteConfig()->Value()->Data, key);
    return {settings.GetText("Url"), settings.GetText("PublicKey"), settings.GetText("RedirectUrl")};
}

/// The game cannot start; the player is told.
void Fail(const char* reason) {
    Logger::LogError(reason);
    Core::App()->ShowErrorOnInitializationPopup({});
}

}  // namespace

std::string APIRequests::GetErrorText(const JsonNode& body) {
    const JsonNode* cause = body.Find("cause");
    return cause ? cause->Text() : body.GetText("message");
}

APIRequests::SupabaseEndPoint APIRequests::GetSupabaseEndPoint() const {
    return ReadEndPoint("Supabase");
}
APIRequests::SupabaseEndPoint APIRequests::GetSupabaseAuthEndPoint() const {
    return ReadEndPoint("SupabaseAuth");
}

void APIRequests::OnCreate() {
    _isLoading = true;
    Core::HttpRequests()->ProcessErrorMessage = &GetErrorText;
}

std::vector<ModuleType> APIRequests::GetDependencies() {
    return {typeid(HttpRequests), typeid(RemoteConfig)};
}

void APIRequests::OnDependenciesReady() {
    if (!Core::RemoteConfig()->Value()->Data.Find("Supabase")) return Fail("Supabase not found on remote config");
    const SupabaseEndPoint data = GetSupabaseEndPoint();
    const SupabaseEndPoint auth = GetSupabaseAuthEndPoint();
    const std::pair<const std::string&, const char*> needed[] = {
        {data.Url, "supabase url can't be an empty value"},
        {data.PublicKey, "supabase public key can't be an empty value"},
        {auth.Url, "supabase auth url can't be an empty value"},
        {auth.PublicKey, "supabase auth public key can't be an empty value"},
    };
    for (const auto& [value, complaint] : needed) {
        if (value.empty()) return Fail(complaint);
    }
    _isLoading = false;
}

}  // namespace Ostrels
