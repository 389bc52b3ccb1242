#pragma once
#include <string>

#include "services/game/Backend.h"

namespace Ostrels::Online {

// The ranked season that is running.
int64_t CurrentSeason(const Backend& backend);

// Takes a player over into the running season, once: the rank of the last one brings its reward, which the player is
// told of, and the placement matches begin anew.
void EnterSeason(const Backend& backend, const std::string& user);

}  // namespace Ostrels::Online
