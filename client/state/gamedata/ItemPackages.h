// Reward packages: what a purchase, a draw or a step of a battle pass gives, and with which odds.
#pragma once
#include <string>
#include <vector>

#include "client/state/gamedata/ClientFragments.h"
#include "simulation/data/RewardPackage.h"

namespace Ostrels {

class ItemPackageData final : public ItemWithDefault<ItemPackageData> {
public:
    /// One item that a group may give.
    struct Content {
        std::string ItemId;
        std::string ItemGroupId;  // the entry of the document that it comes from
        double Weight = 0;
        double GroupWeight = 0;
        int32_t Quantity = 0;

        /// In percent.
        double Probability() const { return GroupWeight == 0 ? 0 : 100 * Weight / GroupWeight; }
        /// A blank one while the game data is loading and for an unknown item.
        const Ostrels::ItemData& ItemData() const;
    };
    /// Gives one of its contents. The contents of an ungrouped entry carry their chance in percent as weight.
    struct Group {
        std::string Id;
        bool IsUngrouped = false;
        int32_t MinQty = 0;
        int32_t MaxQty = 0;
        double TotalWeight = 0;
        std::vector<Content> Contents;

        bool HasMinMaxQty() const { return MinQty != MaxQty; }
        void AddContents(const std::vector<std::string>& itemsIds, const std::string& itemGroupId, double weight);
    };

    std::string Asset;
    std::vector<Group> Groups;

    /// The package in the running game; a blank one while the game data is loading and for an unknown id.
    static const ItemPackageData& Get(std::string_view id);
    /// Null unless the package is a single item.
    const Content* OnlyContent() const;
    /// How much the package gives when it is nothing but one currency; 0 for any other.
    int32_t CurrencyQuantity() const;

    /// Of the package, else of its only item.
    std::string Name() const;
    std::string Description() const;

private:
    friend class ItemPackagesData;

    void ItemDeserialize(const Common::JsonNode& data) override;
    void MakeGroups(const GameData& gameData);
    Group& GroupOf(const PackageEntry& entry);

    std::vector<PackageEntry> _entries;
};

class ItemPackagesData final : public GameDataFragment<ItemPackageData> {
public:
    void Connect(const GameData& gameData) override;

private:
    std::string_view GetFragmentName() const override { return "ItemPackages"; }
};

}  // namespace Ostrels
