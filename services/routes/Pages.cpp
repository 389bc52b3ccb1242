/*
 * Serves the pages that open in a browser: fixed texts, two pages for a player known by a token in
 * the address, and the form that deletes an account. The token travels from the address into the
 * page and comes back in the form's body, where DeleteAccount looks the player up again.
 */
#include "services/game/Players.h"
#include "services/routes/Tables.h"
#include "services/web/SocketChannel.h"

namespace Ostrels::Online {

namespace {

// Whoever knows the token is the player: no other page can send it.
Reply DeleteAccount(const Backend& backend, Accounts& accounts, Matchmaking& matchmaking, const Pages& pages,
                    const Request& request) {
    const std::string user = accounts.FindUser(DecodeQuery(request.Body)["token"]);
    if (user.empty()) return pages.Show(request, "unknown_player", {}, 403);
    // Its result would have nobody to go to.
    if (!backend.Store.Run("SELECT 1 FROM matches WHERE user = ? AND running", {user}).empty())
        return pages.Show(request, "account_in_match", {}, 409);
    // Matchmaking lets go of the player first, while the account still exists.
    matchmaking.Forget(user);
    accounts.Delete(user);
    // The player's games end their session.
    backend.Sockets.Emit(user, "error", Common::JsonNode("Invalid token"));
    return pages.Show(request, "account_deleted");
}

}  // namespace

std::vector<Route> PageRoutes(const Backend& backend, Accounts& accounts, Matchmaking& matchmaking,
                              const Pages& pages) {
    std::vector<Route> routes;
    for (const std::string name : {"terms", "privacy", "support", "guide"}) {
        routes.push_back(
            {"GET", "/" + name, [&pages, name](const Request& request) { return pages.Show(request, name); }});
    }
    // Path and page are moved into the route because they end with this call; backend, accounts
    // and pages are held by reference and must outlive the routes.
    const auto forPlayer = [&](std::string path, std::string page) {
        routes.push_back(
            {"GET", std::move(path), [&, page = std::move(page)](const Request& request) {
                 const auto token = request.Query.find("token");
                 const std::string user = token == request.Query.end() ? "" : accounts.FindUser(token->second);
                 // This also guards the use of `token` below: without a token in the address the
                 // user is empty, and the end iterator is never read.
                 if (user.empty()) return pages.Show(request, "unknown_player");
                 return pages.Show(request, page,
                                   {{"$TOKEN", token->second}, {"$NAME", ReadPlayer(backend, user).Nickname}});
             }});
    };
    forPlayer("/marketplace", "marketplace");
    forPlayer("/account/delete", "delete_account");
    // The game adds a language, but the browser knows better.
    routes.push_back(
        {"GET", "/redeem/{language}", [&pages](const Request& request) { return pages.Show(request, "redeem"); }});
    routes.push_back({"POST", "/account/delete", [&](const Request& request) {
                          return DeleteAccount(backend, accounts, matchmaking, pages, request);
                      }});
    return routes;
}

}  // namespace Ostrels::Online
