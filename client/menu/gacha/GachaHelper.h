// What screens ask about a gacha.
#pragma once
#include <string>

#include "client/api/services/GachaService.h"

namespace Ostrels::GachaHelper {

/// Whether the player has enough to pay. The daily limit is the backend's concern.
bool CanOpenGacha(const Gacha& gacha, int32_t times);
/// False without a gacha.
bool HasClaimableMilestones(const Gacha* gacha);
inline bool HasClaimableMilestones(const GachaPtr& gacha) {
    return HasClaimableMilestones(gacha.get());
}
/// The first step that the player has not claimed yet; null when there is none.
const GachaMilestoneStep* GetNextMilestoneToProgress(const Gacha* gacha);

std::string GetName(const Gacha& gacha);
std::string GetDescription(const Gacha& gacha);

}  // namespace Ostrels::GachaHelper
