#include "client/state/session/OnlineSession.h"

#include "client/GameCore.h"
#include "client/NodeIds.h"
#include "client/api/APIRequests.h"
#include "client/api/services/AuthService.h"
#include "client/menu/LocalizationKeys.h"
#include "client/state/gamedata/GameDataModule.h"
#include "client/state/session/LoginTokens.h"
#include "client/state/user/User.h"
#include "framework/services/App.h"
#include "framework/services/MaintenanceModule.h"
#include "framework/services/backend/TessikModule.h"
#include "framework/ui/navigation/UINavigation.h"

namespace Ostrels {
namespace {

/// Whether the answer says that the tokens are good for nothing. Without an answer, and when the service has troubles
/// of its own, they may still be good.
bool IsRefusal(const RequestHandle<AuthService::ValidateTokenResponse>& request) {
    constexpr int noAnswer = 408, tooMany = 429, serverTrouble = 500;
    const int status = request.StatusCode();
    return status != noAnswer && status != tooMany && status < serverTrouble;
}

}  // namespace

void OnlineSession::OnCreate() {
    _isLoading = true;
    // Who plays decides on the first screen, see InitialState.
    UINavigation::Instance()->OverrideGetBootFirstNode = [](const UIGraphData&) { return nullptr; };
}

std::vector<ModuleType> OnlineSession::GetDependencies() {
    return {typeid(APIRequests), typeid(UINavigation), typeid(GameDataModule), typeid(TessikModule),
            typeid(MaintenanceModule)};
}

bool OnlineSession::HasValidTokens() const {
    return LoginTokens::Read().IsComplete();
}

void OnlineSession::SetTokens(const std::string& accessToken, const std::string& refreshToken) {
    LoginTokens{accessToken, refreshToken}.Store();
    TessikModule::Instance()->SetAccessToken(accessToken);
}

void OnlineSession::Auth(const std::string& accessToken, const std::string& refreshToken) {
    SetTokens(accessToken, refreshToken);
    Core::Modules()->ReAddModule(*this);
}

void OnlineSession::Logout() {
    SetTokens("", "");
    _userLogged = false;
    UINavigation::Instance()->GoNextNode("default", NodeIds::Login);
}

Engine::Task<> OnlineSession::InternalInitialize(Engine::CancellationToken token) {
    _isLoading = true;
    _userLogged = false;
    const LoginTokens tokens = LoginTokens::Read();
    if (!tokens.IsComplete()) {
        SetTokens("", "");
        _isLoading = false;
        co_return;
    }
    const auto request = AuthService::ValidateToken(tokens.AccessToken, tokens.RefreshToken);
    co_await request->Task;
    token.ThrowIfCancelled();
    const AuthService::ValidateTokenResponse fresh = request->Result;
    if (request->HasError() || !fresh.IsValid()) {
        Logger::LogError("The stored access token is invalid");
        Logger::LogError("The stored refresh token is invalid");
        if (IsRefusal(*request)) {
            SetTokens("", "");
        } else {
            TessikModule::Instance()->SetAccessToken("");
        }
        Core::App()->ShowErrorOnInitializationPopup(LocalizationKeys::GetLoginTranslation("error_on_login"));
        _isLoading = false;
        co_return;
    }
    InvokeActionOnMainThread([this, fresh] {
        SetTokens(fresh.AccessToken, fresh.RefreshToken);
        _userLogged = true;
        Core::Modules()->ReAddModule(*GameCore::User());
        OnInitialized.Raise(*this);
    });
    _isLoading = false;
}

}  // namespace Ostrels
