// How a player shows in the menu: an avatar inside the frame of a rank. A picture that is not there yet comes as soon
// as it has loaded. Kill the routine before you start the next one for the same image.
#pragma once
#include <string>

#include "engine/ui/Image.h"
#include "framework/core/objects/MonoObject.h"
#include "framework/core/routines/Routines.h"

namespace Ostrels::PlayerLook {

/// The signed-in player's avatar.
RoutineRef ShowAvatar(MonoObject& owner, Engine::Ref<Engine::Image> image);
/// An empty rank is that of a beginner.
RoutineRef ShowRankFrame(MonoObject& owner, Engine::Ref<Engine::Image> image, const std::string& rank);

/// "Gold II" and "64 points", or how far the player is with the placement matches.
struct Standing {
    std::string Rank, Score;
};
Standing GetStanding();

}  // namespace Ostrels::PlayerLook
