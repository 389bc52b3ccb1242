#pragma once
#include <string>

#include "services/game/Backend.h"

namespace Ostrels::Online {

enum class SampleKind {
    Rich,  // a few of everything, teams, a rank, rivals, and something to claim on every screen
    Huge   // besides, so much of it that lists get long: 5,000 items, 1,000 of them accessories, and 300 presets
};

// Fills an account, so that screens can be tried out. Once more gives once more.
void FillAccount(const Backend& backend, const std::string& user, SampleKind kind);

}  // namespace Ostrels::Online
