#pragma once
#include <memory>
#include <string>

#include "engine/world/Tasks.h"
#include "framework/core/modules/Core.h"
#include "framework/services/http/HttpRequests.h"

namespace Ostrels {

/// The client of a hosted database.
class HostedClient {
public:
    HostedClient(std::string url, std::string publicKey) : Url(std::move(url)), PublicKey(std::move(publicKey)) {}
    const std::string Url;
    const std::string PublicKey;
    /// Of the signed-in user.
    std::string AccessToken;
};

/// Reads from the game's project on a hosted database, with the settings that APIRequests::GetSupabaseEndPoint gives.
class Supabase {
public:
    using Json = Common::JsonNode;

    std::shared_ptr<HostedClient> Client;

    /// Fails without an address or a key.
    Engine::Task<> Initialize(std::string url, std::string publicKey);
    void SetAccessToken(const std::string& accessToken);

    template <class T = ResponseHandle>
    RequestHandlePtr<T> GetAsync(const std::string& uri, bool logEvent, int retries) const {
        return Core::HttpRequests()->template GetAsync<T>(_url + "/rest/v1" + uri, GetHeaders(), logEvent, retries);
    }

private:
    Json GetHeaders() const;

    std::string _url;
    std::string _publicKey;
    std::string _accessToken;
};

}  // namespace Ostrels
