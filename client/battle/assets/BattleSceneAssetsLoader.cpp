#include "client/battle/assets/BattleSceneAssetsLoader.h"

#include <algorithm>
#include <map>
#include <set>

#include "client/GameCore.h"
#include "client/GameUINodes.h"
#include "client/match/session/BattleSimulation.h"
#include "client/state/gamedata/Extensions.h"
#include "client/state/gamedata/GameDataModule.h"
#include "client/state/session/InitialState.h"
#include "client/state/session/OnlineSession.h"
#include "engine/timeline/Timeline.h"
#include "engine/world/Template.h"
#include "engine/world/World.h"
#include "framework/core/modules/CoreSettings.h"
#include "framework/services/ConfigurationsManager.h"
#include "framework/ui/loading/LoadingScreenManager.h"
#include "simulation/battle/SimFrame.h"

namespace Ostrels {

namespace {

/// A family of assets: where one lies, and the id it is filed under.
struct Family {
    const char* Folder;
    const char* Ending;
    const char* Id;

    std::string AddressOf(const std::string& key) const { return Folder + key + Ending; }
    std::string IdOf(std::string_view key) const { return Id + std::string(key); }
};
constexpr Family Avatars{"Avatars/", ".png", "Avatars/"};
constexpr Family RankFrames{"RankFrames/", "_frame.png", "RankFrames/"};
constexpr Family Models{"Monsters/Battle/Models/", ".prefab", "Monsters/Battle/Models/"};
constexpr Family Portraits{"Monsters/Battle/Portraits/", ".prefab", "Monsters/Battle/Portraits/"};
constexpr Family MenuPortraits{"Monsters/Menu/Portraits/", ".png", "Monsters/Menu/Portraits/"};
constexpr Family SkillTimelines{"Timelines/Skills/", ".playable", "timelines/"};
constexpr Family SkillPortraits{"SkillsPortraits/", ".prefab", "skills_portraits/"};
constexpr Family AccessoryPortraits{"AccessoriesPortraits/", ".prefab", "accessories_portraits/"};
constexpr Family TamerModels{"Tamers/General/UIModels/", ".prefab", "Tamers/General/UIModels/"};
constexpr Family TamerSkills{"Tamers/Skills/Prefabs/", ".prefab", "Tamers/Skills/Prefabs/"};
constexpr Family TamerPortraits{"Tamers/Menu/Portraits/", ".png", "Tamers/Menu/Portraits/"};
constexpr Family Emotes{"Emotes/", ".prefab", "Emotes/"};

constexpr const char* DefaultKey = "default";
constexpr const char* RankTiers[] = {"novice",  "bronze", "silver",      "gold",    "platinum",
                                     "diamond", "master", "grandmaster", DefaultKey};
constexpr const char* ActionCards[] = {"card_rest", "card_switch"};

/// Names each asset once.
class References {
public:
    void Add(const Family& family, const std::string& key, CustomAssetReferenceType type) {
        AddAs(family, key, key, type);
    }
    void AddAs(const Family& family, const std::string& key, const std::string& id, CustomAssetReferenceType type) {
        if (!_known.insert(family.AddressOf(key)).second) return;
        _list.push_back(std::make_shared<GUIDReference>(family.AddressOf(key), family.IdOf(id), "", type));
    }
    void AddObject(const Family& family, const std::string& key) { Add(family, key, CustomAssetReferenceType::None); }
    void AddSprite(const Family& family, const std::string& key) { Add(family, key, CustomAssetReferenceType::Sprite); }
    AssetsLoader::References Take() { return std::move(_list); }

