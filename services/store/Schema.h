#pragma once
#include "services/store/Database.h"

namespace Ostrels::Online {

// Brings the tables up to date, whatever version of the services made the file. Throws for a file of a later one.
void PrepareSchema(Database& store);

// Deletes what has outlived its use: logs, analytics, remembered answers, old tokens, matches and missions. `now` is
// the game's time, in seconds since the start of 1970.
void TrimStore(Database& store, int64_t now);

}  // namespace Ostrels::Online
