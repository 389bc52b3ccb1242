/*
 * Fills a fixed set of buttons with the presets of one monster and passes the player's choice to
 * Teams. Setup gives each button a preset or an empty item, and the button draws or resets itself
 * accordingly. A click comes back through OnSelectPreset, which hands a valid preset to Teams and
 * the listener, or shows a popup and restores the former mark. SelectPreset sets the marks from
 * code.
 */
#include "client/menu/team/MyTeamEditPresets.h"

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/assets/MenuAssetsLoader.h"
#include "client/state/gamedata/Extensions.h"
#include "client/state/user/Teams.h"
#include "client/state/user/TrainingCenterModule.h"
#include "client/state/user/User.h"
#include "framework/services/App.h"
#include "framework/services/Logger.h"

namespace Ostrels {

// --- MyTeamEditPresetButton

void MyTeamEditPresetButton::Reset() {
    Data = nullptr;
    ShowPortrait(false);
    ShowText(false);
    ShowWarning(false);
    SetInteractable(false);
    if (_name) _name->SetText("");
}

void MyTeamEditPresetButton::OnUpdateContent(const GridViewItemData& itemData) {
    if (!itemData.Data.has_value()) return Reset();
    const auto* const preset = itemData.As<UserMonsterPresetPtr>();
    // Returns before Data is set, so after a wrong item the button keeps what it showed before.
    if (!preset || !*preset) return Logger::LogError("Incorrect item data.", this);
    Data = *preset;
    ShowWarning(!Data->IsValid);
    UpdateMonsterPortrait(Data->Monster());
    SetInteractable(Data->IsValid);
    if (_name) _name->SetText(Data->Name);
}

void MyTeamEditPresetButton::UpdateMonsterPortrait(const MonsterData& monsterData) {
    const auto* const assets = Core::GetModule<MenuAssetsLoader>();
    Engine::SpriteRef sprite;
    // Without the loader module or a sprite for this id, the monster's name takes the place of the
    // portrait.
    const bool hasSprite = assets && assets->TryGetMonsterPortraitSprite(monsterData.Id(), sprite);
    if (hasSprite) {
        SetPortrait(sprite);
        return ShowText(false);
    }
    ShowPortrait(false);
    SetText(MonsterDataExt::GetName(monsterData));
}

// --- MyTeamEditPresetsController

void MyTeamEditPresetsController::Setup(const MonsterData& monster, Listener onSelectPreset) {
    _onSelectPreset = std::move(onSelectPreset);
    const auto presets = GameCore::TrainingCenter()->Presets().GetPresetsByMonster(monster.Id());
    for (size_t i = 0; i < _presetButtons.size(); ++i) {
        MyTeamEditPresetButton& button = *_presetButtons[i];
        button.Initialize<MyTeamEditPresetButton>([this](MyTeamEditPresetButton& chosen) { OnSelectPreset(chosen); },
                                                  _toggleGroup.Get());
        const auto index = static_cast<int32_t>(i);
        // With 2 presets and 4 buttons, buttons 0 and 1 get a preset and buttons 2 and 3 an empty
        // any, which resets them. Presets beyond the last button are not shown.
        button.UpdateContent(index, {i < presets.size() ? std::any(presets[i]) : std::any(), index});
    }
}

void MyTeamEditPresetsController::SelectPreset(const UserMonsterPreset& preset) {
    // Should SetSelected call back into OnSelectPreset, the flag makes that call return at once,
    // so marking never counts as a choice.
    _isMarking = true;
    for (const auto& button : _presetButtons) button->SetSelected(button->Data && button->Data->Id == preset.Id);
    _isMarking = false;
}

void MyTeamEditPresetsController::OnSelectPreset(const MyTeamEditPresetButton& button) {
    Teams& teams = GameCore::User()->Teams();
    // A copy, so chosen stays the same even if the calls below refill the button.
    const UserMonsterPresetPtr chosen = button.Data;
    const UserMonsterPresetPtr selected = teams.GetSelectedPreset();
    if (_isMarking || !chosen || (selected && selected->Id == chosen->Id)) return;
    if (chosen->IsValid) {
        teams.SetSelectedPreset(chosen);
        if (_onSelectPreset) _onSelectPreset(*chosen);
        return;
    }
    Core::App()->ShowErrorPopup({.Message = LocalizationKeys::GetMyTeamPopUpMessage("invalidpreset"),
                                 .Title = LocalizationKeys::GetMyTeamPopUpTitle("invalidpreset"),
                                 .ConfirmAction = {},
                                 .ConfirmText = LocalizationKeys::GetConfirmButtonTranslation(),
                                 .OnCancel = {},
                                 .CancelText = LocalizationKeys::GetCancelButtonTranslation(),
                                 .HideCancel = false});
    // Moves the mark from the refused button back to the preset that Teams still holds.
    if (selected) SelectPreset(*selected);
}

}  // namespace Ostrels
