#pragma once
#include <filesystem>
#include <string>

namespace Ostrels {

/// The key to the player's account, as the device keeps it: readable by this user of the machine alone.
struct LoginTokens {
    static constexpr const char* KEY_ACCESS_TOKEN = "user_access_token";
    static constexpr const char* KEY_REFRESH_TOKEN = "user_refresh_token";
    static constexpr const char* KEY_PLAYER = "user_token_player";

    /// Where the world keeps them, if another game may do so, too.
    static inline std::filesystem::path SharedFile;

    std::string AccessToken;
    std::string RefreshToken;
    std::string Player;  // whose account it is; empty until the profile has told

    bool operator==(const LoginTokens&) const = default;
    bool IsComplete() const { return !AccessToken.empty() && !RefreshToken.empty(); }

    static LoginTokens Read();
    /// Those that another game on the same data folder has stored meanwhile for the same player, else these: only the
    /// latest can be renewed.
    LoginTokens Latest() const;
    void Store() const;
    static void Delete();
};

}  // namespace Ostrels
