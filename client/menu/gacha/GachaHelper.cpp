/*
 * Answers questions about a gacha from its own data and the user's items, without changing either.
 * The price check looks into the inventory, the milestone functions walk through tracks and their
 * steps, and the texts come from keys built on the id.
 */
#include "client/menu/gacha/GachaHelper.h"

#include <algorithm>

#include "client/LocalizationKeys.h"
#include "client/state/user/User.h"
#include "client/state/user/UserItems.h"

namespace Ostrels {

bool GachaHelper::CanOpenGacha(const Gacha& gacha, int32_t times) {
    // Widened before multiplying, so a large count times a large price does not overflow 32 bits.
    const int64_t price = int64_t{times} * gacha.ConsumableQuantity;
    return GameCore::User()->Items().HasEnoughQuantity(gacha.ConsumableId, price);
}

bool GachaHelper::HasClaimableMilestones(const Gacha* gacha) {
    return gacha && std::ranges::any_of(gacha->Milestones, [](const GachaMilestone& track) {
               return std::ranges::any_of(track.Milestones, [&](const GachaMilestoneStep& step) {
                   // With Count 30 and LastClaimedCount 10, steps at 20 and 30 qualify; the one at
                   // 10 is already covered by the last claim and the one at 40 is not reached.
                   return !step.Claimed && track.Count >= step.Quantity && track.LastClaimedCount < step.Quantity;
               });
           });
}

const GachaMilestoneStep* GachaHelper::GetNextMilestoneToProgress(const Gacha* gacha) {
    if (!gacha) return nullptr;
    for (const GachaMilestone& track : gacha->Milestones) {
        const GachaMilestoneStep* next = nullptr;
        for (const GachaMilestoneStep& step : track.Milestones) {
            // Picks the lowest unclaimed quantity, so the steps need not be sorted. A step that is
            // reached but unclaimed counts too.
            if (!step.Claimed && (!next || step.Quantity < next->Quantity)) next = &step;
        }
        // The first track with an unclaimed step decides, even if a later track has a lower one.
        if (next) return next;
    }
    return nullptr;
}

std::string GachaHelper::GetName(const Gacha& gacha) {
    return LocalizationKeys::GetGachaName(gacha.Id);
}
std::string GachaHelper::GetDescription(const Gacha& gacha) {
    return LocalizationKeys::GetGachaDescription(gacha.Id);
}

}  // namespace Ostrels
