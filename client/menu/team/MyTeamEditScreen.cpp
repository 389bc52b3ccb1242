/*
 * Runs the screen on which the player fills a team. OnUIUpdateCustomData takes the team, prepares
 * the grids and draws the slots. From then on a click on a slot chooses the place and the edit
 * mode, and a click in a grid puts something there. Choices go to the selected team in Teams;
 * after a new monster or tamer, LoadTeam draws the slots again from it. Changed presets arrive
 * through a listener and redraw in the same way. OnSave hands the team to Teams and leaves the
 * screen.
 */
#include "client/menu/team/MyTeamEditScreen.h"

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/state/user/Teams.h"
#include "client/state/user/TrainingCenterModule.h"
#include "client/state/user/User.h"
#include "framework/core/objects/ObjectsUtils.h"
#include "framework/services/App.h"
#include "framework/ui/navigation/UINavigation.h"

namespace Ostrels {
namespace {

constexpr float SlideSeconds = 0.15f;
constexpr int32_t LongestName = 16;  // characters

Teams& PlayersTeams() {
    return GameCore::User()->Teams();
}

// Null when the player has no preset of this monster, which OnSelectGridMonster treats as locked.
UserMonsterPresetPtr FirstPreset(const MonsterData& monster) {
    const auto presets = GameCore::TrainingCenter()->Presets().GetPresetsByMonster(monster.Id());
    return presets.empty() ? nullptr : presets.front();
}

void ShowAll(const std::vector<Engine::Ref<Engine::CanvasGroup>>& views, bool show) {
    std::vector<Engine::CanvasGroup*> groups;
    for (const auto& view : views) groups.push_back(view.Get());
    ObjectsUtils::ShowAll(groups, show);
}

}  // namespace

void MyTeamEditScreen::MonoAwake() {
    _editNameButton->Setup([this] { SetEditNameButton(); });
    _editOstrelButton->Setup([this] { OnEditOstrel(); });
    _presetListener = GameCore::TrainingCenter()->RegisterOnUpdatePreset(
        [this](const UserMonsterPresetPtr& preset) { OnUpdatePreset(preset); });
}

void MyTeamEditScreen::OnUIInitialized(const InitializationData&) {
    _saveButton->Setup([this] { OnSave(); }, LocalizationKeys::GetSaveButtonTranslation());
    // The toggles mirror each other: _tamerInfo on and _teamSkill off both lead to Tamer, and the
    // reverse of either leads to Skill. The states are captured by value because the handlers
    // outlive this call.
    const auto bind = [this](const Engine::Ref<Engine::Toggle>& toggle, TeamEditState on, TeamEditState off) {
        if (toggle) toggle->OnValueChanged.Add([this, on, off](bool isOn) { ToggleEditMode(isOn ? on : off); });
    };
    bind(_tamerInfo, TeamEditState::Tamer, TeamEditState::Skill);
    bind(_teamSkill, TeamEditState::Skill, TeamEditState::Tamer);
}

void MyTeamEditScreen::MonoDestroy() {
    // Unlike PlayersTeams(), this tests the user first, so the screen can also be destroyed when
    // there is none.
    if (User* const user = GameCore::User()) user->Teams().ResetSelectedTeam();
}

// --- The team

void MyTeamEditScreen::OnUIUpdateCustomData(std::any& customData) {
    const auto* const team = std::any_cast<TeamPtr>(&customData);
    // Data of another type or a null team leaves the screen as it is.
    if (!team || !*team) return;
    _team = *team;
    FillGrids();
    LoadTeam();
    // Has to follow LoadTeam, which gives the slot its callback, toggle group and content.
    _tamer->SetSelected(true);
}

void MyTeamEditScreen::FillGrids() {
    using Alignment = GridView::Alignment;
    _ostrelsGridController->InitializeGrid();
    // An empty id has no item to jump to, so the grid is left alone; the same holds for the skill.
    if (!_team->TamerId.empty())
        _tamersGridController->JumpTo<UserItemPtr>(
            [id = _team->TamerId](const UserItemPtr& item) { return item->Id == id; }, true, Alignment::Upper);
    if (!_team->SkillId.empty())
        _tamerSkillsGridController->JumpTo<UserItemPtr>(
            [id = _team->SkillId](const UserItemPtr& item) { return item->Id == id; }, true, Alignment::Upper);
    _ostrelsGridController->JumpTo<const MonsterData*>(
        [team = _team](const MonsterData* const& monster) { return team->HasMonster(monster->Id()); }, false);
    // Only now, so that the jumps change nothing.
    _ostrelsGridController->SetOnSelectAction(
        [this](SelectableMonsterGridElement& cell) { OnSelectGridMonster(cell); });
    _tamersGridController->SetOnSelectAction([this](SelectableTamerGridElement& cell) { OnSelectGridTamer(cell); });
    _tamerSkillsGridController->SetOnSelectAction(
        [this](SelectableTamerSkillGridElement& cell) { OnSelectGridTamerSkill(cell); });
}

void MyTeamEditScreen::LoadTeam() {
    // The slots show the selected team of Teams, not _team, so they follow each change made there.
    const TeamPtr team = PlayersTeams().GetSelectedTeam();
    if (!team) return;
    _teamName->SetText(team->Name);
    _tamer->Initialize<SelectableTamerGridElement>(
        [this](SelectableTamerGridElement& slot) { OnSelectTeamTamer(slot); }, _monstersToggleGroup.Get());
    _tamer->UpdateContent(0, {team->GetTamer(), 0});
    const std::vector<UserMonsterPresetPtr> presets = team->Presets();
    for (size_t i = 0; i < _monsters.size(); ++i) {
        SelectableMonsterGridElement& slot = *_monsters[i];
        // With 3 presets and 5 slots, slots 0 to 2 are shown and filled, while 3 and 4 are
        // switched off and skipped.
        slot.Owner().SetActive(i < presets.size());
        if (i >= presets.size()) continue;
        slot.Initialize<SelectableMonsterGridElement>(
            [this](SelectableMonsterGridElement& chosen) { OnSelectTeamMonster(chosen); }, _monstersToggleGroup.Get());
        const auto index = static_cast<int32_t>(i);
        slot.UpdateContent(index, {presets[i], index});
    }
    // On the first load no slot is chosen yet, so the first one becomes the place that the monster
    // grid fills. Later loads keep the player's slot.
    if (!_selectedTeamMonster && !presets.empty() && !_monsters.empty()) _selectedTeamMonster = _monsters.front();
    UserMonsterPresetPtr preset;
    // Looked up after the slots have been refilled, so the mark belongs to the monster that is now
    // in the chosen slot.
    if (_selectedTeamMonster && _selectedTeamMonster->Data && team->TryGetPreset(*_selectedTeamMonster->Data, preset))
        _presetsController->SelectPreset(*preset);
    if (!team->GetTamer()->TamerId.empty()) _tamerUIModelAssetLoader->LoadTamerUIModel(team->GetTamer()->TamerId);
}

void MyTeamEditScreen::ToggleEditMode(TeamEditState state) {
    const auto slide = [](const HideSequences& panels, bool show) {
        // Set is told whether to hide, hence the negation.
        for (const auto& panel : panels) panel->Set(!show, SlideSeconds);
    };
    const bool isAboutMonsters = state == TeamEditState::Monsters;
    slide(_monsterHideSequences, isAboutMonsters);
    slide(_tamerHideSequences, !isAboutMonsters);
    // Skill mode shows the tamer panels and the skill panels together; Tamer mode shows the tamer
    // panels alone.
    slide(_skillHideSequences, state == TeamEditState::Skill);
    ShowAll(_monstersView, isAboutMonsters);
    ShowAll(_tamersView, !isAboutMonsters);
}

// --- Choosing a place

void MyTeamEditScreen::OnSelectTeamMonster(SelectableMonsterGridElement& slot) {
    if (!slot.Data) return;
    ToggleEditMode(TeamEditState::Monsters);
    // The preset that comes back may be null; then the info and the preset marks stay as they are,
    // but the slot is still chosen.
    const UserMonsterPresetPtr preset = PlayersTeams().SetSelectedMonster(slot.Data);
    UpdateMonsterInfo(preset);
    if (preset) _presetsController->SelectPreset(*preset);
    // Keeps the slot and not its monster, because OnSelectGridMonster later reads from it which
    // monster is to be replaced.
    _selectedTeamMonster = &slot;
    _ostrelsGridController->ScrollTo<const MonsterData*>(
        [chosen = slot.Data](const MonsterData* const& monster) { return monster == chosen; }, true, SlideSeconds,
        Engine::Ease::Linear, GridView::Alignment::Upper);
    _editOstrelButton->Owner().SetActive(true);
}

void MyTeamEditScreen::OnSelectTeamTamer(const SelectableTamerGridElement& slot) {
    ToggleEditMode(TeamEditState::Skill);
    // The button edits the preset of a monster, so it is hidden even when the tamer slot holds
    // nothing.
    _editOstrelButton->Owner().SetActive(false);
    if (!slot.Data) return;
    PlayersTeams().SetSelectedTamer(slot.Data);
    _tamerUIModelAssetLoader->LoadTamerUIModel(slot.Data->TamerId);
}

// --- Choosing what comes there

void MyTeamEditScreen::OnSelectGridMonster(const SelectableMonsterGridElement& cell) {
    Teams& teams = PlayersTeams();
    const MonsterData* const chosen = cell.Data;
    const MonsterData* const present = _selectedTeamMonster ? _selectedTeamMonster->Data : nullptr;
    if (!chosen || !present || !teams.GetSelectedTeam()) return;
    if (chosen == present) return;
    const UserMonsterPresetPtr first = FirstPreset(*chosen);
    if (!first) {
        // Locked: the team stays as it is, and so does the mark.
        return _ostrelsGridController->SelectGridElement<const MonsterData*>(
            [present](const MonsterData* const& monster) { return monster == present; });
    }
    // Must come before SetSelectedMonster: a monster already in the team changes places with the
    // present one instead of being put in a second time.
    if (teams.GetSelectedTeam()->HasMonster(chosen->Id())) teams.SwapMonsters(*present, *chosen);
    teams.SetSelectedMonster(chosen);
    // Has to run before LoadTeam, since it fills the preset buttons with those of the new monster,
    // among which LoadTeam then marks one.
    UpdateMonsterInfo(first);
    teams.SetSelectedPreset(first);
    LoadTeam();
}

void MyTeamEditScreen::OnSelectGridTamer(const SelectableTamerGridElement& cell) {
    Teams& teams = PlayersTeams();
    // Choosing the tamer that the team already has stops here, which spares a redraw and another
    // load of the model.
    if (!cell.UserItem || !teams.GetSelectedTeam() || teams.GetSelectedTeam()->TamerId == cell.UserItem->Id) return;
    teams.SetSelectedTamer(cell.Data);
    LoadTeam();
}

void MyTeamEditScreen::OnSelectGridTamerSkill(const SelectableTamerSkillGridElement& cell) {
    Teams& teams = PlayersTeams();
    if (!cell.UserItem || !teams.GetSelectedTeam() || teams.GetSelectedTeam()->SkillId == cell.UserItem->Id) return;
    // No LoadTeam follows, as it draws nothing from SkillId.
    teams.SetSelectedSkill(cell.UserItem);
}

// --- The chosen creature

void MyTeamEditScreen::UpdateMonsterInfo(const UserMonsterPresetPtr& preset) {
    if (!preset) return;
    _presetsController->Setup(preset->Monster(), [this](const UserMonsterPreset& chosen) {
        // While a model is loading the text is left alone; the callback below writes the name when
        // the load ends without an error.
        if (!_monsterUIModelAssetLoader->IsLoading()) _monsterPresetText->SetText(chosen.Name);
    });
    _monsterUIModelAssetLoader->LoadMonsterUIModel(
        *preset, [this, preset](Engine::SceneObject*, SingleAssetLoader::CompleteLoadState state) {
            if (state != SingleAssetLoader::CompleteLoadState::Error) _monsterPresetText->SetText(preset->Name);
        });
}

void MyTeamEditScreen::OnUpdatePreset(const UserMonsterPresetPtr& preset) {
    LoadTeam();
    UpdateMonsterInfo(preset);
}

// --- The buttons

void MyTeamEditScreen::OnEditOstrel() {
    const TeamPtr team = PlayersTeams().GetSelectedTeam();
    const MonsterData* const monster = _selectedTeamMonster ? _selectedTeamMonster->Data : nullptr;
    UserMonsterPresetPtr marked;
    if (!team || !monster || !team->TryGetPreset(*monster, marked)) return;
    // Set before the navigation, so the selection is in place by the time the next screen opens.
    GameCore::TrainingCenter()->SetSelectedPreset(marked);
    UINavigation::Instance()->GoNext(Context::DefaultContextId, _presetsScreenTag, marked);
}

void MyTeamEditScreen::SetEditNameButton() {
    const TeamPtr team = PlayersTeams().GetSelectedTeam();
    if (!team) return;
    // Stays off while the popup is open, so the button can't open a second one. Both ways out of
    // the popup have to turn it on again.
    _editNameButton->SetInteractable(false);
    // The callbacks hold this reference instead of a bare this, so they can tell when the screen
    // has gone before the popup closes.
    const Engine::Ref<MyTeamEditScreen> screen = this;
    App::InputPopup popup;
    popup.Title = LocalizationKeys::GetMyTeamTranslation("title_update_team_name");
    popup.MaxCharacterLimit = LongestName;
    popup.ConfirmText = LocalizationKeys::GetChangeButtonTranslation();
    popup.CancelText = LocalizationKeys::GetCancelButtonTranslation();
    popup.InputPlaceholder = LocalizationKeys::GetMyTeamTranslation("placeholder_update_team_name");
    popup.InputText = team->Name;
    popup.ConfirmAction = [screen, team](const std::string& text) {
        if (!screen) return;
        screen->_editNameButton->SetInteractable(true);
        // An empty input keeps the old name; the button has been turned on again by then.
        if (text.empty()) return;
        screen->_teamName->SetText(text);
        team->ChangeName(text);
    };
    popup.OnCancel = [screen] {
        if (screen) screen->_editNameButton->SetInteractable(true);
    };
    Core::App()->ShowInputPopup(popup);
}

void MyTeamEditScreen::OnSave() {
    Teams& teams = PlayersTeams();
    const TeamPtr team = teams.GetSelectedTeam();
    if (!team) return;
    if (team->Exists()) {
        teams.UpdateTeam(team);
    } else {
        teams.CreateTeam(team);
    }
    // Leaves at once, without waiting for the outcome of the save.
    UINavigationContextObjectUtils::GoBackToNavigationElement(this);
}

}  // namespace Ostrels
