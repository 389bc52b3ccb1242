#include "services/game/GameServices.h"

#include <iterator>
#include <stdexcept>

#include "services/game/Inventory.h"
#include "services/game/Progress.h"
#include "services/game/Roster.h"
#include "services/game/SampleAccount.h"
#include "services/game/Season.h"
#include "services/routes/Tables.h"

namespace Ostrels::Online {

GameServices::GameServices(Database& store, GameContent content, std::string gameDataVersion,
                           std::function<int64_t()> now, SocketChannel& sockets, MatchTable& matches,
                           std::filesystem::path pages)
    : _content(std::move(content)),
      _pages(std::move(pages)),
      _backend({store, _content, std::move(gameDataVersion), std::move(now), sockets, matches}),
      _accounts(_backend),
      _logins(_backend, _accounts),
      _matchmaking(_backend) {
    const auto findUser = [this](const std::string& token) { return _accounts.FindUser(token); };
    sockets.Connect(findUser, [this](const std::string& user) { _matchmaking.Forget(user); });
    matches.Connect(findUser,
                    [this](const Match& match, const MatchResult& result) { _matchmaking.Settle(match, result); });
}

void GameServices::Tick() {
    _matchmaking.Match();
    TellSeasonGifts(_backend);
}

std::vector<Route> GameServices::Routes(const std::string& signInAs) {
    if (!signInAs.empty() && !_accounts.IsPossible(signInAs))
        throw std::runtime_error("Nobody can sign in as " + signInAs + ": a name has 3 to 16 characters");
    std::vector<Route> routes = LoginRoutes(_accounts, _logins, _pages, signInAs);
    for (auto table :
         {PlayerRoutes(_backend, _accounts), ItemRoutes(_backend), TrainingRoutes(_backend), RewardRoutes(_backend),
          MatchRoutes(_backend, _matchmaking), PageRoutes(_backend, _accounts, _matchmaking, _pages)}) {
        std::move(table.begin(), table.end(), std::back_inserter(routes));
    }
    return routes;
}

Tokens GameServices::SignIn(const std::string& name) {
    return _accounts.OpenSession(_accounts.EnterUnasked(name));
}

void GameServices::Fill(const std::string& name) {
    FillAccount(_backend, _accounts.EnterUnasked(name), SampleKind::Rich);
}

}  // namespace Ostrels::Online
