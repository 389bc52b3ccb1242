/*
 * Collects references to the menu's pictures from game data and a few fixed key lists, loads them
 * together and answers lookups by key. Families such as Avatars serve both GetReferences and the
 * lookups, so the two sides have to change together. LoadAssets starts when the module awakes; its
 * callback ends the loading state and then raises OnAssetsLoaded. Sprite lookups pass through
 * LogMiss, which shares the set _told between them, while template lookups return their result
 * without a log.
 */
#include "client/assets/MenuAssetsLoader.h"

#include "client/assets/AssetFamilies.h"
#include "client/state/gamedata/GameDataModule.h"
#include "engine/world/Template.h"
#include "framework/services/Logger.h"

namespace Ostrels {

using namespace AssetFamilies;

namespace {

// Calls use with the id of each item in one kind of game data. A fragment that is absent counts as
// empty.
template <class Fragment, class Use>
void ForEachId(const GameData& data, Use&& use) {
    if (const auto* fragment = data.GetDataFragment<Fragment>())
        for (const auto& item : fragment->Items()) use(item->Id());
}

void AddCarousels(AssetReferenceList& references, const GameData& data) {
    const auto* carousels = data.GetDataFragment<CarouselsData>();
    if (!carousels) return;
    for (const auto& carousel : carousels->Items())
        for (const CarouselStep& step : carousel->Steps)
            if (step.HasTemplate()) references.AddObject(CarouselItems, step.Template);
}

void AddBackgrounds(AssetReferenceList& references, const GameData& data) {
    const auto* assets = data.GetDataFragment<AssetsData>();
    if (!assets) return;
    for (const auto& item : assets->Items()) {
        if (item->Background.empty()) continue;
        references.AddSprite(RewardBackgrounds, item->Background);
        // A background "forest" also registers "forest_extended", which TryGetRewardBackground
        // asks for when isExtended is set.
        references.AddSprite(RewardBackgrounds, item->Background + "_extended");
    }
}

// How a gap is reported: a warning for avatars, rank pictures and backgrounds, an error for
// monsters, lootboxes, tamers and their skills.
enum class Miss { Warning, Error };

/// Screens ask each frame until a picture is there, so each one is told once.
bool LogMiss(bool isFound, std::set<std::string>& told, Miss miss, const char* what, const std::string& key) {
    // The insert runs only for a miss, because a found sprite ends the test first. The entry joins
    // kind and key, so a missing avatar and a missing rank icon with the same key are both logged.
    // A repeated miss finds its entry, skips the log and still returns false.
    if (isFound || !told.insert(what + key).second) return isFound;
    const std::string text = std::string("Failed to find ") + what + " sprite for '" + key + "'";
    miss == Miss::Error ? Logger::LogError(text) : Logger::LogWarning(text);
    return false;
}

}  // namespace

AssetsLoader::References MenuAssetsLoader::GetReferences(const GameData& data) {
    AssetReferenceList references;
    if (const auto* items = data.GetDataFragment<ItemsData>()) {
        for (const auto& item : items->Items())
            if (item->Category == "Avatars") references.AddSprite(Avatars, item->Id());
    }
    // Not tied to an item, so the default avatar is registered even when there is no ItemsData.
    references.AddSprite(Avatars, DefaultKey);
    for (const char* tier : RankTiers) references.AddSprite(RankFrames, tier);
    for (const char* tier : RankTiers) references.AddSprite(RankIcons, tier);
    // Creatures and skins go into one family, which lets a single lookup serve both. Their ids
    // must differ for each to have its own portrait.
    const auto addPortrait = [&](const std::string& id) { references.AddSprite(MonsterMenuPortraits, id); };
    ForEachId<MonstersData>(data, addPortrait);
    if (const auto* skins = data.GetDataFragment<MonstersSkinsData>())
        for (const std::string& skin : skins->AllSkinsIds()) addPortrait(skin);
    // A fixed list: a rarity that is not named here gets no reference from this method.
    for (const char* rarity : {"a", "s", "sr"}) references.AddSprite(Lootboxes, rarity);
    ForEachId<AccessoriesData>(data, [&](const std::string& id) { references.AddObject(AccessoryPortraits, id); });
    ForEachId<TamersData>(data, [&](const std::string& id) { references.AddSprite(TamerPortraits, id); });
    references.AddSprite(TamerPortraits, DefaultKey);
    ForEachId<TamerSkillsData>(data, [&](const std::string& id) { references.AddSprite(TamerSkillPictures, id); });
    ForEachId<SkillsData>(data, [&](const std::string& id) { references.AddObject(SkillPortraits, id); });
    // Action cards join the family of the skills, so TryGetSkillPortrait finds them in the same
    // way.
    for (const char* card : ActionCards) references.AddObject(SkillPortraits, card);
    AddBackgrounds(references, data);
    AddCarousels(references, data);
    return references.Take();
}

void MenuAssetsLoader::LoadAssets() {
    const GameDataModule* module = Core::GetModule<GameDataModule>();
    // Without game data there is nothing to list. The method then returns before the loading flag
    // is set, and OnAssetsLoaded is not raised.
    if (!module || !module->Data()) return;
    _isLoading = true;
    _loader.Load(
        GetReferences(*module->Data()),
        [this] {
            // Cleared before the event, so a listener that checks IsLoading sees the load as
            // finished.
            _isLoading = false;
            OnAssetsLoaded.Raise();
        },
        "TeamSelectionAssetsLoader");
}

void MenuAssetsLoader::Dispose() {
    _loader.Dispose();
    _isLoading = false;
}

bool MenuAssetsLoader::TryGetAvatar(const std::string& avatarKey, Engine::SpriteRef& sprite) const {
    return LogMiss(_loader.TryGetAsset(Avatars.IdOf(avatarKey), sprite), _told, Miss::Warning, "avatar", avatarKey);
}
bool MenuAssetsLoader::TryGetRankFrame(const std::string& rankKey, Engine::SpriteRef& sprite) const {
    return LogMiss(_loader.TryGetAsset(RankFrames.IdOf(rankKey), sprite), _told, Miss::Warning, "rank frame", rankKey);
}
bool MenuAssetsLoader::TryGetRankIcon(const std::string& rankKey, Engine::SpriteRef& sprite) const {
    return LogMiss(_loader.TryGetAsset(RankIcons.IdOf(rankKey), sprite), _told, Miss::Warning, "rank icon", rankKey);
}
bool MenuAssetsLoader::TryGetMonsterPortraitSprite(const std::string& monsterKey, Engine::SpriteRef& sprite) const {
    return LogMiss(_loader.TryGetAsset(MonsterMenuPortraits.IdOf(monsterKey), sprite), _told, Miss::Error,
                   "monster portrait", monsterKey);
}
bool MenuAssetsLoader::TryGetMonsterPortrait(const std::string& monsterKey, TemplatePtr& asset) const {
    return _loader.TryGetAsset("Monsters/Portraits/" + monsterKey, asset);
}
bool MenuAssetsLoader::TryGetLootboxSprite(const std::string& rarity, Engine::SpriteRef& sprite) const {
    return LogMiss(_loader.TryGetAsset(Lootboxes.IdOf(rarity), sprite), _told, Miss::Error, "lootbox portrait",
                   "lootbox_" + NormalizedAssetName(rarity));
}
bool MenuAssetsLoader::TryGetAccessoryPortrait(const std::string& accessoryKey, TemplatePtr& asset) const {
    return _loader.TryGetAsset(AccessoryPortraits.IdOf(accessoryKey), asset);
}
bool MenuAssetsLoader::TryGetTamerPortraitSprite(const std::string& tamerKey, Engine::SpriteRef& sprite) const {
    return LogMiss(_loader.TryGetAsset(TamerPortraits.IdOf(tamerKey), sprite), _told, Miss::Error, "tamer portrait",
                   tamerKey);
}
bool MenuAssetsLoader::TryGetTamerSkillSprite(const std::string& skillKey, Engine::SpriteRef& sprite) const {
    return LogMiss(_loader.TryGetAsset(TamerSkillPictures.IdOf(skillKey), sprite), _told, Miss::Error, "tamer portrait",
                   skillKey);
}
bool MenuAssetsLoader::TryGetSkillPortrait(const std::string& skillKey, TemplatePtr& asset) const {
    return _loader.TryGetAsset(SkillPortraits.IdOf(skillKey), asset);
}
bool MenuAssetsLoader::TryGetRewardBackground(const std::string& backgroundKey, Engine::SpriteRef& sprite,
                                              bool isExtended) const {
    // The suffix must stay equal to the one in AddBackgrounds. The whole id is logged, so the
    // plain and the extended picture of one key are reported separately.
    const std::string id = RewardBackgrounds.IdOf(backgroundKey) + (isExtended ? "_extended" : "");
    return LogMiss(_loader.TryGetAsset(id, sprite), _told, Miss::Warning, "reward background", id);
}
bool MenuAssetsLoader::TryGetCarouselItem(const std::string& templateName, TemplatePtr& asset) const {
    return _loader.TryGetAsset(CarouselItems.IdOf(templateName), asset);
}

}  // namespace Ostrels
