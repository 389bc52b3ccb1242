/*
 * Shows the player's teams in a grid and the chosen one as models, and opens the editor for it.
 * MonoAwake subscribes to team and preset changes; an updated or freshly loaded team list runs
 * Reload, which hides the grid and goes through Initialize again. Initialize fills the grid and
 * selects a cell, and OnSelectTeam stores that cell's team for the models and for EditTeam.
 * Without a chosen team, EditTeam makes one from the player's own presets, tamer and skill.
 */
#include "client/menu/team/MyTeamMainScreen.h"

#include <set>

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/state/user/Teams.h"
#include "client/state/user/TrainingCenterModule.h"
#include "client/state/user/User.h"
#include "client/state/user/UserItems.h"
#include "framework/ui/navigation/UINavigation.h"

namespace Ostrels {
namespace {

constexpr float SlideSeconds = 0.15f;
constexpr size_t TeamSize = 4;

/// With one preset of each of the first creatures, for the editor to go on from.
TeamPtr MakeFirstTeam() {
    JsonNode presets(JsonNode::Kind::Array), team(JsonNode::Kind::Object);
    std::set<std::string> creatures;
    for (const UserMonsterPresetPtr& preset : GameCore::TrainingCenter()->Presets().List()) {
        // The insert comes last, so an invalid preset does not use up its creature. Valid presets
        // of creatures A, A and B put the first A and B into the team.
        if (creatures.size() < TeamSize && preset->IsValid && creatures.insert(preset->MonsterKey).second)
            presets.Append(preset->Id);
    }
    team.Add("name", LocalizationKeys::GetMyTeamTranslation("new_team"));
    team.Add("presets_ids", std::move(presets));
    const UserItems& items = GameCore::User()->Items();
    // A category in which the player owns nothing leaves its key out of the JSON.
    for (const auto& [key, category] : {std::pair("tamer_id", "Tamers"), std::pair("skill_id", "TamerSkills")}) {
        const UserItems::ItemList& owned = items.GetItemsByCategory(category);
        if (!owned.empty()) team.Add(key, owned.front()->Id);
    }
    const auto made = std::make_shared<Team>();
    made->Deserialize(team);
    return made;
}

}  // namespace

void MyTeamMainScreen::MonoAwake() {
    Teams& teams = GameCore::User()->Teams();
    _updateListener = teams.OnTeamUpdated.Subscribe([this](const TeamPtr&) { Reload(); });
    _createListener = teams.OnTeamCreated.Subscribe([&teams](const TeamPtr&) { teams.Refresh(); });
    _loadListener = teams.OnTeamsInitialized.Subscribe([this](Teams&) { Reload(); });
    // An edited preset redraws just the models; the grid and its selection stay.
    _presetListener = GameCore::TrainingCenter()->RegisterOnUpdatePreset([this](const UserMonsterPresetPtr&) {
        if (_selectedTeam) _myTeamUIModels->Initialize(_selectedTeam);
    });
    _editButton->Setup([this] { EditTeam(); });
}

void MyTeamMainScreen::OnUIStartReloadContainer() {
    _myTeamUIModels->Hide();
    _teamsGridHideSequence->SetOnHidePosition();
}

void MyTeamMainScreen::Reload() {
    // Team events can arrive from MonoAwake on, before the first Initialize.
    if (!_initialized) return;
    _teamsGridHideSequence->SetOnHidePosition();
    Initialize();
}

void MyTeamMainScreen::Initialize() {
    _teamsGridHideSequence->Set(false, SlideSeconds);
    _teamsGridController->SetOnSelectAction([this](SelectableTeamGridElement& cell) { OnSelectTeam(cell); });
    _teamsGridController->InitializeGrid();
    const bool hasTeams = !GameCore::User()->Teams().List().empty();
    // An empty list that has not loaded yet keeps the button off; once loaded, it turns on with
    // the "build" text.
    _editButton->SetInteractable(hasTeams || GameCore::User()->Teams().Initialized());
    _editButton->SetText(LocalizationKeys::GetMyTeamTranslation(hasTeams ? "edit" : "build"));
    if (_emptyState) _emptyState->SetActive(!hasTeams);
    // The first run selects the first cell. Later runs look for the former team by id, which also
    // works when the list holds new Team objects.
    if (!std::exchange(_initialized, true) || !_selectedTeam) return _teamsGridController->SelectGridElement(0);
    _teamsGridController->SelectGridElement<TeamPtr>(
        [id = _selectedTeam->Id](const TeamPtr& team) { return team->Id == id; }, true);
}

void MyTeamMainScreen::OnSelectTeam(const SelectableTeamGridElement& selectedTeam) {
    _selectedTeam = selectedTeam.TeamData;
    // A cell without a team leaves null here, and EditTeam then makes a first team.
    if (!_selectedTeam) return;
    if (_teamName) _teamName->SetText(_selectedTeam->Name);
    _myTeamUIModels->Initialize(_selectedTeam);
}

void MyTeamMainScreen::EditTeam() {
    Teams& teams = GameCore::User()->Teams();
    teams.SetSelectedTeam(_selectedTeam ? _selectedTeam : MakeFirstTeam());
    UINavigation::Instance()->GoNext(Context::DefaultContextId, _editScreenTag, teams.GetSelectedTeam());
}

}  // namespace Ostrels
