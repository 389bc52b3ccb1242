#pragma once
#include <chrono>
#include <string>

#include "engine/world/Event.h"
#include "framework/core/modules/Core.h"
#include "framework/core/modules/IModule.h"
#include "framework/services/backend/TessikHttpRequestsModule.h"

namespace Ostrels {

/// The client of the game's backend. A route begins with "/"; with retries 0 a call makes the configured number of
/// tries.
class TessikModule : public IModule {
public:
    using Json = Common::JsonNode;

    static TessikModule* Instance() { return Core::GetModule<TessikModule>(); }

    const std::string& ApiEndpoint() const { return _apiEndpoint; }
    const std::string& AccessToken() const { return _accessToken; }
    bool IsInitialized() const { return !_apiEndpoint.empty(); }

    /// Raised for every token that is set, also for the same one again.
    Engine::Event<const std::string&> OnAccessTokenChanged;
    void SetAccessToken(const std::string& accessToken);
    /// Another token of the same player; the earlier one still holds for what is connected with it.
    Engine::Event<const std::string&> OnAccessTokenRenewed;
    void RenewAccessToken(const std::string& accessToken);

    /// The answer to a call that changes what a player has, before the call's own events, and when the call was sent.
    /// Whoever sends such a call raises it.
    Engine::Event<const ResponseHandle&, std::chrono::steady_clock::time_point> OnDeedAnswered;

    /// The backend's time in milliseconds since 1970. Its days are those that count.
    int64_t Now() const { return Http().ServerTime(); }

    Json GetHeaders() const;

    template <class T>
    TessikRequestHandlePtr<T> GetAsync(const std::string& uri, bool logEvent, int retries) {
        if (!CheckCanSendRequest()) return Refused<T>();
        return Http().template GetAsync<T>(_apiEndpoint + uri, GetHeaders(), logEvent, retries);
    }
    template <class T>
    TessikRequestHandlePtr<T> PostAsync(const std::string& uri, const Json& body, bool logEvent, int retries) {
        if (!CheckCanSendRequest()) return Refused<T>();
        return Http().template PostAsync<T>(_apiEndpoint + uri, body, GetHeaders(), logEvent, retries);
    }
    template <class T>
    TessikRequestHandlePtr<T> PutAsync(const std::string& uri, const Json& body, bool logEvent, int retries) {
        if (!CheckCanSendRequest()) return Refused<T>();
        return Http().template PutAsync<T>(_apiEndpoint + uri, body, GetHeaders(), logEvent, retries);
    }
    template <class T>
    TessikRequestHandlePtr<T> DeleteAsync(const std::string& uri, const Json& body, bool logEvent, int retries) {
        if (!CheckCanSendRequest()) return Refused<T>();
        return Http().template DeleteAsync<T>(_apiEndpoint + uri, body, GetHeaders(), logEvent, retries);
    }
    /// What calls tell from now on in place of the remote configuration's version.
    void SetGameDataVersion(std::string version) { _gameDataVersion = std::move(version); }
    /// False, with an error in the log, until the remote configuration has given the address.
    bool CheckCanSendRequest() const;

    void OnCreate() override {}
    void Dispose() override {}
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override;

private:
    static constexpr const char* NotInitialized = "TessikModule not initialized";

    static TessikHttpRequestsModule& Http() { return *Core::GetModule<TessikHttpRequestsModule>(); }
    template <class T>
    TessikRequestHandlePtr<T> Refused() {
        return Http().GetErrorRequestHandle(T{}, NotInitialized);
    }

    std::string _apiEndpoint;
    std::string _accessToken;
    std::string _gameDataVersion;
};

/// Base of the services of the game's backend.
class BaseTessikService {
protected:
    static TessikModule* Tessik() { return TessikModule::Instance(); }
};

}  // namespace Ostrels
