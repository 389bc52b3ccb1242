/*
 * Turns a package into a list of tabs that show what can come out of it. The package arrives as a
 * pointer in the custom data, and AnalyzeItemPackage first sorts its groups: ungrouped contents
 * are poured together, the others are counted by family. After that one tab is made for the
 * ungrouped contents, if there are some, and one for each family.
 */
#include "client/menu/shop/ItemPackageInfoUI.h"

#include <algorithm>

#include "client/LocalizationKeys.h"
#include "engine/world/World.h"
#include "framework/core/objects/ObjectsUtils.h"
#include "framework/services/Logger.h"

namespace Ostrels {
namespace {

struct Family {
    std::string Id;
    int Groups;
    // Points into the package, so a Family must not outlive it.
    const PackageContents* Contents;  // of the first group
};

bool IsWholeNumber(std::string_view text) {
    return !text.empty() && std::ranges::all_of(text, [](char c) { return c >= '0' && c <= '9'; });
}

}  // namespace

void ItemPackageInfoUI::OnUIUpdateCustomData(std::any& customData) {
    // The cast matches the exact type only: the sender has to store a pointer to a const
    // ItemPackageData, not the package itself.
    const auto* const package = std::any_cast<const ItemPackageData*>(&customData);
    if (!package || !*package) {
        Logger::LogError(std::string("Incorrect item data: '") + customData.type().name() + "'");
        return;
    }
    _title->SetText((*package)->Name());
    AnalyzeItemPackage(**package);
}

void ItemPackageInfoUI::AnalyzeItemPackage(const ItemPackageData& package) {
    ObjectsUtils::DestroyAllChildrenImmediate(*_itemPackageOddsContainer);
    PackageContents ungrouped;
    std::vector<Family> families;
    for (const ItemPackageData::Group& group : package.Groups) {
        if (group.IsUngrouped) {
            ungrouped.insert(ungrouped.end(), group.Contents.begin(), group.Contents.end());
            continue;
        }
        const std::string id = GetGroupFamily(group.Id);
        const auto known = std::ranges::find(families, id, &Family::Id);
        if (known == families.end()) {
            families.push_back({id, 1, &group.Contents});
        } else {
            // Only the count grows, as the first group's contents stand for the family: "weapon_1"
            // and "weapon_2" become one tab with an amount of 2.
            ++known->Groups;
        }
    }
    if (!ungrouped.empty()) AddTab(LocalizationKeys::GetItemPackageTranslation("get_many_from"), ungrouped);
    for (const Family& family : families) {
        AddTab(
            LocalizationKeys::GetItemPackageTranslation("get_amount_from", {"AMOUNT", std::to_string(family.Groups)}),
            *family.Contents);
    }
}

void ItemPackageInfoUI::AddTab(const std::string& title, const PackageContents& contents) {
    ItemPackageOddsTabs* const tab = GetWorld().Instantiate(_itemPackageOddsTabs, _itemPackageOddsContainer.Get());
    tab->Owner().SetActive(true);
    tab->Setup(title, contents);
}

std::string ItemPackageInfoUI::GetGroupFamily(const std::string& groupId) {
    const size_t end = groupId.rfind('_');
    // "weapon_rare" and "weapon_" keep their full id because no whole number follows the
    // underscore, and "_2" keeps it because nothing would be left before it.
    const bool isNumbered = end != std::string::npos && end > 0 && IsWholeNumber(groupId.substr(end + 1));
    return isNumbered ? groupId.substr(0, end) : groupId;
}

}  // namespace Ostrels
