// The chances of a draw as the player reads them.
#pragma once
#include <string>
#include <vector>

#include "client/state/gamedata/ItemPackages.h"

namespace Ostrels::GachaOdds {

/// All that a draw may give of one kind and rarity.
struct Pair {
    std::string Category;
    std::string Rarity;
    std::vector<ItemPackageData::Content> Contents;  // the likeliest first

    /// In percent.
    double Probability() const;
};

/// What the player wants most comes first.
std::vector<Pair> Of(const ItemPackageData& package);

std::string GetDisplayCategory(const std::string& category);
// The place among others; what is unknown comes last.
int32_t GetCategoryOrder(const std::string& category);
int32_t GetRarityOrder(const std::string& rarity);

}  // namespace Ostrels::GachaOdds
