/*
 * Gathers the references that the menu, visual and item loaders ask for, adds those of battles and
 * single widgets, and looks each one up in the catalogue. The loaders supply their lists through
 * GetReferences, so the check follows them; OtherReferences is written by hand and has to be kept
 * in step with the code that loads those things.
 */
#include "client/assets/AssetCheck.h"

#include <set>

#include "client/assets/AssetFamilies.h"
#include "client/assets/ItemAssetsLoaders.h"
#include "client/assets/MenuAssetsLoader.h"
#include "client/state/gamedata/ClientFragments.h"
#include "engine/drawing/Sprite.h"
#include "engine/world/Template.h"
#include "simulation/data/ContentData.h"
#include "simulation/data/GameData.h"

namespace Ostrels {

using namespace AssetFamilies;

namespace {

// Empty when the game data has no such fragment, so that loops over the result add nothing.
template <class Fragment>
std::vector<std::string> IdsOf(const GameData& data) {
    std::vector<std::string> ids;
    if (const auto* const fragment = data.GetDataFragment<Fragment>())
        for (const auto& item : fragment->Items()) ids.push_back(item->Id());
    return ids;
}

/// What battles and single widgets load.
AssetsLoader::References OtherReferences(const GameData& data) {
    AssetReferenceList references;
    std::vector<std::string> creatures = IdsOf<MonstersData>(data);
    // Skins have models and portraits in the same folders as creatures, so their ids join the same
    // list.
    if (const auto* const skins = data.GetDataFragment<MonstersSkinsData>())
        creatures.insert(creatures.end(), skins->AllSkinsIds().begin(), skins->AllSkinsIds().end());
    for (const std::string& id : creatures) {
        // An id "x" needs four files: x.prefab under Models, Portraits and UIModels, and x.png
        // beside the battle portrait.
        for (const AssetFamily& family : {MonsterModels, MonsterPortraits, MonsterUIModels})
            references.AddObject(family, id);
        references.AddSprite(MonsterPictures, id);
    }
    for (const std::string& id : IdsOf<TamersData>(data)) references.AddObject(TamerUIModels, id);
    // Not an id from the game data: LoadTamerUIModel takes this key when the tamer id is empty.
    references.AddObject(TamerUIModels, DefaultKey);
    for (const std::string& id : IdsOf<TamerSkillsData>(data)) references.AddObject(TamerSkills, id);
    for (const std::string& id : IdsOf<EmotesData>(data)) references.AddObject(Emotes, id);
    references.AddSprite(RankFrames, DefaultKey);
    if (const auto* const items = data.GetDataFragment<ItemsData>()) {
        for (const auto& item : items->Items())
            if (item->Category == "Currencies") references.AddSprite(BattleRewards, item->Id());
    }
    for (const std::string& id : IdsOf<StatusesData>(data))
        references.Add("status_portraits/" + id, id, "", CustomAssetReferenceType::None);
    for (const char* const stat : {"attack", "defense", "speed", "hp", "sp"}) {
        // Names a picture inside an atlas: "attack" gives
        // "GeneralAtlas[general_stats_attack_icon]".
        references.Add("GeneralAtlas[general_stats_" + std::string(stat) + "_icon]", stat, "",
                       CustomAssetReferenceType::Sprite);
    }
    for (const char* const rarity : {"b", "a", "s", "sr"}) {
        references.Add("GeneralAtlas[general_rank_" + std::string(rarity) + "_icon]", rarity, "",
                       CustomAssetReferenceType::Sprite);
    }
    references.AddLabel("cards", "", CustomAssetReferenceType::None);
    return references.Take();
}

}  // namespace

std::vector<std::string> FindMissingAssets(const Engine::AssetCatalogue& assets, const GameData& data) {
    // An address that several loaders ask for is reported once, and the result comes out sorted.
    std::set<std::string> missing;
    for (const AssetsLoader::References& references :
         {MenuAssetsLoader::GetReferences(data), VisualAssetsLoader::GetReferences(data),
          ItemsTemplatesLoader::GetReferences(), OtherReferences(data)}) {
        for (const auto& reference : references) {
            const bool isSprite = reference->GetAssetType() == CustomAssetReferenceType::Sprite;
            // The lookup needs the type as well as the address. Whatever is not marked as a sprite
            // is looked up as a template.
            const std::type_index type = isSprite ? typeid(Engine::Sprite) : typeid(Engine::Template);
            if (!assets.Has(reference->GetReference(), type)) missing.insert(reference->GetReference());
        }
    }
    return {missing.begin(), missing.end()};
}

}  // namespace Ostrels
