#pragma once
#include "common/json/JsonNode.h"

namespace Ostrels {
class BattleSetup;
}

namespace Ostrels::Online {

// A match as matchmaking describes it to the players, who must not know the stages yet.
Common::JsonNode DescribeMatch(const BattleSetup& setup);

}  // namespace Ostrels::Online
