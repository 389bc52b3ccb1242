#pragma once
#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "common/json/JsonNode.h"

namespace Ostrels {

// One line of a reward package as the game data has it. The odds that players see and the draws themselves both come
// from here.
struct PackageEntry {
    std::string Id;     // an item, "ItemGroups_<group>", or "<fragment>_<key>_<value>" for all that have this value
    std::string Group;  // one line of a group is drawn by weight; without a group the weight is a chance in percent
    int32_t Weight = 0;
    int32_t MinQty = 0;
    int32_t MaxQty = 0;  // 0 when the document names only the least

    // Throws when the quantity is no whole number: half a package is a wrong promise.
    void Deserialize(const Common::JsonNode& data);

    // The list of a fragment's items in the document; null when there is no such fragment.
    using FragmentFinder = std::function<const Common::JsonNode*(const std::string& fragment)>;
    // The items that the line stands for, each as likely as the others. What can't be found is reported to the log.
    std::vector<std::string> GetItemsIds(const FragmentFinder& findFragment) const;
};

}  // namespace Ostrels
