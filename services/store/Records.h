#pragma once
#include <string>

#include "common/json/JsonNode.h"
#include "services/store/Database.h"

namespace Ostrels::Online {

// What the game sent and nobody answers later: analytics events ("analytics") and log messages ("log").
void StoreRecord(Database& store, const std::string& kind, const std::string& body);
// An array of the bodies, oldest first.
Common::JsonNode ReadRecords(Database& store, const std::string& kind);

}  // namespace Ostrels::Online
