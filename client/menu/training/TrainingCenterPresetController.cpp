/*
 * Draws a card from _preset, be it a saved preset or a fresh one made on the spot for a creature.
 * Both Setup overloads make the card appear, store the preset and pass through UpdateUI. The edit
 * button hands on whatever preset the card holds at the click. A change of the favourite toggle
 * goes to the preset, whose callbacks draw the card again.
 */
#include "client/menu/training/TrainingCenterPresetController.h"

#include "client/LocalizationKeys.h"
#include "framework/ui/navigation/UINavigation.h"

namespace Ostrels {

void TrainingCenterPresetController::MonoAwake() {
    RestartUIAnimationState();
    _editPresetButton->Setup([this] {
        if (!_preset) return;
        // The selection is made before navigating, so that it already stands when the edit screen
        // opens.
        GameCore::TrainingCenter()->SetSelectedPreset(_preset);
        UINavigationContextObjectUtils::GoToNextNavigationElement(this, _editScreenTag, _preset);
    });
}

void TrainingCenterPresetController::RestartUIAnimationState() {
    _canvasGroup->SetAlpha(0);
    _hideSequence->SetOnHidePosition();
}

void TrainingCenterPresetController::Appear() {
    constexpr float duration = 0.15f;
    _canvasGroup->SetAlpha(1);
    _hideSequence->Set(false, duration);
}

void TrainingCenterPresetController::Setup(const MonsterData& monsterData) {
    Appear();
    _preset = std::make_shared<UserMonsterPreset>(monsterData);
    const auto presets = GameCore::TrainingCenter()->Presets().GetPresetsByMonster(monsterData.Id());
    // Relies on the list ending with the highest order: if the last preset has order 4, the new
    // one gets 5; without presets it gets 1.
    _preset->Order = presets.empty() ? 1 : presets.back()->Order + 1;  // as the backend will number it
    UpdateUI();
    _monster->UpdateMonsterPortrait(monsterData);
}

void TrainingCenterPresetController::Setup(const UserMonsterPresetPtr& preset) {
    Appear();
    _preset = preset;
    UpdateUI();
}

void TrainingCenterPresetController::UpdateUI() {
    // SetIsOn below could otherwise be heard as a change by the player and end in SetFavorite. The
    // listener is connected again as the last step.
    _favoriteListener.Disconnect();
    if (!_preset) return ResetUI();
    const bool exists = _preset->Exists();
    _name->SetText(exists ? _preset->Name : LocalizationKeys::GetTrainingCenterTranslation("create_preset"));
    // A preset that was never saved shows no alert, whatever IsValid says.
    _invalidAlertIcon->SetActive(exists && !_preset->IsValid);
    if (_existing) _existing->SetActive(exists);
    if (_new) _new->SetActive(!exists);
    _editPresetButton->SetText(LocalizationKeys::GetTrainingCenterTranslation(exists ? "edit" : "create"));
    _favoriteToggle->SetInteractable(exists);
    _favoriteToggle->SetIsOn(_preset->IsFavorite);
    _statsContainer->UpdatePreset(_preset);
    _monster->UpdateMonsterPortrait(*_preset);
    _accessoryController->Setup(_preset, false);
    _skillsController->Setup(_preset, false);
    _favoriteListener = _favoriteToggle->OnValueChanged.Subscribe([this](bool isOn) { SetFavorite(isOn); });
}

void TrainingCenterPresetController::ResetUI() {
    _name->SetText("");
    _favoriteToggle->SetIsOn(false);
    _statsContainer->Reset();
}

void TrainingCenterPresetController::SetFavorite(bool favorite) {
    if (!_preset) return;
    // The card may be gone when the preset calls back, hence the checked reference instead of a
    // bare this. The same function serves both callbacks, so the toggle ends up showing IsFavorite
    // either way.
    const auto update = [self = Engine::Ref<TrainingCenterPresetController>(this)] {
        if (self) self->UpdateUI();
    };
    _preset->SetFavorite(favorite, update, update);
}

}  // namespace Ostrels
