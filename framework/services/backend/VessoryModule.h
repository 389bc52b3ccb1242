#pragma once
#include <string>

#include "engine/world/Event.h"
#include "framework/core/modules/Core.h"
#include "framework/core/modules/IModule.h"
#include "framework/services/http/HttpRequests.h"

namespace Ostrels {

/// The client of the gateway: one address, where a header names the method that is called.
class VessoryModule : public IModule {
public:
    using Json = Common::JsonNode;

    static VessoryModule* Instance() { return Core::GetModule<VessoryModule>(); }

    const std::string& ApiEndpoint() const { return _apiEndpoint; }
    bool IsInitialized() const { return !_apiEndpoint.empty(); }
    int HeartbeatIntervalInMinutes() const { return _heartbeatIntervalInMinutes; }
    bool SendHeartbeat() const { return _sendHeartbeat; }

    Engine::Event<const std::string&> OnAccessTokenChanged;
    void SetAccessToken(const std::string& accessToken);

    Json GetHeaders(const std::string& method) const;
    Json& AddLauncherJwtToBody(Json& body) const;
    /// The body gets the launcher's token.
    template <class T>
    RequestHandlePtr<T> PostAsync(const std::string& method, Json& body, bool logEvent, int retries) {
        if (const std::string reason = FindRefusal(method); !reason.empty()) {
            return Core::HttpRequests()->GetErrorRequestHandle(T{}, reason);
        }
        return Core::HttpRequests()->PostAsync<T>(_apiEndpoint, AddLauncherJwtToBody(body), GetHeaders(method),
                                                  logEvent, retries);
    }
    bool CheckCanSendRequest() const;

    void OnCreate() override {}
    void Dispose() override {}
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override;

private:
    std::string GetApiEndpoint();
    /// Why a call cannot be sent, also logged; empty when it can.
    std::string FindRefusal(const std::string& method) const;

    std::string _apiEndpoint;
    std::string _accessToken;
    int _heartbeatIntervalInMinutes = 0;
    bool _sendHeartbeat = false;
};

}  // namespace Ostrels
