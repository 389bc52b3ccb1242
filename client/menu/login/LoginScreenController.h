#pragma once
#include <chrono>
#include <optional>
#include <string>

#include "client/api/services/AuthService.h"
#include "client/widgets/LoadingViewUI.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

class User;

/// The first screen of a stranger. It opens the login page in the browser and asks the auth service until the player is
/// in; then the player's things load behind the loading screen, and the menu opens.
class LoginScreenController : public MonoObject, public IUpdate {
    ENGINE_CLASS(LoginScreenController, MonoObject) {
        FIELD(_loadingView, Engine::Required);
        FIELD(_loginButton, Engine::Required);
        FIELD(_loginText, Engine::Required);
        FIELD(_minAlpha);
        FIELD(_animDuration);
    }

public:
    void Login();
    /// Asks at once, and then again and again.
    void StartTokenValidation(const std::string& token);
    void StopTokenValidation();

    void MonoAwake() override;
    void MonoStart() override;
    void MonoUpdate(float deltaTime) override;

private:
    using TokenAnswer = AuthService::ValidateLoginTokenResponse;

    void OnLoginToken(const std::string& token);
    void OnTokenAnswer(const TokenAnswer& answer);
    void OnTokenError();
    void OnUserInitialized();
    /// Back to the start, with a reason.
    void Fail(const std::string& errorKey);

    Engine::Ref<LoadingViewUI> _loadingView;
    Engine::Ref<Engine::Button> _loginButton;
    Engine::Ref<Engine::Text> _loginText;
    float _minAlpha = 0.35f;
    float _animDuration = 0.9f;  // seconds

    bool _canValidateLoginToken = false;
    bool _isValidationTokenRequestRunning = false;
    float _currentValidateTokenRequestRetryTime = 0;  // seconds
    std::optional<std::chrono::system_clock::time_point> _validateTokenExpirationTime;
    int32_t _attempt = 0;  // to sign in
    std::string _loginToken;
    Engine::Subscription _userListener;
};

/// Moves a picture along with the pointer.
class MoveRelative2Mouse : public Engine::Component {
    ENGINE_CLASS(MoveRelative2Mouse, Component) { FIELD(moveModifier); }

public:
    void OnUpdate(float deltaTime) override;

private:
    float moveModifier = 0;
};

}  // namespace Ostrels
