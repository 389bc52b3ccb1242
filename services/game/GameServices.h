#pragma once
#include <filesystem>
#include <string>
#include <vector>

#include "services/game/Accounts.h"
#include "services/game/Backend.h"
#include "services/game/Matchmaking.h"
#include "services/match/MatchTable.h"
#include "services/web/Pages.h"
#include "services/web/Routes.h"
#include "services/web/SocketChannel.h"

namespace Ostrels::Online {

// Everything that knows players: accounts and what they own, matchmaking, and the routes to it.
class GameServices {
public:
    // Throws when the content can't be used. `pages` is the folder of what players see in their browser.
    GameServices(Database& store, GameContent content, std::string gameDataVersion, std::function<int64_t()> now,
                 SocketChannel& sockets, MatchTable& matches, std::filesystem::path pages);

    std::vector<Route> Routes(const std::string& signInAs);
    // To be called again and again on the server's thread.
    void Tick();
    // The tokens of a player, who is made when there is none of that name.
    Tokens SignIn(const std::string& name);
    // Gives them a few of everything, for screens that are tried out.
    void Fill(const std::string& name);

private:
    const GameContent _content;
    const Pages _pages;
    Backend _backend;
    Accounts _accounts;
    Logins _logins;
    Matchmaking _matchmaking;
};

}  // namespace Ostrels::Online
