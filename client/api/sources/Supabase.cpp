/*
 * Keeps the address, public key and access token of a hosted database and builds from them the
 * shared client and the headers of the reads; the token may be set before or after initialization.
 */
#include "client/api/sources/Supabase.h"

#include "client/api/AnswerRecord.h"

namespace Ostrels {

Engine::Task<> Supabase::Initialize(std::string url, std::string publicKey) {
    _url = std::move(url);
    _publicKey = std::move(publicKey);
    if (_url.empty() || _publicKey.empty()) throw std::runtime_error("The hosted database has no address or key");
    Client = std::make_shared<HostedClient>(_url, _publicKey);
    // A token that was set before the client existed reaches it here.
    Client->AccessToken = _accessToken;
    co_return;
}

void Supabase::SetAccessToken(const std::string& accessToken) {
    _accessToken = accessToken;
    if (Client) Client->AccessToken = accessToken;
}

Supabase::Json Supabase::GetHeaders() const {
    return MakeObject({{"Authorization", "Bearer " + _accessToken},
                       {"apikey", _publicKey},
                       {"Content-Type", "application/json; charset=utf-8"}});
}

}  // namespace Ostrels
