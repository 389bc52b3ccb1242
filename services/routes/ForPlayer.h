#pragma once
#include <functional>
#include <string>

#include "services/game/Season.h"
#include "services/match/MatchTable.h"
#include "services/web/Refusal.h"
#include "services/web/Routes.h"

namespace Ostrels::Online {

// A route that only a signed-in player may use. The handler gets the player's id and returns the answer's body.
inline Route ForPlayer(const Backend& backend, std::string method, std::string path,
                       std::function<Common::JsonNode(const std::string& user, const Request&)> handle,
                       int status = 200) {
    return {std::move(method), std::move(path), [&backend, handle = std::move(handle), status](const Request& request) {
                const std::string user = backend.Matches.FindUser(std::string(request.BearerToken()));
                if (user.empty()) throw Refusal("Invalid token", 401);
                EnterSeason(backend, user);
                return JsonReply(handle(user, request), status);
            }};
}

// What the game looks for to know that a purchase, draw or claim was made.
inline Common::JsonNode Succeeded(std::string_view what) {
    Common::JsonNode answer;
    answer.Add("message", std::string(what) + " successfully");
    return answer;
}

}  // namespace Ostrels::Online
