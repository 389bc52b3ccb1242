/*
 * Shows the player's teams as cards in a grid and passes the chosen one to the battle room. The
 * controller gives the grid the list and the card template; each card fills itself from its item,
 * and a selection comes back to the controller, which remembers the id and shows the models. The
 * next button sends the team that the grid has selected.
 */
#include "client/menu/matchmaking/MatchmakingSelectTeamUI.h"

#include "client/GameCore.h"
#include "client/match/room/BattleRoom.h"
#include "client/match/room/RoomPhases.h"
#include "client/menu/matchmaking/MatchmakingContainerUI.h"
#include "client/state/user/Teams.h"
#include "client/state/user/User.h"

namespace Ostrels {

void MatchmakingSelectTeamCard::MonoAwake() {
    _button->OnClick().Add([this] { SetSelected(true); });
}

void MatchmakingSelectTeamCard::OnUpdateContent(const GridViewItemData& itemData) {
    const auto* const item = itemData.As<TeamPtr>();
    // An item of another type or a null team leaves the card as it was.
    if (!item || !*item) return;
    Team& team = **item;
    _teamId = team.Id;
    _teamName->SetText(team.Name);
    if (_warningIcon) _warningIcon->Owner().SetActive(!team.IsValid());
    // An invalid team is still listed, but its card cannot be pressed.
    _button->SetInteractable(team.IsValid());
    if (_tamer) {
        _tamer->Initialize<SelectableTamerGridElement>({}, nullptr);
        _tamer->UpdatePortrait(*team.GetTamer());
    }
    const std::vector<UserMonsterPresetPtr>& presets = team.Presets();
    for (size_t i = 0; i < _teamMonsters.size(); ++i) {
        SelectableMonsterGridElement& monster = *_teamMonsters[i];
        // With two presets and three places the third is hidden. Places are switched on as well as
        // off, so a card that is filled again with a larger team gets them back.
        monster.Owner().SetActive(i < presets.size());
        if (i >= presets.size()) continue;
        monster.Initialize<SelectableMonsterGridElement>({}, nullptr);
        monster.UpdateMonsterPortrait(*presets[i]);
    }
}

void MatchmakingSelectTeamController::MonoAwake() {
    _nextButton->OnClick().Add([this] { SelectTeam(); });
}

void MatchmakingSelectTeamController::OnUIInitialized(const InitializationData&) {
    GridViewInitConfig<TeamPtr, MatchmakingSelectTeamCard> content;
    content.Elements = GameCore::User()->Teams().List();
    content.CellTemplate = _teamCardTemplate;
    content.OnCellSelected = [this](MatchmakingSelectTeamCard& card) {
        _lastTeam = card.TeamId();
        TeamPtr team;
        if (_models && GameCore::User()->Teams().TryGetTeam(_lastTeam, team)) _models->Initialize(team);
    };
    // Must be read before the content is moved into the grid below.
    const bool hasTeams = !content.Elements.empty();
    _nextButton->Owner().SetActive(hasTeams);
    if (_emptyState) _emptyState->SetActive(!hasTeams);
    _teamScrollView->SetContent(std::move(content));
    _teamScrollView->JumpTo(0, true);
    MatchmakingContainerUI::SetBackButtonVisibility(Owner(), true);
}

void MatchmakingSelectTeamController::SelectTeam() {
    if (!GameCore::BattleRoom()->IsIn<SelectTeamState>()) return;  // a second tap
    const TeamPtr* const team = _teamScrollView->GetSelectedElement<TeamPtr>();
    // Without a selection the state gets an empty id.
    GameCore::BattleRoom()->GetRoomState<SelectTeamState>().SelectTeam(team ? (*team)->Id : "");
}

}  // namespace Ostrels
