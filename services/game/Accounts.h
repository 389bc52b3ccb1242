#pragma once
#include <functional>
#include <map>
#include <mutex>
#include <optional>
#include <string>

#include "services/game/Backend.h"

namespace Ostrels::Online {

struct Tokens {
    std::string Access;
    std::string Refresh;
    int64_t ExpiresInSeconds = 0;
};

// Who plays, and how they prove it. The store holds fingerprints of tokens and passwords only.
class Accounts {
public:
    explicit Accounts(const Backend& backend) : _backend(backend) {}

    // Whether there is an account of that name, or may be one.
    bool IsPossible(const std::string& name) const;
    // What the store holds or will hold for that name and password; empty for a wrong one. Takes long, from any thread.
    std::string Prove(const std::string& name, const std::string& password);
    // Whether there were so many tries that nothing is proven for a while.
    bool MustWait(const std::string& name) const;
    // The id of the account with that name; a new name makes a new account, with everything to start with. Without its
    // proof it is refused.
    std::string Enter(const std::string& name, const std::string& proof);
    // The same without a password, for tests and pictures. Such an account can't be entered from the page.
    std::string EnterUnasked(const std::string& name);

    // Everything that the store has of the player goes, and every session ends.
    void Delete(const std::string& user);

    Tokens OpenSession(const std::string& user);
    // New tokens for those of one session. The old ones can be renewed again until somebody uses the new ones, because
    // the answer may get lost; another game of the player may use the old access token until its hour is over. None for
    // all others.
    std::optional<Tokens> Renew(const std::string& access, const std::string& refresh);
    // Empty for a token that nobody has, or no longer.
    std::string FindUser(const std::string& access) const;

private:
    struct Tries {
        int Count = 0;
        int64_t Since = 0;
    };

    std::string Create(const std::string& name, const std::string& password);
    void AdmitAccess(const Value& session, const std::string& access);
    void GiveStart(const std::string& user);

    const Backend& _backend;
    mutable std::mutex _triesMutex;
    std::map<std::string, Tries> _tries;  // by name, in small letters
};

// The way from the game to the browser and back: the game asks for a login token, shows the page with it and asks again
// and again whether somebody has signed in there.
class Logins {
public:
    Logins(const Backend& backend, Accounts& accounts) : _backend(backend), _accounts(accounts) {}

    static constexpr int64_t LifeSeconds = 300;

    std::string Begin();
    bool IsOpen(const std::string& token);
    void Complete(const std::string& token, const std::string& user);
    // The user's tokens once the login is complete, in each of several answers if one gets lost. `isOpen` is false for
    // a token that is unknown or too old.
    std::optional<Tokens> Retrieve(const std::string& token, bool& isOpen);

private:
    struct Login {
        int64_t Expires;
        std::string User;
    };
    Login* Find(const std::string& token);

    const Backend& _backend;
    Accounts& _accounts;
    std::map<std::string, Login> _logins;
    int64_t _tidiedAt = 0;
};

}  // namespace Ostrels::Online
