#pragma once
#include <string>

#include "services/game/Backend.h"

namespace Ostrels::Online {

// The ranked season that is running.
int64_t CurrentSeason(const Backend& backend);

// Takes a player over into the running season, once: the rank of the last one brings its reward, and the placement
// matches begin anew. Whatever reads or changes a player's place comes after it.
void EnterSeason(const Backend& backend, const std::string& user);

// Tells players what the end of a season brought them, as soon as they can hear it. To be called again and again.
void TellSeasonGifts(const Backend& backend);

}  // namespace Ostrels::Online
