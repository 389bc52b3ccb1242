/*
 * Serves those who watch a battle: choosing whose side to see, leaving, and the result at the end.
 * The view update fills both player panels from the first player of each team and hides them when
 * there is no choice to make. Clicks look up the view controller or the battle at that moment
 * instead of holding a pointer to it. The end screen gets its data once, through
 * OnUIUpdateCustomData, and spreads it over a winner's and a loser's panel.
 */
#include "client/battle/ui/Spectating.h"

#include <cmath>

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/api/helpers/RankHelper.h"
#include "client/battle/assets/BattleSceneAssetsLoader.h"
#include "client/battle/view/BattleViewController.h"
#include "client/match/session/BattleSimulation.h"
#include "client/state/gamedata/Extensions.h"
#include "engine/world/Template.h"
#include "framework/core/objects/ObjectsUtils.h"
#include "simulation/rules/battlefield/SimFrame.h"

namespace Ostrels {
namespace {

constexpr float ChosenScale = 1, OtherScale = 0.75f;

}  // namespace

// --- PerspectiveSelectionUI ---

PerspectiveSelectionUI::Side PerspectiveSelectionUI::SideOf(int32_t player) {
    // Only 0 means the first player; any other number gives the second side.
    if (player == 0)
        return {_playerOneButton, _playerOneName, _playerOnePts, _playerOneAvatar, _playerOneFrame, _playerOneGlow};
    return {_playerTwoButton, _playerTwoName, _playerTwoPts, _playerTwoAvatar, _playerTwoFrame, _playerTwoGlow};
}

void PerspectiveSelectionUI::MonoAwake() {
    for (const int32_t player : {0, 1}) {
        // Captures just the number, so the click still works out right if the view controller has
        // been replaced or is gone by then.
        SideOf(player).Button->Setup([player] {
            if (BattleViewController* view = GameCore::BattleViewController()) view->SwitchSpectatePerspective(player);
        });
    }
}

void PerspectiveSelectionUI::MonoDestroy() {
    for (const int32_t player : {0, 1})
        if (const auto& button = SideOf(player).Button) button->Engine::Button::OnClick().RemoveAll();
}

void PerspectiveSelectionUI::OnSimulationUpdateView(SimFrame& /*frame*/, float /*deltaTime*/) {
    BattleViewController* view = BattleUIUtils::View();
    if (!view) return;
    const auto& teams = view->State().Teams;
    // The tests run from left to right, so teams[1] is touched only when there are two teams.
    // ShowPlayer below relies on them too, as front() on an empty list is undefined.
    const bool canChoose =
        view->IsSpectating() && teams.size() >= 2 && !teams[0]->Players.empty() && !teams[1]->Players.empty();
    if (canChoose) {
        // Comparing both numbers as zero or not marks exactly one side as chosen: with perspective
        // 1, player 0 gives true against false, and player 1 gives true against true.
        for (const int32_t player : {0, 1})
            ShowPlayer(player, *teams[player]->Players.front(), (view->SpectatorPerspective() != 0) == (player != 0));
    }
    // Without a choice the panels keep their last contents but are hidden, as they are outside the
    // choosing phase.
    _hideSequence->Set(!canChoose || !BattleUIUtils::IsChoosing(view->State().CurrentState.Phase));
}

void PerspectiveSelectionUI::ShowPlayer(int32_t player, const BattlePlayerState& state, bool isChosen) {
    const Side side = SideOf(player);
    side.Name->SetText(state.Nickname);
    side.Points->SetText(std::to_string(state.MMR) + "PTS");
    side.Glow->SetEnabled(isChosen);
    // Scales and moves the button's parent, so that whatever else sits in that panel goes along
    // with it.
    if (Engine::SceneObject* panel = side.Button->Owner().Parent()) {
        const glm::vec2 place = panel->AnchoredPosition();
        const float scale = isChosen ? ChosenScale : OtherScale;
        panel->SetLocalScale({scale, scale, 1});
        // The sign is set afresh from the absolute value, so repeated updates don't flip it: at a
        // y of -20 the chosen panel goes to 20, and the other stays at -20.
        panel->SetAnchoredPosition({place.x, isChosen ? std::abs(place.y) : -std::abs(place.y)});
    }
    const BattleSimulation* battle = GameCore::BattleSimulation();
    const BattleSetup::SimUser* user =
        battle && battle->Setup() ? battle->Setup()->FindUserByIndex(state.Index) : nullptr;
    // A user who can't be found is treated as having an empty rank, so the frame still gets a key.
    const std::string rank = RankHelper::GetRankFrameKey(user ? user->Rank : "");
    const auto* assets = Core::GetModule<BattleSceneAssetsLoader>();
    // This runs on every update, so the pictures are looked up only when avatar or rank differs
    // from the last pair. If the assets are not there yet nothing is noted down, and the next
    // update tries again.
    if (!assets || _shownPictures[player] == state.Avatar + "/" + rank) return;
    _shownPictures[player] = state.Avatar + "/" + rank;
    Engine::SpriteRef sprite;
    // When a lookup fails, the sprite already on the panel stays.
    if (!state.Avatar.empty() && assets->TryGetAvatar(state.Avatar, sprite)) side.Avatar->SetSprite(sprite);
    if (assets->TryGetRankFrame(rank, sprite)) side.Frame->SetSprite(sprite);
}

// --- StopSpectatingButtonUI ---

void StopSpectatingButtonUI::InitialSetup() {
    _button->Setup([] {
        if (BattleViewController* view = GameCore::BattleViewController()) view->OpenStopSpectatingUI();
    });
}

void StopSpectatingButtonUI::MonoDestroy() {
    if (_button) _button->Engine::Button::OnClick().RemoveAll();
}

void StopSpectatingButtonUI::OnSimulationUpdateView(SimFrame& /*frame*/, float /*deltaTime*/) {
    const BattleViewController* view = BattleUIUtils::View();
    if (!view) return;
    _hideSequence->Set(!view->IsSpectating());
    _button->Owner().SetActive(view->IsSpectating());
}

// --- BattleEndSpectatorUI ---

void BattleEndSpectatorUI::MonoDestroy() {
    if (_continueButton) _continueButton->Engine::Button::OnClick().RemoveAll();
}

void BattleEndSpectatorUI::OnUIUpdateCustomData(std::any& customData) {
    // Set up before the data is checked, so that the player can leave even when no usable result
    // arrives.
    _continueButton->Setup([] {
        if (BattleSimulation* battle = GameCore::BattleSimulation()) battle->Exit();
    });
    // The pointer form of any_cast gives null for another type instead of throwing.
    const auto* data = std::any_cast<BattleEndUI::EndData>(&customData);
    if (!data || !data->BattleData) return;
    const auto& teams = data->BattleData->Teams;
    for (size_t i = 0; i < teams.size(); ++i) {
        const bool won = i == static_cast<size_t>(data->WinnerTeam);
        // Just the first user of a team is shown. With WinnerTeam at 1, team 0 fills the loser's
        // panel and team 1 the winner's.
        if (!teams[i].Users.empty()) ShowUser(teams[i].Users.front(), won ? _winnerBattleInfoUis : _loserBattleInfoUis);
    }
    if (_winnerMark) _winnerMark->SetActive(!data->Draw);
    _duration->SetText(BattleEndUI::DescribeDuration(data->Duration));
}

void BattleEndSpectatorUI::ShowUser(const BattleSetup::SimUser& user, const SpectatorBattleInfoUI& panel) {
    if (panel.UserName) panel.UserName->SetText(user.Nickname);
    const auto* assets = Core::GetModule<BattleSceneAssetsLoader>();
    // The name is already set, so missing assets cost only the pictures.
    if (!assets) return;
    Engine::SpriteRef avatar;
    if (panel.Portrait && !user.Avatar.empty() && assets->TryGetAvatar(user.Avatar, avatar))
        panel.Portrait->SetSprite(avatar);
    if (!panel.OstrelPortraitContainer) return;
    // Cleared first, so that showing another result in the same panel doesn't add to the old
    // portraits.
    ObjectsUtils::DestroyAllChildrenImmediate(*panel.OstrelPortraitContainer);
    for (const BattleSetup::SimMonster& monster : user.Monsters) {
        BattleSceneAssetsLoader::TemplatePtr portrait;
        // A creature without a portrait is left out and the rest move on, so the row can hold
        // fewer pictures than the user has creatures.
        if (!assets->TryGetMonsterPortrait(MonsterExt::GetPortraitId(monster), portrait)) continue;
        ObjectsUtils::AddStretched(portrait, *panel.OstrelPortraitContainer);
    }
}

}  // namespace Ostrels
