#pragma once
#include <optional>
#include <string>

#include "common/json/JsonNode.h"
#include "framework/core/modules/Core.h"
#include "framework/core/modules/IModule.h"
#include "framework/services/http/HttpRequests.h"

namespace Ostrels {

/// What the analytics service's session token says. Its signature is not checked.
struct Session {
    std::string Id;
    int64_t IAT = 0;
    int64_t EXP = 0;
    std::string JwtToken;

    void Deserialize(const Common::JsonNode& json);
    void SetToken(std::string token) { JwtToken = std::move(token); }
};

struct SessionResponse {
    std::string JwtToken;
    std::string Message;
    Ostrels::Session Session;

    /// Throws when the token is malformed.
    void Deserialize(const Common::JsonNode& json);
};

/// Opens one session with the analytics service in each run and signs the calls to it.
class OrvaneModule : public IModule {
public:
    using Json = Common::JsonNode;

    static OrvaneModule* Instance() { return Core::GetModule<OrvaneModule>(); }

    /// The service has answered; there may still be no session.
    bool Initialized() const { return _initialized; }
    const std::optional<Ostrels::Session>& Session() const { return _session; }
    bool HasSession() const { return _session && !_session->Id.empty(); }

    void Initialize();
    void GetSession();
    /// Null-kind without a session.
    Json GetHeaders() const;
    template <class T>
    RequestHandlePtr<T> PostAsync(const std::string& endpoint, const Json& body, int retries) {
        return Core::HttpRequests()->PostAsync<T>(_url + endpoint, body, GetHeaders(), false, retries);
    }

    void OnCreate() override {}
    void Dispose() override {}
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override;

private:
    std::string _url;
    bool _initialized = false;
    std::optional<Ostrels::Session> _session;
};

}  // namespace Ostrels
