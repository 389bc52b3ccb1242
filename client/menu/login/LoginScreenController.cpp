/*
 * Signs the player in through a login page outside the game. Login asks for a token, OnLoginToken
 * opens the page with it, and MonoUpdate then keeps asking whether the token has been confirmed. A
 * confirmed token starts the session, and once the user is initialized the menu opens. Each
 * failure on the way ends in Fail, which shows a popup and hides the loading view. A small
 * separate component at the end moves its object with the pointer.
 */
#include "client/menu/login/LoginScreenController.h"

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/NodeIds.h"
#include "client/state/session/OnlineSession.h"
#include "client/state/user/User.h"
#include "engine/ui/UserInterface.h"
#include "engine/world/World.h"
#include "framework/core/objects/ContextObjectUtils.h"
#include "framework/services/App.h"
#include "framework/ui/loading/LoadingScreenManager.h"
#include "framework/ui/navigation/UINavigation.h"
#include "framework/ui/sequences/TweenManager.h"

namespace Ostrels {

void LoginScreenController::MonoAwake() {
    // Subscribed before any sign-in can be started from here, so its end is not missed.
    _userListener = GameCore::User()->OnInitialized.Subscribe([this](User&) { OnUserInitialized(); });
    _loginButton->OnClick().Add([this] { Login(); });
    _loadingView->Initialize();
    _loadingView->Owner().SetActive(false);
}

void LoginScreenController::MonoStart() {
    _loginText->SetAlpha(_minAlpha);
    Engine::Graphic* const text = _loginText.Get();
    const auto pulse =
        Engine::Tween::To(text, &Engine::Graphic::Alpha, &Engine::Graphic::SetAlpha, 1.0f, _animDuration);
    // Endless and back and forth: the text swings between _minAlpha and full opacity for as long
    // as the screen lives.
    pulse->SetLoops(Engine::Tween::Endless, Engine::Loop::YoYo);
    TweenExt::Run(pulse, this, UpdateMode::Any);
}

void LoginScreenController::Fail(const std::string& errorKey) {
    Core::App()->ShowErrorPopup(LocalizationKeys::GetErrorTranslation(errorKey));
    _loadingView->Hide();
}

void LoginScreenController::Login() {
    if (!GetWorld().Ui->Events.TryLeadOut()) return;  // another page would end the sign-in of the first
    // The answers may come when the screen is gone, the button was pressed again, or the player is signed in.
    const auto isAwaited = [screen = Engine::Ref<LoginScreenController>(this), attempt = ++_attempt] {
        // Each press raises _attempt, so an answer to press 1 is ignored once press 2 has set it
        // to 2. The reference is tested first, because the screen may be gone.
        return screen && screen->_attempt == attempt;
    };
    const auto request = AuthService::RequestLoginToken();
    request->OnComplete.Add([this, isAwaited](const RequestHandle<std::string>& answer) {
        // A failed request is left to OnError, so that it is not handled twice.
        if (isAwaited() && !answer.HasError()) OnLoginToken(answer.Result);
    });
    request->OnError.Add([this, isAwaited](const ResponseHandle&) {
        // An empty token stands for failure, which lets OnLoginToken treat an error and an empty
        // answer alike.
        if (isAwaited()) OnLoginToken("");
    });
    _loadingView->Show();
}

void LoginScreenController::OnLoginToken(const std::string& token) {
    if (token.empty()) {
        Logger::LogError("Login failed");
        Fail("user_failed_request_login_token");
    } else if (!AuthService::Login(token)) {
        Fail("user_failed_open_login_url");
    } else {
        StartTokenValidation(token);
    }
}

void LoginScreenController::StartTokenValidation(const std::string& token) {
    // With 0 there is no wait before the first question, which goes out at the next update.
    _currentValidateTokenRequestRetryTime = 0;
    // No time limit applies until a Pending answer has told how long the token lasts.
    _validateTokenExpirationTime.reset();
    _loginToken = token;
    _canValidateLoginToken = true;
}

// Ends the polling and returns its state to the beginning, so a new sign-in inherits no waiting
// time or deadline from the old one.
void LoginScreenController::StopTokenValidation() {
    _canValidateLoginToken = false;
    _isValidationTokenRequestRunning = false;
    _currentValidateTokenRequestRetryTime = 0;
    _validateTokenExpirationTime.reset();
    _loginToken.clear();
    _loadingView->Hide();
}

void LoginScreenController::MonoUpdate(float deltaTime) {
    if (!_canValidateLoginToken) return;
    // Checked ahead of the waiting time, so an expired token is noticed even between two
    // questions.
    if (_validateTokenExpirationTime && std::chrono::system_clock::now() > *_validateTokenExpirationTime) {
        StopTokenValidation();
        Fail("user_login_token_expired");
        return;
    }
    if (_currentValidateTokenRequestRetryTime > 0) {
        _currentValidateTokenRequestRetryTime -= deltaTime;
        return;
    }
    // Both conditions must hold before the next question: the interval is over and the last answer
    // is in. With an interval of 5, an answer after 2 still leaves 3 to wait, while one after 7
    // lets the next question go out at once.
    if (_isValidationTokenRequestRunning) return;
    // Set before the request is made, so that even an immediate answer finds it set and can clear
    // it.
    _isValidationTokenRequestRunning = true;
    _currentValidateTokenRequestRetryTime = static_cast<float>(AuthService::GetLoginTokenValidationInterval());
    const Engine::Ref<LoginScreenController> screen = this;
    const auto request = AuthService::RetrieveLoginToken(_loginToken);
    request->OnComplete.Add([screen](const RequestHandle<TokenAnswer>& answer) {
        if (screen && !answer.HasError()) screen->OnTokenAnswer(answer.Result);
    });
    request->OnError.Add([screen](const ResponseHandle&) {
        if (screen) screen->OnTokenError();
    });
}

void LoginScreenController::OnTokenAnswer(const TokenAnswer& answer) {
    _isValidationTokenRequestRunning = false;
    switch (answer.Status) {
        case TokenAnswer::StatusEnum::None:
            StopTokenValidation();
            Fail("user_failed_validate_login_token");
            Logger::LogError("Login token is invalid");
            break;
        case TokenAnswer::StatusEnum::Pending:
            // Each Pending answer sets the deadline afresh from the present time: 60 seconds told
            // at 12:00:00 give 12:01:00.
            _validateTokenExpirationTime =
                std::chrono::system_clock::now() + std::chrono::seconds(answer.ExpiresInSeconds);
            break;
        case TokenAnswer::StatusEnum::Complete:
            // Stays up until the player's things are here and the menu opens.
            Core::LoadingScreen()->SetCurrentLoadingScreen("game", true);
            // Registered before Auth, because OnUserInitialized takes this object off the loading
            // screen again and must find it there.
            Core::LoadingScreen()->AddLoadingObject(this);
            GameCore::OnlineSession()->Auth(answer.AccessToken, answer.RefreshToken);
            ++_attempt;  // another sign-in would end this one
            StopTokenValidation();
    }
}

void LoginScreenController::OnTokenError() {
    _isValidationTokenRequestRunning = false;
    // An error that comes after the polling has ended is dropped, so the player sees no second
    // popup.
    if (!_canValidateLoginToken) return;
    StopTokenValidation();
    Logger::LogError("Failed to validate login token");
    Fail("user_failed_validate_login_token");
}

void LoginScreenController::OnUserInitialized() {
    // The way to the menu is the same for each sign-in that initializes the user while this screen
    // listens.
    UINavigation::Instance()->GoNextNode(ContextObjectUtils::GetContextId(this), NodeIds::Menu);
    Core::LoadingScreen()->RemoveLoadingObject(this, 0);
}

void MoveRelative2Mouse::OnUpdate(float) {
    const Engine::World& world = GetWorld();
    // Dividing by the screen size makes the position independent of the resolution: (960, 540) on
    // 1920 by 1080 gives (0.5, 0.5). With a moveModifier of 9 the object is then placed at (5, 5).
    const glm::vec2 pointer = world.Input.MousePosition() / glm::vec2(world.Screen.Size);
    Owner().SetAnchoredPosition(pointer * (1 + moveModifier));
}

}  // namespace Ostrels
