#pragma once
#include "services/store/Database.h"
#include "services/web/Routes.h"

namespace Ostrels::Online {

// The route as one change of the store: done as a whole, or not at all when the answer is a refusal. It has a memory,
// too: when the answer to a request got lost and the game sends it again under the same "Idempotency-Key", it gets the
// first answer and nothing is done twice.
Route HandleOnce(Database& store, Route route);

}  // namespace Ostrels::Online
