/*
 * Edits a preset in place and keeps a snapshot of it, so that leaving without saving puts the old
 * build back. Initialize takes back earlier edits, makes the snapshot and fills the tabs. OnSave
 * asks about an incomplete preset, drops the snapshot and goes on to Update or Create. An unload
 * that still finds a snapshot takes the edits back. The portrait at the end reloads its model when
 * its preset is edited.
 */
#include "client/menu/training/TrainingCenterEditPresetScreen.h"

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/api/BackendService.h"
#include "client/assets/LoadingTemplatesLoader.h"
#include "client/state/user/TrainingCenterModule.h"
#include "client/state/user/User.h"
#include "framework/core/objects/ContextObjectUtils.h"
#include "framework/services/App.h"
#include "framework/services/Logger.h"
#include "framework/ui/navigation/UINavigation.h"

namespace Ostrels {
namespace {

void TellFailure(const char* title, const std::string& reason) {
    App::ErrorPopup popup;
    popup.Message = reason;
    popup.Title = LocalizationKeys::GetTrainingCenterTranslation(title);
    popup.HideCancel = true;
    Core::App()->ShowErrorPopup(popup);
}

const char* KeyOf(TrainingCenterEditPresetScreen::PopUpType type) {
    constexpr const char* keys[] = {"none", "confirmexit", "incompletepreset", "error"};
    // The type's value is the index, so the keys must stand in the order of PopUpType, and a new
    // type needs its key at the matching place.
    return keys[static_cast<size_t>(type)];
}

}  // namespace

void TrainingCenterEditPresetScreen::OnUIInitialized(const InitializationData&) {
    _cancelButton->Setup([this] { OnCancel(); }, LocalizationKeys::GetCancelButtonTranslation());
    _saveButton->Setup([this] { OnSave(); }, LocalizationKeys::GetSaveButtonTranslation());
}

void TrainingCenterEditPresetScreen::UIBeforeUnload() {
    TakeBackEdits();
    UIContent::UIBeforeUnload();
}

// Here the snapshot goes straight into the preset, while TakeBackEdits goes through the training
// center.
void TrainingCenterEditPresetScreen::MonoDestroy() {
    // With the whole scene; the screens that followed the preset are going as well.
    if (_opened) _preset->TakeBuild(*_opened);
    // Removes the loading display that an unanswered Create has put up under this screen.
    SetBusy(false);
    UIContent::MonoDestroy();
}

void TrainingCenterEditPresetScreen::OnUIUpdateCustomData(std::any& customData) {
    const auto* const preset = std::any_cast<UserMonsterPresetPtr>(&customData);
    if (!preset || !*preset) return Logger::LogError("Invalid custom data", this);
    Initialize(*preset);
}

void TrainingCenterEditPresetScreen::Initialize(const UserMonsterPresetPtr& monsterPreset) {
    // Comes before _preset and _opened change, since it restores the former preset from the former
    // snapshot.
    TakeBackEdits();
    _preset = monsterPreset;
    _opened = *monsterPreset;
    for (const auto& tabs : _tabs) tabs->InitializeWithCustomData(monsterPreset);
}

void TrainingCenterEditPresetScreen::TakeBackEdits() {
    // The snapshot is emptied first, so a second call finds nothing to restore.
    const std::optional<UserMonsterPreset> before = std::exchange(_opened, {});
    auto* const trainingCenter = GameCore::TrainingCenter();
    if (before && trainingCenter) trainingCenter->TakeBackEdits(_preset, *before);
}

void TrainingCenterEditPresetScreen::OnCancel() {
    UINavigationContextObjectUtils::GoBackToNavigationElement(this);
}

// --- Saving ---

void TrainingCenterEditPresetScreen::OnSave() {
    if (!_preset) return;
    _preset->SetValid();
    // The player may confirm after the screen has gone; then nothing is saved.
    const auto save = [self = Engine::Ref<TrainingCenterEditPresetScreen>(this)] {
        if (!self) return;
        // With the snapshot gone, unloading keeps the edits; otherwise going back would undo what
        // is being saved.
        self->_opened.reset();
        self->_preset->Exists() ? self->Update() : self->Create();
    };
    ShowPopup(_preset->IsValid ? PopUpType::None : PopUpType::IncompletePreset, save, {});
}

void TrainingCenterEditPresetScreen::ShowPopup(PopUpType type, Action onConfirm, Action onCancel) {
    // For None the action runs at once, so a valid preset is saved without a question.
    if (type == PopUpType::None) return onConfirm();
    App::ErrorPopup popup;
    popup.Message = LocalizationKeys::GetTrainingCenterPopUpMessage(KeyOf(type));
    popup.Title = LocalizationKeys::GetTrainingCenterPopUpTitle(KeyOf(type));
    popup.ConfirmAction = std::move(onConfirm);
    popup.ConfirmText = LocalizationKeys::GetConfirmButtonTranslation();
    popup.OnCancel = std::move(onCancel);
    popup.CancelText = LocalizationKeys::GetCancelButtonTranslation();
    Core::App()->ShowErrorPopup(popup);
}

void TrainingCenterEditPresetScreen::Update() {
    const auto request = GameCore::TrainingCenter()->Presets().UpdatePreset(_preset);
    request->OnError.Add(
        [](const ResponseHandle& answer) { TellFailure("error_update_preset", BackendService::ErrorTextOf(answer)); });
    // Leaves without waiting for the answer, which is why the failure handler above does not refer
    // to the screen.
    UINavigationContextObjectUtils::GoBackToNavigationElement(this);
}

void TrainingCenterEditPresetScreen::Create() {
    // Unlike an update, a creation keeps the screen open until the answer, with the save button
    // off so that a second press cannot create another preset.
    SetBusy(true);
    const auto request = GameCore::TrainingCenter()->Presets().CreatePreset(_preset);
    const Engine::Ref<TrainingCenterEditPresetScreen> self = this;
    request->OnComplete.Add([self](const RequestHandle<UserMonsterPresetPtr>& answer) {
        // A failed answer is left to the OnError handler, whose routine ends the busy state later.
        if (!self || answer.HasError()) return;
        self->SetBusy(false);
        UINavigationContextObjectUtils::GoBackToNavigationElement(self.Get());
    });
    request->OnError.Add([self](const ResponseHandle& answer) {
        const std::string reason = BackendService::ErrorTextOf(answer);
        // Without the screen there is nothing to close, so the popup alone remains.
        if (!self) return TellFailure("error_create_preset", reason);
        ContextObjectUtils::AddRoutine(self.Get(), 0, self->LeaveAfterReload(reason), UpdateMode::Any);
    });
}

// The reason is taken by value because it is used after the waits. The wait ends when the load
// succeeds or fails, or when the training center is gone.
Enumerator TrainingCenterEditPresetScreen::LeaveAfterReload(std::string reason) {
    // The failure has started a load, which may fail as well.
    const auto isLoading = [] {
        const TrainingCenterModule* const state = GameCore::TrainingCenter();
        return state && !state->Initialized() && !state->IntitError();
    };
    while (isLoading()) co_yield NextStep;
    SetBusy(false);
    UINavigationContextObjectUtils::GoBackToNavigationElement(this);
    TellFailure("error_create_preset", reason);
}

void TrainingCenterEditPresetScreen::SetBusy(bool isBusy) {
    auto* const loading = Core::GetModule<LoadingTemplatesLoader>();
    // The loading is registered under this screen, so adding and removing must use the same key.
    if (loading) isBusy ? loading->AddLoading(this, *_loadingContainer) : loading->RemoveLoading(this);
    // MonoDestroy calls this too, when the button may already be gone.
    if (_saveButton) _saveButton->SetInteractable(!isBusy);
}

// --- The model ---

void OstrelTabPortrait::MonoAwake() {
    _editListener = GameCore::TrainingCenter()->RegisterOnUpdatePreset([this](const UserMonsterPresetPtr& preset) {
        // Compared by pointer, so edits of other presets do not reload this model.
        if (preset && preset == _preset) _monsterUIModelAssetLoader->LoadMonsterUIModel(*preset);
    });
}

void OstrelTabPortrait::OnUIContentUpdateCustomData(std::any& customData) {
    const auto* const monster = std::any_cast<const MonsterData*>(&customData);
    const auto* const preset = std::any_cast<UserMonsterPresetPtr>(&customData);
    // The data can be a creature or a preset. For a bare creature this becomes null, and later
    // preset edits leave the portrait alone.
    _preset = preset ? *preset : nullptr;
    if (monster && *monster) _monsterUIModelAssetLoader->LoadMonsterUIModel(**monster);
    if (_preset) _monsterUIModelAssetLoader->LoadMonsterUIModel(*_preset);
}

}  // namespace Ostrels
