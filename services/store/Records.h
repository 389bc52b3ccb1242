#pragma once
#include <string>

#include "common/json/JsonNode.h"
#include "services/store/Database.h"

namespace Ostrels::Online {

// Keeps what the game sent and nobody answers later: analytics events ("analytics") and log messages ("log"). False for
// one that is too large.
bool TryStoreRecord(Database& store, const std::string& kind, const std::string& body);
// An array of the bodies, oldest first.
Common::JsonNode ReadRecords(Database& store, const std::string& kind);

}  // namespace Ostrels::Online
