#include "client/menu/team/MyTeamMainScreen.h"

#include "client/GameCore.h"
#include "client/state/user/Teams.h"
#include "client/state/user/TrainingCenterModule.h"
#include "client/state/user/User.h"
#include "framework/ui/navigation/UINavigation.h"

namespace Ostrels {
namespace {

constexpr float SlideSeconds = 0.15f;

}  // namespace

void MyTeamMainScreen::MonoAwake() {
    Teams& teams = GameCore::User()->Teams();
    _updateListener = teams.OnTeamUpdated.Subscribe([this](const TeamPtr&) { Reload(); });
    _loadListener = teams.OnTeamsInitialized.Subscribe([this](Teams&) { Reload(); });
    _presetListener = GameCore::TrainingCenter()->RegisterOnUpdatePreset([this](const UserMonsterPresetPtr&) {
        if (_selectedTeam) _myTeamUIModels->Initialize(_selectedTeam);
    });
    _editButton->OnClick().Add([this] { EditTeam(); });
}

void MyTeamMainScreen::OnUIStartReloadContainer() {
    _myTeamUIModels->Hide();
    _teamsGridHideSequence->SetOnHidePosition();
}

void MyTeamMainScreen::Reload() {
    if (!_initialized) return;
    _teamsGridHideSequence->SetOnHidePosition();
    Initialize();
}

void MyTeamMainScreen::Initialize() {
    _teamsGridHideSequence->Set(false, SlideSeconds);
    _teamsGridController->SetOnSelectAction([this](SelectableTeamGridElement& cell) { OnSelectTeam(cell); });
    _teamsGridController->InitializeGrid();
    const bool hasTeams = !GameCore::User()->Teams().List().empty();
    _editButton->Owner().SetActive(hasTeams);
    if (_emptyState) _emptyState->SetActive(!hasTeams);
    if (!std::exchange(_initialized, true) || !_selectedTeam) return _teamsGridController->SelectGridElement(0);
    _teamsGridController->SelectGridElement<TeamPtr>(
        [id = _selectedTeam->Id](const TeamPtr& team) { return team->Id == id; }, true);
}

void MyTeamMainScreen::OnSelectTeam(const SelectableTeamGridElement& selectedTeam) {
    _selectedTeam = selectedTeam.TeamData;
    if (!_selectedTeam) return;
    if (_teamName) _teamName->SetText(_selectedTeam->Name);
    _myTeamUIModels->Initialize(_selectedTeam);
}

void MyTeamMainScreen::EditTeam() {
    if (!_selectedTeam) return;
    Teams& teams = GameCore::User()->Teams();
    teams.SetSelectedTeam(_selectedTeam);
    UINavigation::Instance()->GoNext(Context::DefaultContextId, _editScreenTag, teams.GetSelectedTeam());
}

}  // namespace Ostrels
