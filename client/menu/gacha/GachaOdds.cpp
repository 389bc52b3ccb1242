/*
 * Turns an item package into the rows of an odds table. The contents of all groups are gathered
 * into one pair for each category and rarity, the pairs are sorted by two fixed orders, and the
 * contents of a pair go from the likeliest down. Both sorts are stable, so ties keep the order of
 * the package.
 */
#include "client/menu/gacha/GachaOdds.h"

#include <algorithm>
#include <numeric>

#include "client/LocalizationKeys.h"

namespace Ostrels {
namespace {

// Has to stay larger than any index of the tables below, the largest of which is 4.
constexpr int32_t Last = 99;

constexpr const char* Categories[] = {"Tamers", "Skills", "Accessories", "TamerSkills", "Currencies"};
// The position is the rank, and a smaller one is better. GachaUI relies on this too when it picks
// the film for the best reward.
constexpr const char* Rarities[] = {"SR", "S", "A", "B"};

template <size_t Size>
int32_t OrderOf(const std::string& key, const char* const (&order)[Size]) {
    // "A" among the rarities gives 2; a key that isn't listed gives 99.
    const auto found = std::ranges::find(order, key);
    return found == std::end(order) ? Last : static_cast<int32_t>(found - order);
}

}  // namespace

double GachaOdds::Pair::Probability() const {
    // The start value is 0.0 because the sum takes its type; an integer 0 would cut off the
    // fraction at each step.
    return std::accumulate(Contents.begin(), Contents.end(), 0.0,
                           [](double sum, const auto& content) { return sum + content.Probability(); });
}

std::vector<GachaOdds::Pair> GachaOdds::Of(const ItemPackageData& package) {
    std::vector<Pair> pairs;
    for (const ItemPackageData::Group& group : package.Groups) {
        for (const ItemPackageData::Content& content : group.Contents) {
            const ItemData& item = content.ItemData();
            auto pair = std::ranges::find_if(pairs, [&](const Pair& other) {
                return other.Category == item.Category && other.Rarity == item.Rarity;
            });
            // insert returns the place of the new pair, so the next line works for old and new
            // pairs alike. Growing the vector can invalidate iterators, which is why the pair is
            // looked up again for each content.
            if (pair == pairs.end()) pair = pairs.insert(pair, {item.Category, item.Rarity, {}});
            pair->Contents.push_back(content);
        }
    }
    std::ranges::stable_sort(pairs, {}, [](const Pair& pair) {
        // Category decides first: a Tamers pair of rarity B (0, 3) stands before a Skills pair of
        // rarity SR (1, 0).
        return std::pair(GetCategoryOrder(pair.Category), GetRarityOrder(pair.Rarity));
    });
    for (Pair& pair : pairs) {
        std::ranges::stable_sort(pair.Contents, std::greater(), &ItemPackageData::Content::Probability);
    }
    return pairs;
}

std::string GachaOdds::GetDisplayCategory(const std::string& category) {
    // An empty text falls back to the raw category, so a category without a translation still has
    // a heading.
    const std::string shown = LocalizationKeys::GetGachaTranslation("odds_" + category, false);
    return shown.empty() ? category : shown;
}
int32_t GachaOdds::GetCategoryOrder(const std::string& category) {
    return OrderOf(category, Categories);
}
int32_t GachaOdds::GetRarityOrder(const std::string& rarity) {
    return OrderOf(rarity, Rarities);
}

}  // namespace Ostrels
