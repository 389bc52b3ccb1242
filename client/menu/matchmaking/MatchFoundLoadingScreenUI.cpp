/*
 * Brings up the screen between matchmaking and a battle and fills it with both teams. Waking
 * queues the portraits, avatars and rank frames that the battle setup calls for; when the loader
 * reports back, the screen fades in and the teams are written into their places. While it is fully
 * opaque the bar follows the loading progress. Leaving fades it out and then destroys its owner,
 * and both fades use the same tween member, so the earlier one is killed before the next starts.
 */
#include "client/menu/matchmaking/MatchFoundLoadingScreenUI.h"

#include "client/GameCore.h"
#include "client/api/helpers/RankHelper.h"
#include "client/assets/AssetFamilies.h"
#include "client/match/session/BattleSimulation.h"
#include "client/state/gamedata/Extensions.h"
#include "client/state/user/User.h"
#include "client/state/user/UserInfo.h"
#include "client/state/user/UserItems.h"
#include "client/widgets/Fades.h"
#include "framework/services/Logger.h"
#include "framework/ui/sequences/TweenManager.h"

namespace Ostrels {
namespace {

constexpr float FadeSeconds = 0.25f;
constexpr float WholeBar = 100;

/// Of the player's own avatar; empty when the inventory does not have it.
std::string LocalAvatarKey() {
    const User* const user = GameCore::User();
    UserItemPtr item;
    // The order of the tests matters: the null check guards those that read the user, and the item
    // is read only after the lookup has succeeded.
    const bool isOwned =
        user && !user->Info().Avatar().empty() && user->Items().TryGetItem(user->Info().Avatar(), item);
    return isOwned ? item->ItemId : "";
}

/// Leaves the image as it was when there is no such picture.
void SetSprite(const Engine::Ref<Engine::Image>& image, const AssetsLoader& loader, const AssetFamily& family,
               const std::string& key) {
    Engine::SpriteRef sprite;
    // The references of a profile are not marked as required, so an unset image is passed over
    // here.
    if (image && !key.empty() && loader.TryGetAsset(family.IdOf(key), sprite)) image->SetSprite(sprite);
}

}  // namespace

// For the local side the rank and avatar come from the signed-in user and not from the setup,
// while the name is the setup's on both sides. Without a signed-in user the rank falls back to the
// setup's.
void MatchFoundLoadingScreenUI::UserProfile::SetUser(const BattleSetup::SimUser& user, bool isLocalUser,
                                                     const AssetsLoader& loader) {
    if (Name) Name->SetText(user.Nickname);
    const std::string rank = isLocalUser && GameCore::User() ? GameCore::User()->Info().Rank() : user.Rank;
    SetSprite(Avatar, loader, AssetFamilies::Avatars, isLocalUser ? LocalAvatarKey() : user.Avatar);
    SetSprite(Frame, loader, AssetFamilies::RankFrames, RankHelper::GetRankFrameKey(rank));
}

// Starts fully transparent. The animations must not start by themselves, because Show plays them
// when its fade is complete.
void MatchFoundLoadingScreenUI::InitialSetup() {
    _canvasGroup->SetAlpha(0);
    _barUI->Initialize(0, 0, WholeBar);
    for (const auto& animation : _animations) animation->SetPlayOnStart(false);
}

void MatchFoundLoadingScreenUI::LoadAssets() {
    const auto& setup = GameCore::BattleSimulation()->Setup();
    // Without a setup there is nothing to load, but the screen still has to appear, so it goes on
    // to the fade at once.
    if (!setup) {
        Logger::LogWarning("Failed to load monsters portraits on loading screen, battle setup is null");
        return Show();
    }
    AssetReferenceList assets;
    for (const BattleSetup::SimTeam& team : setup->Teams) {
        for (const BattleSetup::SimUser& user : team.Users) {
            for (const BattleSetup::SimMonster& monster : user.Monsters)
                assets.AddSprite(AssetFamilies::MonsterMenuPortraits, MonsterExt::GetPortraitId(monster));
            if (!user.Avatar.empty()) assets.AddSprite(AssetFamilies::Avatars, user.Avatar);
        }
    }
    // The frame key is worked out only later, in SetUser, so the frames of all listed tiers and
    // the default one are queued here.
    for (const char* const rank : AssetFamilies::RankTiers) assets.AddSprite(AssetFamilies::RankFrames, rank);
    assets.AddSprite(AssetFamilies::RankFrames, AssetFamilies::DefaultKey);
    // SetUser takes this avatar from the inventory, which may differ from the one in the setup, so
    // it is queued separately.
    if (const std::string avatar = LocalAvatarKey(); !avatar.empty()) assets.AddSprite(AssetFamilies::Avatars, avatar);
    _loader.Load(
        assets.Take(), [this] { Show(); }, "MatchFoundLoadingScreenUI");
}

void MatchFoundLoadingScreenUI::Show() {
    if (_isLeaving) return;
    KillTween(_tweener);
    _tweener = TweenExt::Run(FadeTo(_canvasGroup.Get(), 1, FadeSeconds)->SetUnscaled(), this, UpdateMode::Any);
    _tweener->OnComplete([this] {
        for (const auto& animation : _animations) animation->Play();
    });
    const BattleSimulation& battle = *GameCore::BattleSimulation();
    // The fade is already running here, so a screen without a setup still appears, just without
    // names and portraits.
    if (!battle.Setup()) return;
    const std::vector<BattleSetup::SimTeam>& teams = battle.Setup()->Teams;
    // Whoever only watches sees the first team on the near side.
    const BattleSetup::SimTeam* const found = battle.Setup()->FindUserTeam(battle.LocalClientId());
    // On an empty list front() would be undefined, so the null is kept, and the loop below has
    // nothing to show.
    const BattleSetup::SimTeam* const local = found || teams.empty() ? found : &teams.front();
    // Teams are compared by address, so the list must stay a reference into the setup and not
    // become a copy.
    for (const BattleSetup::SimTeam& team : teams) ShowTeam(team, &team == local);
}

// The place runs on across the users of a team: with two users of three monsters each, the first
// fills places 0 to 2 and the second 3 to 5.
void MatchFoundLoadingScreenUI::ShowTeam(const BattleSetup::SimTeam& team, bool isLocal) {
    const auto& portraits = isLocal ? _localTeamPortraits : _opponentTeamPortraits;
    size_t place = 0;
    for (const BattleSetup::SimUser& user : team.Users) {
        (isLocal ? _localUser : _opponentUser).SetUser(user, isLocal, _loader);
        for (const BattleSetup::SimMonster& monster : user.OrderedMonsters()) {
            // Leaves only the inner loop; later users still have their profile set.
            if (place == portraits.size()) break;
            const std::string id = MonsterExt::GetPortraitId(monster);
            Engine::SpriteRef sprite;
            if (!_loader.TryGetAsset(AssetFamilies::MonsterMenuPortraits.IdOf(id), sprite))
                Logger::LogError("Failed to find monster portrait sprite for '" + id + "'");
            portraits[place]->SetSprite(sprite);
            // A monster without a sprite uses up its place all the same, and its image is switched
            // off.
            portraits[place++]->SetEnabled(sprite != nullptr);
        }
    }
}

void MatchFoundLoadingScreenUI::MonoUpdate(float) {
    // The bar stands still during both fades. A progress of 0.4 sets it to 40 out of 100.
    if (FullyDisplayed()) _barUI->SetValue(Core::LoadingScreen()->Progress() * WholeBar, WholeBar, 0, FadeSeconds, 0);
}

void MatchFoundLoadingScreenUI::Disable() {
    _isLeaving = true;  // pictures that arrive now must not bring it back
    KillTween(_tweener);
    _tweener = TweenExt::Run(FadeTo(_canvasGroup.Get(), 0, FadeSeconds)->SetUnscaled(), this, UpdateMode::Any);
    _tweener->OnComplete([this] { Owner().Destroy(); });
}

void MatchFoundLoadingScreenUI::MonoDestroy() {
    // The callbacks of the fades capture this, so the tween must not outlive the object.
    KillTween(_tweener);
    _loader.Dispose();
}

}  // namespace Ostrels
