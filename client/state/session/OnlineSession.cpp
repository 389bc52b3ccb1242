/*
 * Keeps the player logged in: it validates the stored tokens at the start, renews them before they
 * run out or when the backend refuses them, and clears them at logout. _tokens holds the ones in
 * use, LoginTokens the stored copy, and TessikModule is told the access token. Renewals during
 * play go through Renew, which joins simultaneous callers into one request, and EndRenewal answers
 * them together. Only a refusal by the service makes stored tokens worthless; after other failures
 * they are kept for another try.
 */
#include "client/state/session/OnlineSession.h"

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/NodeIds.h"
#include "client/api/APIRequests.h"
#include "client/api/services/AuthService.h"
#include "client/state/gamedata/GameDataModule.h"
#include "client/state/user/User.h"
#include "framework/services/App.h"
#include "framework/services/MaintenanceModule.h"
#include "framework/services/backend/TessikModule.h"
#include "framework/ui/navigation/UINavigation.h"

namespace Ostrels {
namespace {

// The space belongs to it, since the prefix is cut off by its length and put back in front of the
// new token.
constexpr std::string_view Scheme = "Bearer ";
/// So long before its end a token is renewed.
constexpr float RenewalMargin = 600;
// Also the shortest time that Adopt waits before a renewal.
constexpr std::chrono::seconds RenewalPause(30);

/// Whether the answer says that the tokens are good for nothing. Anything else may come from somebody who does not
/// know them, such as a gateway.
bool IsRefusal(const RequestHandle<AuthService::ValidateTokenResponse>& request) {
    return request.StatusCode() == ResponseHandle::Unauthorized;
}

}  // namespace

void OnlineSession::OnCreate() {
    _isLoading = true;
    auto& backend = *Core::GetModule<TessikHttpRequestsModule>();
    backend.RenewAuthorization = [this](const std::string& refused,
                                        const HttpRequests::AuthorizationReceiver& receive) {
        // Without a logged-in player, or with another scheme, there is nothing to renew, and the
        // receiver gets an empty authorization.
        if (!_userLogged || !refused.starts_with(Scheme)) return receive({});
        Renew(refused.substr(Scheme.size()), [this, receive](bool isRenewed) {
            receive(isRenewed ? std::string(Scheme) + _tokens.AccessToken : std::string());
        });
    };
    // Who plays decides on the first screen, see InitialState.
    UINavigation::Instance()->OverrideGetBootFirstNode = [](const UIGraphData&) { return nullptr; };
}

std::vector<ModuleType> OnlineSession::GetDependencies() {
    return {typeid(APIRequests), typeid(UINavigation), typeid(GameDataModule), typeid(TessikModule),
            typeid(MaintenanceModule)};
}

// Tells only that both tokens are stored. Whether the service still accepts them shows when they
// are validated.
bool OnlineSession::HasValidTokens() const {
    return LoginTokens::Read().IsComplete();
}

// Forgets the player and switches the timed renewal off until Adopt sets a new time. Empty tokens
// are how the session is cleared.
void OnlineSession::SetTokens(const std::string& accessToken, const std::string& refreshToken) {
    _tokens = {accessToken, refreshToken, {}};
    _tokens.Store();
    _renewAt = Clock::time_point::max();
    TessikModule::Instance()->SetAccessToken(accessToken);
}

void OnlineSession::SetPlayer(const std::string& id) {
    // Storing writes to the disk, so it happens only when the player changes. Incomplete tokens
    // get no player.
    if (!_tokens.IsComplete() || _tokens.Player == id) return;
    _tokens.Player = id;
    _tokens.Store();
}

// The tokens are stored before the module is added again, because InternalInitialize starts from
// the stored ones.
void OnlineSession::Auth(const std::string& accessToken, const std::string& refreshToken) {
    SetTokens(accessToken, refreshToken);
    Core::Modules()->ReAddModule(*this);
}

void OnlineSession::Logout() {
    SetTokens("", "");
    _userLogged = false;
    UINavigation::Instance()->GoNextNode("default", NodeIds::Login);
}

// Sets only the tokens in memory and the time of renewal; storing them and telling the backend is
// up to the caller. A life of 3600 seconds is renewed after 3000, one of 900 after half of it,
// 450, and one of 10 after the minimum of 30.
void OnlineSession::Adopt(const LoginTokens& tokens, float lifeInSeconds) {
    _tokens = tokens;
    const float wait = std::max(lifeInSeconds - RenewalMargin, lifeInSeconds / 2);
    _renewAt = Clock::now() + std::chrono::seconds(std::max(static_cast<int64_t>(wait), RenewalPause.count()));
}

void OnlineSession::ModuleUpdate(float) {
    if (!_userLogged || Clock::now() < _renewAt) return;
    // Moved on before the attempt, so that a failure is repeated after the pause and not in the
    // next frame. A success sets its own time in Adopt.
    _renewAt = Clock::now() + RenewalPause;
    Renew(_tokens.AccessToken, [](bool) {});
}

// Calls onDone once: immediately if there is nothing to do, otherwise when the shared request has
// ended.
void OnlineSession::Renew(const std::string& refusedAccessToken, std::function<void(bool)> onDone) {
    if (!_tokens.IsComplete()) return onDone(false);
    // The refused token has been replaced since that request was sent, so the caller can simply
    // use the current one.
    if (refusedAccessToken != _tokens.AccessToken) return onDone(true);
    _renewals.push_back(std::move(onDone));
    // Only the first caller sends the request; the later ones wait in the list for its result.
    if (_renewals.size() > 1) return;
    // Another game on the same data folder may have renewed the tokens already, so the stored ones
    // are taken if they belong to the same player.
    _tokens = _tokens.Latest();
    const auto request = AuthService::ValidateToken(_tokens.AccessToken, _tokens.RefreshToken);
    request->OnComplete.Add([this, used = _tokens](const RequestHandle<AuthService::ValidateTokenResponse>& answer) {
        if (_tokens.AccessToken != used.AccessToken)
            return EndRenewal(_tokens.IsComplete());  // signed out or in meanwhile
        const AuthService::ValidateTokenResponse& fresh = answer.Result;
        if (!answer.HasError() && fresh.IsValid()) {
            Adopt({fresh.AccessToken, fresh.RefreshToken, _tokens.Player}, fresh.ExpiresInSeconds);
            _tokens.Store();
            return EndRenewal(true);
        }
        // Anything but a refusal says nothing about the tokens, so they stay and ModuleUpdate
        // tries again later.
        if (!IsRefusal(answer)) return EndRenewal(false);
        // Another game may have been faster by a moment.
        if (const LoginTokens latest = used.Latest(); latest.AccessToken != used.AccessToken) {
            // How long these tokens still live is unknown here. A life of 600 seconds makes the
            // next renewal due after 300.
            Adopt(latest, RenewalMargin);
            return EndRenewal(true);
        }
        Logger::LogError("The player's session has ended");
        // Deletes the stored tokens only if they are still the refused ones, so that a newer login
        // in the shared store survives.
        if (LoginTokens::Read().AccessToken == used.AccessToken) LoginTokens::Delete();
        _tokens = {};
        EndRenewal(false);
    });
}

void OnlineSession::EndRenewal(bool isRenewed) {
    // The backend gets the new token before the waiting callers hear of it, so what they send next
    // can use it.
    if (isRenewed) TessikModule::Instance()->RenewAccessToken(_tokens.AccessToken);
    // The list is emptied before the callbacks run. One that calls Renew again then starts a new
    // request instead of changing the list during the loop.
    for (const auto& onDone : std::exchange(_renewals, {})) onDone(isRenewed);
}

// Also runs when the module is added again, hence the reset of both flags at the start.
Engine::Task<> OnlineSession::InternalInitialize(Engine::CancellationToken token) {
    _isLoading = true;
    _userLogged = false;
    LoginTokens tokens = LoginTokens::Read().Latest();
    if (!tokens.IsComplete()) {
        SetTokens("", "");
        _isLoading = false;
        co_return;
    }
    auto request = AuthService::ValidateToken(tokens.AccessToken, tokens.RefreshToken);
    co_await request->Task;
    token.ThrowIfCancelled();
    // Another game may have been faster by a moment.
    const LoginTokens latest = tokens.Latest();
    // Tries a second time only after a refusal and only with other tokens; repeating the same ones
    // would bring nothing new.
    if (IsRefusal(*request) && latest.AccessToken != tokens.AccessToken) {
        tokens = latest;
        request = AuthService::ValidateToken(tokens.AccessToken, tokens.RefreshToken);
        co_await request->Task;
        token.ThrowIfCancelled();
    }
    const AuthService::ValidateTokenResponse fresh = request->Result;
    if (request->HasError() || !fresh.IsValid()) {
        Logger::LogError("The stored access token is invalid");
        Logger::LogError("The stored refresh token is invalid");
        // A refusal clears the stored tokens, so the player has to log in again. After any other
        // error only the backend's token is emptied, and the stored ones can be tried at the next
        // start.
        if (IsRefusal(*request)) {
            SetTokens("", "");
            Core::App()->ShowErrorOnInitializationPopup(
                LocalizationKeys::GetErrorTranslation("client_socket_error_message"));
        } else {
            TessikModule::Instance()->SetAccessToken("");
            Core::App()->ShowErrorOnInitializationPopup(LocalizationKeys::GetLoginTranslation("error_on_login"));
        }
        _isLoading = false;
        co_return;
    }
    // The order matters: SetTokens clears the player and the time of renewal, so SetPlayer and
    // Adopt have to follow it. The user module is added again only after _userLogged is set.
    InvokeActionOnMainThread([this, fresh, player = tokens.Player] {
        SetTokens(fresh.AccessToken, fresh.RefreshToken);
        SetPlayer(player);
        Adopt(_tokens, fresh.ExpiresInSeconds);
        _userLogged = true;
        Core::Modules()->ReAddModule(*GameCore::User());
        OnInitialized.Raise(*this);
    });
    _isLoading = false;
}

}  // namespace Ostrels
