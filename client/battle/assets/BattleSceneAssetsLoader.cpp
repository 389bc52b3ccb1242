/*
 * Gathers what a battle scene has to load and afterwards hands the loaded assets out by id.
 * GetSceneAssets waits frame by frame until the simulation can give a frame, then collects the
 * common assets and those of the users in that frame's setup. The Add helpers file references
 * under a family from AssetFamilies, and the TryGet methods form their ids with the same families,
 * so both sides have to agree on family and key.
 */
#include "client/battle/assets/BattleSceneAssetsLoader.h"

#include <algorithm>

#include "client/GameCore.h"
#include "client/GameUINodes.h"
#include "client/NodeIds.h"
#include "client/assets/AssetFamilies.h"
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
#include "framework/ui/navigation/UINavigation.h"
#include "simulation/rules/battlefield/SimFrame.h"

namespace Ostrels {

namespace {

using namespace AssetFamilies;

// Action cards pass through here as well, so they are found with the same lookups as skills.
void AddSkill(AssetReferenceList& references, const std::string& skill) {
    references.AddObject(SkillTimelines, skill);
    references.AddObject(SkillPortraits, skill);
}

// Model and portrait go in under the ids that MonsterExt works out, not under monster.Id; lookups
// have to bring those same ids.
void AddCreature(AssetReferenceList& references, const BattleSetup::SimMonster& monster) {
    references.AddObject(MonsterModels, MonsterExt::GetModelId(monster));
    references.AddObject(MonsterPortraits, MonsterExt::GetPortraitId(monster));
    // A creature with an empty Id gets no menu sprite, though its model and portrait are still
    // asked for.
    if (!monster.Id.empty()) references.AddSprite(MonsterMenuPortraits, MonsterExt::GetPortraitId(monster));
    for (const std::string& skill : monster.Skills) AddSkill(references, skill);
    for (const std::string& accessory : monster.Accessories)
        if (!accessory.empty()) references.AddObject(AccessoryPortraits, accessory);
}

void AddPlayer(AssetReferenceList& references, const BattleSetup::SimUser& user) {
    for (const BattleSetup::SimMonster& monster : user.Monsters) AddCreature(references, monster);
    // The UI model needs a tamer that the game data knows, while the portrait sprite below needs
    // just an id that is not empty.
    if (const TamerData* tamer = GameDataModule::FindItem<TamersData>(user.Tamer.Id))
        references.AddObject(TamerUIModels, tamer->Id());
    if (!user.Tamer.Id.empty()) references.AddSprite(TamerPortraits, user.Tamer.Id);
    if (!user.SkillId.empty()) references.AddObject(TamerSkills, user.SkillId);
}

/// What every battle has, whoever fights.
void AddCommon(AssetReferenceList& references) {
    // Without game data the avatars and emotes are left out; ranks, cards and the default sprites
    // are still added.
    const GameDataModule* data = GameCore::GameData();
    if (const ItemsData* items = data ? data->Items() : nullptr) {
        for (const auto& item : items->Items())
            if (item->Category == "Avatars") references.AddSprite(Avatars, item->Id());
    }
    references.AddSprite(Avatars, DefaultKey);
    for (const char* tier : RankTiers) references.AddSprite(RankFrames, tier);
    references.AddSprite(RankFrames, DefaultKey);
    for (const char* card : ActionCards) AddSkill(references, card);
    references.AddSprite(TamerPortraits, DefaultKey);
    if (const EmotesData* emotes = data ? data->Emotes() : nullptr) {
        // The address comes from the emote's id, but it is filed under its running number: the
        // third emote is found as "2", which is what TryGetEmote(2) asks for. The order in the
        // game data therefore has to match the indices that callers use.
        int index = 0;
        for (const auto& emote : emotes->Items())
            references.Add(Emotes.AddressOf(emote->Id()), Emotes.IdOf(std::to_string(index++)), "",
                           CustomAssetReferenceType::None);
    }
    references.AddLabel("battle_timeline", "timelines", CustomAssetReferenceType::Timeline);
}

// Offline mode is enough by itself; otherwise somebody has to be logged in. Once this turns false,
// GetSceneAssets stops waiting.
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
    // The simulation may not exist yet or may have no frame, so it is looked up anew after each
    // wait.
    while (!battle || !battle->TryGetFrame(frame, true)) {
        co_await Core::World()->Tasks().NextFrame();
        token.ThrowIfCancelled();
        if (!MayPlay()) co_return AssetsLoader::References();
        battle = GameCore::BattleSimulation();
        // Waiting on an idle simulation could go on without end, so the player is sent to the menu
        // instead. As this comes after the wait, a simulation that is idle at first still has one
        // frame to start.
        if (battle && battle->CurrentState() == BattleSimulation::State::Idle) {
            Logger::LogWarning("The scene of a battle was opened without a battle");
            UINavigation::Instance()->GoNextNode(Context::DefaultContextId, NodeIds::Menu);
            co_return AssetsLoader::References();
        }
    }
    AssetReferenceList references;
    AddCommon(references);
    // The loop ends only after TryGetFrame has succeeded, so frame is set here. A frame without a
    // setup still gets the common assets.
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
    // T follows from the pointer that the caller passes in, so each lookup below asks for its own
    // type: template, sprite or timeline.
    return AssetsLoader().TryGetAsset(id, asset);
}

bool BattleSceneAssetsLoader::TryGetMonster(std::string_view modelId, TemplatePtr& asset) const {
    return TryGet(MonsterModels.IdOf(modelId), asset);
}
bool BattleSceneAssetsLoader::TryGetMonsterPortrait(std::string_view portraitId, TemplatePtr& asset) const {
    return TryGet(MonsterPortraits.IdOf(portraitId), asset);
}
bool BattleSceneAssetsLoader::TryGetMonsterPortraitSprite(std::string_view portraitId,
                                                          Engine::SpriteRef& sprite) const {
    return TryGet(MonsterMenuPortraits.IdOf(portraitId), sprite);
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
    return TryGet(TamerUIModels.IdOf(tamer), asset);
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
    // No default is put in on a miss: the caller gets false and has to ask for DefaultKey itself.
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
