#include "client/api/helpers/RankHelper.h"

#include <algorithm>

#include "client/LocalizationKeys.h"
#include "client/state/gamedata/GameDataModule.h"

namespace Ostrels {
namespace {

std::string ToLower(std::string text) {
    std::ranges::transform(text, text.begin(), [](char c) { return c >= 'A' && c <= 'Z' ? char(c - 'A' + 'a') : c; });
    return text;
}

}  // namespace

Range RankHelper::GetDivisionMilestones(const std::string& rankId) {
    const RankData* rank = GameDataModule::FindItem<RanksData>(rankId);
    return {0, rank ? std::max(rank->DivisionPointsCap, 0) : 0};
}

std::string RankHelper::GetDivisionRoman(int32_t division) {
    return division >= 1 && division <= 3 ? std::string(static_cast<size_t>(division), 'I') : "";
}

std::string RankHelper::GetLocalizedRankName(const std::string& rank) {
    return rank.empty() ? "" : LocalizationKeys::GetRankTranslation(ToLower(rank));
}

std::string RankHelper::GetRankFrameKey(const std::string& rank) {
    return rank.empty() ? "novice" : ToLower(rank);
}

}  // namespace Ostrels
