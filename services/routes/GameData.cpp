/*
 * Serves the game data document on a single GET route, and only to a game whose x-gamedata header
 * names the served version; other versions and an empty document get status 521.
 */
#include "services/routes/Tables.h"

namespace Ostrels::Online {

std::vector<Route> GameDataRoutes(std::string document, std::string version, std::string timelines) {
    // What the game takes for "no data for this version".
    constexpr int unavailable = 521;
    return {{"GET", "/gamedata", [document = std::move(document), version, timelines](const Request& request) {
                 if (document.empty()) return ErrorReply(unavailable, "There is no game data");
                 if (request.Header("x-gamedata") != version)
                     return ErrorReply(unavailable, "Only version " + version + " is served");
                 // Document and timelines go in unescaped, so they must already fit into JSON.
                 return Reply{200, "{\"schema\":" + FillIn(document, {{"$SERVER", request.ServerUrl}}) +
                                       ",\"timelines\":\"" + timelines + "\"}"};
             }}};
}

}  // namespace Ostrels::Online
