#pragma once
#include <string>

#include "framework/services/http/RequestHandle.h"

namespace Ostrels {

/// Signs the player in on a web page: the game asks for a login token, opens the page with it, and asks again and again
/// until the page has let the player in. The answer then holds the tokens that the online session works with.
class AuthService {
public:
    struct ValidateLoginTokenResponse {
        enum class StatusEnum { None = 0, Pending = 1, Complete = 2 };

        std::string AccessToken;
        std::string RefreshToken;
        int32_t ExpiresInSeconds = 0;
        StatusEnum Status = StatusEnum::None;

        bool IsValid() const { return Status != StatusEnum::None; }
        void Deserialize(const Common::JsonNode& json);
    };
    struct ValidateTokenResponse {
        std::string AccessToken;
        std::string RefreshToken;
        float ExpiresInSeconds = 0;

        bool IsValid() const { return !AccessToken.empty() && !RefreshToken.empty(); }
        void Deserialize(const Common::JsonNode& json);
    };

    /// The login token; empty when there is none.
    static RequestHandlePtr<std::string> RequestLoginToken();
    /// Opens the page. False when that is impossible.
    static bool Login(const std::string& token);
    static RequestHandlePtr<ValidateLoginTokenResponse> RetrieveLoginToken(const std::string& token);
    /// Seconds from one question to the next.
    static int32_t GetLoginTokenValidationInterval();
    /// Changes a pair of tokens for a fresh one.
    static RequestHandlePtr<ValidateTokenResponse> ValidateToken(const std::string& accessToken,
                                                                 const std::string& refreshToken);
};

}  // namespace Ostrels