    void AddLabel(const char* label, const char* prefix, CustomAssetReferenceType type) {
        _list.push_back(std::make_shared<LabelStringReference>(label, prefix, type));
    }

private:
    std::set<std::string> _known;
    AssetsLoader::References _list;
};

void AddSkill(References& references, const std::string& skill) {
    references.AddObject(SkillTimelines, skill);
    references.AddObject(SkillPortraits, skill);
}

void AddCreature(References& references, const BattleSetup::SimMonster& monster) {
    references.AddObject(Models, MonsterExt::GetModelId(monster));
    references.AddObject(Portraits, MonsterExt::GetPortraitId(monster));
    if (!monster.Id.empty()) references.AddSprite(MenuPortraits, MonsterExt::GetPortraitId(monster));
    for (const std::string& skill : monster.Skills) AddSkill(references, skill);
    for (const std::string& accessory : monster.Accessories)
        if (!accessory.empty()) references.AddObject(AccessoryPortraits, accessory);
}

void AddPlayer(References& references, const BattleSetup::SimUser& user) {
    for (const BattleSetup::SimMonster& monster : user.Monsters) AddCreature(references, monster);
    if (const TamerData* tamer = GameDataModule::FindItem<TamersData>(user.Tamer.Id))
        references.AddObject(TamerModels, tamer->Id());
    if (!user.Tamer.Id.empty()) references.AddSprite(TamerPortraits, user.Tamer.Id);
    if (!user.SkillId.empty()) references.AddObject(TamerSkills, user.SkillId);
}

/// What every battle has, whoever fights.
void AddCommon(References& references) {
    const GameDataModule* data = GameCore::GameData();
    if (const ItemsData* items = data ? data->Items() : nullptr) {
        for (const auto& item : items->Items())
            if (item->Category == "Avatars") references.AddSprite(Avatars, item->Id());
    }
    references.AddSprite(Avatars, DefaultKey);
    for (const char* tier : RankTiers) references.AddSprite(RankFrames, tier);
    for (const char* card : ActionCards) AddSkill(references, card);
    references.AddSprite(TamerPortraits, DefaultKey);
    if (const EmotesData* emotes = data ? data->Emotes() : nullptr) {
        int index = 0;
        for (const auto& emote : emotes->Items())
            references.AddAs(Emotes, emote->Id(), std::to_string(index++), CustomAssetReferenceType::None);
    }
    references.AddLabel("battle_timeline", "timelines", CustomAssetReferenceType::Timeline);
}

bool MayPlay() {
    const OnlineSession* session = GameCore::OnlineSession();
    return (Core::Settings() && Core::Settings()->OfflineMode()) || (session && session->IsUserLogged());
}

}  // namespace

std::vector<ModuleType> BattleSceneAssetsLoader::InternalGetDependencies() {
    return {typeid(InitialState)};
}

std::vector<int32_t> BattleSceneAssetsLoader::GetSceneTags() {
    std::shared_ptr<const GameUINodes> nodes;
    if (Core::Configurations() && Core::Configurations()->TryGetConfiguration(nodes)) return {nodes->BattleSceneTag};
    return {};
}

Engine::Task<AssetsLoader::References> BattleSceneAssetsLoader::GetSceneAssets(Engine::CancellationToken token) {
    const BattleSimulation* battle = GameCore::BattleSimulation();
    SimFrame* frame = nullptr;
    while (!battle || !battle->TryGetFrame(frame, true)) {
        co_await Core::World()->Tasks().NextFrame();
        token.ThrowIfCancelled();
        if (!MayPlay()) co_return AssetsLoader::References();
        battle = GameCore::BattleSimulation();
    }
    References references;
    AddCommon(references);
    if (const auto& setup = frame->Config().BattleSetup) {
        for (const BattleSetup::SimTeam& team : setup->Teams)
            for (const BattleSetup::SimUser& user : team.Users) AddPlayer(references, user);
    }
    if (Core::LoadingScreen()) Core::LoadingScreen()->RemoveLoadingObject(this, 0);
    co_return references.Take();
}

// --- What was loaded ---

template <class T>
bool BattleSceneAssetsLoader::TryGet(const std::string& id, std::shared_ptr<const T>& asset) const {
    return AssetsLoader().TryGetAsset(id, asset);
}

bool BattleSceneAssetsLoader::TryGetMonster(std::string_view modelId, TemplatePtr& asset) const {
    return TryGet(Models.IdOf(modelId), asset);
}
bool BattleSceneAssetsLoader::TryGetMonsterPortrait(std::string_view portraitId, TemplatePtr& asset) const {
    return TryGet(Portraits.IdOf(portraitId), asset);
}
bool BattleSceneAssetsLoader::TryGetMonsterPortraitSprite(std::string_view portraitId,
                                                          Engine::SpriteRef& sprite) const {
    return TryGet(MenuPortraits.IdOf(portraitId), sprite);
}
bool BattleSceneAssetsLoader::TryGetTimeline(std::string_view key,
                                             std::shared_ptr<const Engine::Timeline>& asset) const {
    return TryGet(SkillTimelines.IdOf(key), asset);
}
bool BattleSceneAssetsLoader::TryGetSkillPortrait(std::string_view skill, TemplatePtr& asset) const {
    return TryGet(SkillPortraits.IdOf(skill), asset);
}
bool BattleSceneAssetsLoader::TryGetAccessoryPortrait(std::string_view accessory, TemplatePtr& asset) const {
    return TryGet(AccessoryPortraits.IdOf(accessory), asset);
}
bool BattleSceneAssetsLoader::TryGetTamerUIModel(std::string_view tamer, TemplatePtr& asset) const {
    return TryGet(TamerModels.IdOf(tamer), asset);
}
bool BattleSceneAssetsLoader::TryGetTamerSkill(std::string_view tamerSkill, TemplatePtr& asset) const {
    return TryGet(TamerSkills.IdOf(tamerSkill), asset);
}
bool BattleSceneAssetsLoader::TryGetTamerPortraitSprite(std::string_view tamer, Engine::SpriteRef& sprite) const {
    return TryGet(TamerPortraits.IdOf(tamer), sprite);
}
bool BattleSceneAssetsLoader::TryGetEmote(int32_t emoteIndex, TemplatePtr& asset) const {
    return TryGet(Emotes.IdOf(std::to_string(emoteIndex)), asset);
}
bool BattleSceneAssetsLoader::TryGetAvatar(std::string_view avatar, Engine::SpriteRef& sprite) const {
    if (TryGet(Avatars.IdOf(avatar), sprite)) return true;
    Logger::LogWarning("Failed to find avatar sprite for '" + std::string(avatar) + "'");
    return false;
}
bool BattleSceneAssetsLoader::TryGetRankFrame(std::string_view tier, Engine::SpriteRef& sprite) const {
    if (TryGet(RankFrames.IdOf(tier), sprite)) return true;
    Logger::LogWarning("Failed to find rank frame sprite for '" + std::string(tier) + "'");
    return false;
}

}  // namespace Ostrels
