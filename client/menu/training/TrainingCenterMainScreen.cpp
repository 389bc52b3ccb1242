/*
 * Fills the grid of creatures and keeps the info panel, the preset count and the presets button in
 * step with the chosen one. A choice in the grid ends in OnSelectMonster, which sets
 * _selectedMonster. The buttons and the preset listener read that pointer later, when they are
 * triggered.
 */
#include "client/menu/training/TrainingCenterMainScreen.h"

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/state/user/TrainingCenterModule.h"
#include "client/state/user/User.h"
#include "framework/services/Logger.h"
#include "framework/ui/navigation/UINavigation.h"

namespace Ostrels {

void TrainingCenterMainScreen::OnUIInitialized(const InitializationData&) {
    SetupButtons();
    // The action is in place before the grid is filled and its first element picked, so that a
    // choice made there is not lost.
    _ostrelsGridController->SetOnSelectAction(
        [this](const SelectableMonsterGridElement& element) { OnSelectMonster(element); });
    _ostrelsGridController->InitializeGrid();
    _ostrelsGridController->SelectGridElement(0, true);
    _presetListener = GameCore::TrainingCenter()->Presets().OnChanged.Subscribe([this](const UserMonsterPresets&) {
        // Presets can change while no creature is chosen; the check keeps the null pointer from
        // being followed.
        if (_selectedMonster) UpdatePresetsCounter(_selectedMonster->Id());
    });
}

void TrainingCenterMainScreen::SetupButtons() {
    const auto follow = [this](int32_t tag) {
        // The creature is read through this at the click. A copy taken here would stay null, as
        // the buttons are set up before the first choice.
        return [this, tag] { UINavigationContextObjectUtils::GoToNextNavigationElement(this, tag, _selectedMonster); };
    };
    if (_contractButton) {
        _contractButton->Setup(follow(_contractScreenTag), LocalizationKeys::GetTrainingCenterTranslation("contract"));
        _contractButton->Owner().SetActive(false);
    }
    _presetsButton->Setup(follow(_presetsScreenTag), LocalizationKeys::GetTrainingCenterTranslation("presets"));
}

void TrainingCenterMainScreen::OnSelectMonster(const SelectableMonsterGridElement& selectedElement) {
    // An element without data leaves the earlier choice and its panel as they were.
    if (!selectedElement.Data) return Logger::LogError("Invalid selected monster", this);
    _selectedMonster = selectedElement.Data;
    _monsterInfoController->UpdateMonster(*_selectedMonster);
    UpdatePresetsCounter(_selectedMonster->Id());
    // The backend refuses presets of a creature that the player has not got.
    UserMonsterPtr owned;
    _presetsButton->SetInteractable(
        GameCore::TrainingCenter()->UserMonsters().TryGetMonster(_selectedMonster->Id(), owned));
}

void TrainingCenterMainScreen::UpdatePresetsCounter(const std::string& monsterKey) {
    const size_t count = GameCore::TrainingCenter()->Presets().GetPresetsByMonster(monsterKey).size();
    _presetsCounter->SetText(LocalizationKeys::GetPresetsCreated({"PRESETCOUNT", std::to_string(count)}));
}

}  // namespace Ostrels
