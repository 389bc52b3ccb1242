#pragma once
#include <string>

#include "common/json/JsonNode.h"
#include "services/game/Backend.h"
#include "services/game/Ladder.h"

namespace Ostrels::Online {

// One account as others and its owner see it.
struct PlayerRecord {
    std::string Id;
    std::string Nickname;
    int64_t Created = 0;
    std::string Avatar;     // id of the inventory's entry
    std::string AvatarKey;  // its item
    LadderPlace Place;
};

PlayerRecord ReadPlayer(const Backend& backend, const std::string& id);
void StorePlace(const Backend& backend, const std::string& id, const LadderPlace& place);
// What GET /leaderboard tells.
Common::JsonNode DescribeLeaderboard(const Backend& backend);

}  // namespace Ostrels::Online
