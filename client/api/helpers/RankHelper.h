#pragma once
#include <string>

#include "simulation/data/Range.h"

namespace Ostrels::RankHelper {

/// From 0 to the points that complete a division of the rank; 0 when unknown.
Range GetDivisionMilestones(const std::string& rankId);
/// "I" to "III"; empty for any other division.
std::string GetDivisionRoman(int32_t division);
std::string GetLocalizedRankName(const std::string& rank);
/// The key of the rank's frame among the menu's and the battle's pictures.
std::string GetRankFrameKey(const std::string& rank);

}  // namespace Ostrels::RankHelper
