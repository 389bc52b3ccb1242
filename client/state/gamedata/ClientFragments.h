// What the menus need of the game data: items, offers, draws, skins, ranks, links and timings. Reward packages are in
// ItemPackages.h.
#pragma once
#include <string>
#include <unordered_map>
#include <vector>

#include "simulation/data/GameDataFragment.h"

namespace Ostrels {

/// An item with a blank one to stand in for those that are missing.
template <class T>
class ItemWithDefault : public GameDataFragmentItem {
public:
    static const T& Default() {
        static const T blank;
        return blank;
    }
};

/// The pictures of a thing, by its key.
class AssetData final : public GameDataFragmentItem {
public:
    // Paths in the catalogue; empty for none.
    std::string IconPath;
    std::string PreviewPath;
    std::string Background;

private:
    void ItemDeserialize(const Common::JsonNode& data) override;
};
class AssetsData final : public GameDataFragment<AssetData> {
    std::string_view GetFragmentName() const override { return "Assets"; }
};

struct CarouselStep {
    std::string Template;
    std::string Url;
    int32_t Screen = 0;  // tag of a link of the navigation

    bool HasTemplate() const { return !Template.empty(); }
    bool HasUrl() const { return !Url.empty(); }
    bool HasScreen() const { return Screen != 0; }
    void Deserialize(const Common::JsonNode& data);
};
class CarouselData final : public ItemWithDefault<CarouselData> {
public:
    std::vector<CarouselStep> Steps;

private:
    void ItemDeserialize(const Common::JsonNode& data) override;
};
class CarouselsData final : public GameDataFragment<CarouselData> {
    std::string_view GetFragmentName() const override { return "Carousels"; }
};

class GachaData final : public GameDataFragmentItem {
public:
    std::string Banner;
    std::string Background;
    std::string HighlightCover;
    std::string PackageId;  // what can be drawn
    std::vector<std::string> MilestonesIds;
    bool CanDrawMultiple = true;

private:
    void ItemDeserialize(const Common::JsonNode& data) override;
};
class GachasData final : public GameDataFragment<GachaData> {
    std::string_view GetFragmentName() const override { return "Gachas"; }
};

/// A named list of items.
class ItemGroupData final : public GameDataFragmentItem {
public:
    std::vector<std::string> Items;

private:
    void ItemDeserialize(const Common::JsonNode& data) override;
};
class ItemGroupsData final : public GameDataFragment<ItemGroupData> {
    std::string_view GetFragmentName() const override { return "ItemGroups"; }
};

/// What can lie in an inventory.
class ItemData final : public ItemWithDefault<ItemData> {
public:
    std::string Category;
    bool Consumable = false;  // stacks
    bool Unique = false;
    std::string Asset;
    std::string Rarity;

    std::string GetName() const;
    /// "3 Lantern Tickets".
    std::string GetAmount(int64_t amount) const;
    std::string GetDescription() const;

private:
    void ItemDeserialize(const Common::JsonNode& data) override;
};
class ItemsData final : public GameDataFragment<ItemData> {
    std::string_view GetFragmentName() const override { return "Items"; }
};

class LinkData final : public ItemWithDefault<LinkData> {
public:
    std::string Url;

private:
    void ItemDeserialize(const Common::JsonNode& data) override;
};
class LinksData final : public GameDataFragment<LinkData> {
    std::string_view GetFragmentName() const override { return "Links"; }
};

class MissionConfigData final : public ItemWithDefault<MissionConfigData> {
public:
    int32_t DailyMissions = 0;
    int32_t RequiredMissions = 0;
    std::string RewardId;

private:
    void ItemDeserialize(const Common::JsonNode& data) override;
};
class MissionConfigsData final : public GameDataFragment<MissionConfigData> {
    std::string_view GetFragmentName() const override { return "MissionsConfig"; }
};

/// The skins of the creature of the same id.
class MonsterSkinData final : public ItemWithDefault<MonsterSkinData> {
public:
    std::vector<std::string> Skins;

private:
    void ItemDeserialize(const Common::JsonNode& data) override;
};
class MonstersSkinsData final : public GameDataFragment<MonsterSkinData> {
public:
    /// Of all creatures, in the order of the document.
    const std::vector<std::string>& AllSkinsIds() const { return _allSkinsIds; }
    /// Null for an unknown creature.
    const std::vector<std::string>* GetSkinsByMonster(std::string_view monsterId) const;
    /// Whose skin it is; the first creature that lists it. False and a blank item for a skin of nobody.
    bool GetMonsterBySkinId(const std::string& skinId, const MonsterSkinData*& skinData) const;

private:
    std::string_view GetFragmentName() const override { return "MonstersSkins"; }
    void AfterInitialize() override;

    std::vector<std::string> _allSkinsIds;
    std::unordered_map<std::string, const MonsterSkinData*> _monsterBySkinsIds;
};

/// Times around matches.
class SimServerItemData final : public GameDataFragmentItem {
public:
    int32_t EmptyRoomTTL = 0;                 // milliseconds
    int32_t MatchmakingTimeout = 60;          // seconds
    int32_t MatchmakingTimeoutCooldown = 15;  // seconds

private:
    void ItemDeserialize(const Common::JsonNode& data) override;
};
class SimServerData final : public GameDataFragment<SimServerItemData> {
    std::string_view GetFragmentName() const override { return "SimulationServer"; }
};

class RankData final : public ItemWithDefault<RankData> {
public:
    int32_t Center = 0;
    int32_t Divisions = 0;
    int32_t DivisionPointsCap = 0;
    int32_t K = 0;
    int32_t Points = 0;
    int32_t PromotionProtection = 0;

private:
    void ItemDeserialize(const Common::JsonNode& data) override;
};
class RanksData final : public GameDataFragment<RankData> {
    std::string_view GetFragmentName() const override { return "Ranks"; }
};

/// What an item of that rarity turns into when the player has it already.
class RarityConversionData final : public ItemWithDefault<RarityConversionData> {
public:
    std::string Consumable;
    int32_t Qty = 0;

private:
    void ItemDeserialize(const Common::JsonNode& data) override;
};
class RaritiesConversionData final : public GameDataFragment<RarityConversionData> {
    std::string_view GetFragmentName() const override { return "RaritiesConversions"; }
};

class ShopData final : public ItemWithDefault<ShopData> {
public:
    std::vector<std::string> Packages;

private:
    void ItemDeserialize(const Common::JsonNode& data) override;
};
class ShopsData final : public GameDataFragment<ShopData> {
    std::string_view GetFragmentName() const override { return "Shops"; }
};

class ShopPackageData final : public GameDataFragmentItem {
public:
    std::string IAPProductId;  // in the platform's store; empty for offers paid with currencies of the game
    bool IsIAPProduct() const { return !IAPProductId.empty(); }

private:
    void ItemDeserialize(const Common::JsonNode& data) override;
};
class ShopPackagesData final : public GameDataFragment<ShopPackageData> {
    std::string_view GetFragmentName() const override { return "ShopPackages"; }
};

class SkinData final : public GameDataFragmentItem {
public:
    std::string Rarity;

private:
    void ItemDeserialize(const Common::JsonNode& data) override;
};
class SkinsData final : public GameDataFragment<SkinData> {
    std::string_view GetFragmentName() const override { return "Skins"; }
};

/// Give it to DataTypeClasses::Initialize.
void AddClientDataClasses(DataTypeClasses& classes);

}  // namespace Ostrels
