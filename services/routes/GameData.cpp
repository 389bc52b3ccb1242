#include <fstream>
#include <iterator>

#include "services/routes/Tables.h"

namespace Ostrels::Online {

std::vector<Route> GameDataRoutes(std::filesystem::path document, std::string version) {
    // What the game takes for "no data for this version".
    constexpr int unavailable = 521;
    return {{"GET", "/gamedata", [document, version](const Request& request) {
                 if (request.Header("x-gamedata") != version) {
                     return ErrorReply(unavailable, "Only version " + version + " is served");
                 }
                 std::ifstream stream(document);
                 if (!stream) return ErrorReply(unavailable, "There is no game data at " + document.string());
                 const std::string text((std::istreambuf_iterator<char>(stream)), {});
                 return Reply{200, "{\"schema\":" + FillIn(text, {{"$SERVER", request.ServerUrl}}) + "}"};
             }}};
}

}  // namespace Ostrels::Online
