// Where the pictures and templates of creatures, players, skills and items lie, and under which ids loaders keep them.
#pragma once
#include <memory>
#include <set>
#include <string>
#include <string_view>

#include "framework/ui/loaders/AssetsLoader.h"

namespace Ostrels {

// Turns a key into the address of a file and into the id under which the loaded asset is kept. The
// two may differ: for SkillTimelines the key "x" gives the address "Timelines/Skills/x.playable"
// and the id "timelines/x".
struct AssetFamily {
    const char* Folder;
    const char* Ending;
    const char* Id;

    // Plain joining without a separator, so Folder must end with its slash or with the start of
    // the file name: Lootboxes turns "rare" into "Lootbox/lootbox_rare.png".
    std::string AddressOf(const std::string& key) const { return Folder + key + Ending; }
    std::string IdOf(std::string_view key) const { return Id + std::string(key); }
};

namespace AssetFamilies {

// Stands in where there is no particular id, as for a tamer model without a tamer.
inline constexpr const char* DefaultKey = "default";
inline constexpr const char* RankTiers[] = {"novice",   "bronze",  "silver", "gold",
                                            "platinum", "diamond", "master", "grandmaster"};
inline constexpr const char* ActionCards[] = {"card_rest", "card_switch"};

inline constexpr AssetFamily Avatars{"Avatars/", ".png", "Avatars/"};
inline constexpr AssetFamily RankFrames{"RankFrames/", "_frame.png", "RankFrames/"};
inline constexpr AssetFamily RankIcons{"RankFrames/icons/", "_icon.png", "RankFrames/icons/"};
inline constexpr AssetFamily MonsterModels{"Monsters/Battle/Models/", ".prefab", "Monsters/Battle/Models/"};
inline constexpr AssetFamily MonsterPortraits{"Monsters/Battle/Portraits/", ".prefab", "Monsters/Battle/Portraits/"};
// Shares its folder with MonsterPortraits; only the ending tells the picture from the template.
// The empty id prefix keeps it under the bare key.
inline constexpr AssetFamily MonsterPictures{"Monsters/Battle/Portraits/", ".png", ""};
inline constexpr AssetFamily MonsterMenuPortraits{"Monsters/Menu/Portraits/", ".png", "Monsters/Menu/Portraits/"};
// Also kept under the bare key, so a creature's model and its picture from MonsterPictures have
// the same id.
inline constexpr AssetFamily MonsterUIModels{"Monsters/General/UIModels/", ".prefab", ""};
inline constexpr AssetFamily SkillTimelines{"Timelines/Skills/", ".playable", "timelines/"};
inline constexpr AssetFamily SkillPortraits{"SkillsPortraits/", ".prefab", "skills_portraits/"};
inline constexpr AssetFamily AccessoryPortraits{"AccessoriesPortraits/", ".prefab", "accessories_portraits/"};
inline constexpr AssetFamily TamerUIModels{"Tamers/General/UIModels/", ".prefab", "Tamers/General/UIModels/"};
inline constexpr AssetFamily TamerPortraits{"Tamers/Menu/Portraits/", ".png", "Tamers/Menu/Portraits/"};
inline constexpr AssetFamily TamerSkills{"Tamers/Skills/Prefabs/", ".prefab", "Tamers/Skills/Prefabs/"};
inline constexpr AssetFamily TamerSkillPictures{"Tamers/Skills/Png/", ".png", "Tamers/Skills/Png/"};
inline constexpr AssetFamily Emotes{"Emotes/", ".prefab", "Emotes/"};
inline constexpr AssetFamily Lootboxes{"Lootbox/lootbox_", ".png", "Lootbox/lootbox_"};
inline constexpr AssetFamily BattleRewards{"ItemRewards/ItemReward_", "_icon.png", ""};
inline constexpr AssetFamily RewardBackgrounds{"Sprites/General/Rewards/Backgrounds/", ".png", "background_"};
inline constexpr AssetFamily CarouselItems{"Menu/Carousel/", ".prefab", "Menu/Carousel/"};

}  // namespace AssetFamilies

/// What a loader shall load. Names each address once.
class AssetReferenceList {
public:
    // Only the address decides whether an entry is new. When it comes again with another id,
    // prefix or type, the first entry stays and the later one is dropped.
    void Add(const std::string& address, const std::string& id, const std::string& prefix,
             CustomAssetReferenceType type) {
        if (_known.insert(address).second) _list.push_back(std::make_shared<GUIDReference>(address, id, prefix, type));
    }
    void AddObject(const AssetFamily& family, const std::string& key) {
        Add(family.AddressOf(key), family.IdOf(key), "", CustomAssetReferenceType::None);
    }
    // Differs from AddObject only in the type, which makes the asset a picture instead of a
    // template.
    void AddSprite(const AssetFamily& family, const std::string& key) {
        Add(family.AddressOf(key), family.IdOf(key), "", CustomAssetReferenceType::Sprite);
    }
    // Labels bypass the set of known addresses, so the same label added twice is listed twice.
    void AddLabel(const char* label, const char* prefix, CustomAssetReferenceType type) {
        _list.push_back(std::make_shared<LabelStringReference>(label, prefix, type));
    }
    // Meant as the last call: the list is moved out, but the known addresses stay, so adding one
    // of them again would have no effect.
    AssetsLoader::References Take() { return std::move(_list); }

private:
    std::set<std::string> _known;
    AssetsLoader::References _list;
};

}  // namespace Ostrels
