/*
 * Declares the team editor: slots for the monsters and the tamer, grids for monsters, tamers and
 * skills, and the panels that each edit mode slides in or out. The slot handlers set the mode and
 * the place, the grid handlers change the team, and the two meet in _selectedTeamMonster, the slot
 * a chosen monster goes to.
 */
#pragma once
#include <vector>

#include "client/assets/AssetLoaderComponents.h"
#include "client/menu/grids/ItemGrids.h"
#include "client/menu/team/MyTeamEditPresets.h"
#include "client/widgets/HideSequence.h"
#include "framework/ui/navigation/UIContent.h"
#include "framework/ui/widgets/UIButton.h"
#include "framework/ui/widgets/UIToggle.h"

namespace Ostrels {

/// What the grids of the editor are there for.
enum class TeamEditState { Monsters = 0, Tamer = 1, Skill = 2 };

/// Puts a team together: a place for each creature and one for the tamer, and the grids to fill them from. Everything
/// changes the working copy of Teams; only saving sends it. Opened with that copy.
class MyTeamEditScreen : public UIContent {
    // The two toggles and the lists are not marked Required. An absent toggle is skipped when the
    // handlers are bound, and an empty list simply gives its loops nothing to do.
    ENGINE_CLASS(MyTeamEditScreen, UIContent) {
        FIELD(_teamName, Engine::Required);
        FIELD(_editNameButton, Engine::Required);
        FIELD(_saveButton, Engine::Required);
        FIELD(_editOstrelButton, Engine::Required);
        FIELD(_tamerInfo);
        FIELD(_teamSkill);
        FIELD(_presetsController, Engine::Required);
        FIELD(_ostrelsGridController, Engine::Required);
        FIELD(_tamersGridController, Engine::Required);
        FIELD(_tamerSkillsGridController, Engine::Required);
        FIELD(_monsterUIModelAssetLoader, Engine::Required);
        FIELD(_monsterPresetText, Engine::Required);
        FIELD(_monstersToggleGroup, Engine::Required);
        FIELD(_monsters);
        FIELD(_monstersView);
        FIELD(_tamersView);
        FIELD(_monsterHideSequences);
        FIELD(_tamerHideSequences);
        FIELD(_skillHideSequences);
        FIELD(_tamerUIModelAssetLoader, Engine::Required);
        FIELD(_tamer, Engine::Required);
        FIELD(_presetsScreenTag, Engine::Required);
    }

public:
    void MonoAwake() override;
    void MonoDestroy() override;

protected:
    void OnUIInitialized(const InitializationData& initData) override;
    void OnUIUpdateCustomData(std::any& customData) override;

private:
    using HideSequences = std::vector<Engine::Ref<Ostrels::HideSequence>>;
    using Views = std::vector<Engine::Ref<Engine::CanvasGroup>>;

    // Can be called again after each change; without a selected team it does nothing.
    void LoadTeam();
    void ToggleEditMode(TeamEditState state);
    // Needs _team to be set, because it reads the tamer, skill and monsters to jump to from it.
    void FillGrids();

    // Takes the slot as non-const, unlike the handlers below, because its address is kept in
    // _selectedTeamMonster.
    void OnSelectTeamMonster(SelectableMonsterGridElement& slot);
    void OnSelectTeamTamer(const SelectableTamerGridElement& slot);
    // Does nothing unless a slot with a monster in it has been chosen before.
    void OnSelectGridMonster(const SelectableMonsterGridElement& cell);
    void OnSelectGridTamer(const SelectableTamerGridElement& cell);
    void OnSelectGridTamerSkill(const SelectableTamerSkillGridElement& cell);

    /// Null changes nothing.
    void UpdateMonsterInfo(const UserMonsterPresetPtr& preset);
    void OnUpdatePreset(const UserMonsterPresetPtr& preset);

    void OnEditOstrel();
    void SetEditNameButton();
    void OnSave();

    Engine::Ref<Engine::Text> _teamName;
    Engine::Ref<UIButton> _editNameButton, _saveButton, _editOstrelButton;
    Engine::Ref<Engine::Toggle> _tamerInfo, _teamSkill;
    Engine::Ref<MyTeamEditPresetsController> _presetsController;
    Engine::Ref<OstrelsGridController> _ostrelsGridController;
    Engine::Ref<TamersGridController> _tamersGridController;
    Engine::Ref<TamerSkillsGridController> _tamerSkillsGridController;
    Engine::Ref<MonsterUIModelAssetLoaderComponent> _monsterUIModelAssetLoader;
    Engine::Ref<Engine::Text> _monsterPresetText;
    Engine::Ref<Engine::ToggleGroup> _monstersToggleGroup;
    // Slots beyond the team's presets are switched off, and presets beyond the last slot are not
    // drawn.
    std::vector<Engine::Ref<SelectableMonsterGridElement>> _monsters;
    // The Tamer and Skill modes share _tamersView; only the panels differ between them.
    Views _monstersView, _tamersView;
    HideSequences _monsterHideSequences, _tamerHideSequences, _skillHideSequences;
    Engine::Ref<TamerUIModelAssetLoaderComponent> _tamerUIModelAssetLoader;
    Engine::Ref<SelectableTamerGridElement> _tamer;
    int32_t _presetsScreenTag = 0;

    // The team the screen was opened with, read only to place the grids. The other methods ask
    // Teams for the selected team.
    TeamPtr _team;
    // Empty until LoadTeam picks the first slot or the player clicks one.
    Engine::Ref<SelectableMonsterGridElement> _selectedTeamMonster;
    // Its callback captures this, so the subscription must not outlive the screen.
    Engine::Subscription _presetListener;
};

}  // namespace Ostrels
