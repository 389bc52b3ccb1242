#pragma once
#include "services/store/Database.h"

namespace Ostrels::Online {

// Brings the tables up to date, whatever version of the services made the file. Throws for a file of a later one.
void PrepareSchema(Database& store);

// Deletes a little of what has outlived its use: logs, analytics, remembered answers, old tokens, matches and missions.
// A little, because everybody waits meanwhile. False when nothing of it is left. `now` is the game's time, in seconds
// since the start of 1970.
bool TrimStore(Database& store, int64_t now);

// For tables that anybody may add to, so that nobody fills the disk or makes looking through them slow.
void KeepNewest(Database& store, const std::string& table, int64_t count);

}  // namespace Ostrels::Online
