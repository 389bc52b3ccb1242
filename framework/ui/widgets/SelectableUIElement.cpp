/*
 * Keeps the toggle, the highlight and the optional parts of a grid cell in step with what is
 * selected. A change of the toggle goes through the listener to SetSelected, while OnCellSelected
 * and OnIndexChange write the toggle through ShowToggle, with the listener off. Initialize stores
 * the action and the group once.
 */
#include "framework/ui/widgets/SelectableUIElement.h"

#include "engine/world/World.h"
#include "framework/core/objects/ObjectsUtils.h"
#include "framework/services/Logger.h"
#include "framework/ui/sequences/TweenManager.h"

namespace Ostrels {

void SelectableUIElement::Initialize(std::function<void(bool)> customAction, Engine::ToggleGroup* group) {
    if (std::exchange(_initialized, true)) return;
    _customAction = std::move(customAction);
    // A toggle that starts on has no change to report, so its highlight is set here; the custom
    // action is not called for it.
    if (_toggle->IsOn()) OnSelected(true);
    SetGrayScaleEffect(false);
    SetToggleAction();
    SetToggleGroup(group);
}

void SelectableUIElement::MonoDestroy() {
    if (_tween) _tween->Kill();
}

// --- Selection

void SelectableUIElement::SetToggleAction() {
    _toggleListener = _toggle->OnValueChanged.Subscribe([this](bool isOn) { SetSelected(isOn); });
}

void SelectableUIElement::ShowToggle(bool isOn) {
    // With the listener still connected, the write below would come back as a new selection
    // through SetSelected.
    _toggleListener.Disconnect();
    _toggle->SetIsOn(isOn);
    // A group may want to keep it on until another cell is.
    if (_toggle->IsOn() != isOn) _toggle->SetWithoutNotify(isOn);
    SetToggleAction();
}

void SelectableUIElement::OnCellSelected(bool selected) {
    ShowToggle(selected);
    if (_customAction) _customAction(selected);
    OnSelected(selected);
}

void SelectableUIElement::OnSelected(bool selected) {
    if (_selectedBackground) _selectedBackground->Owner().SetActive(selected);
}

void SelectableUIElement::OnIndexChange(int32_t, int32_t currentIndex, int32_t gridSelectedIndex) {
    // The choice belongs to the item and not to the object that shows it.
    const bool isSelected = currentIndex == gridSelectedIndex;
    // A cell that showed item 3, the selected one, and now shows item 7 turns off here. The custom
    // action stays silent, since nothing was chosen.
    if (_toggle->IsOn() != isSelected) ShowToggle(isSelected);
    OnSelected(isSelected);
}

// --- Looks

void SelectableUIElement::OnUpdateContent(const GridViewItemData&) {
    // Every content update puts the starting state back, so a subclass that wants another one must
    // set it after calling the base.
    SetInteractable(_startInteractable);
}

void SelectableUIElement::SetInteractable(bool interactable) {
    _toggle->SetInteractable(interactable);
    OnSetInteractable(interactable);
    if (_grayScaleMode == GrayScale::OnChangeInteractableState) SetGrayScaleEffect(!interactable);
}

void SelectableUIElement::SetGrayScaleEffect(bool active) {
    if (_grayScaleEffect) _grayScaleEffect->SetIntensity(active ? 1 : 0);
}

void SelectableUIElement::SetText(const std::string& text) {
    if (!_text) return;
    _text->SetText(text);
    ShowText(true);
}

void SelectableUIElement::ShowText(bool show) {
    if (_text) _text->Owner().SetActive(show);
}

void SelectableUIElement::ShowWarning(bool show) {
    if (_warningIcon) _warningIcon->Owner().SetActive(show);
}

void SelectableUIElement::SetPortrait(Engine::SpriteRef sprite) {
    if (!_portrait) return Logger::LogError("Portrait is null", this);
    _portrait->SetSprite(std::move(sprite));
    ShowPortrait(true);
}

void SelectableUIElement::SetPortrait(const std::shared_ptr<const Engine::Template>& portrait) {
    if (!_portraitContainer) return Logger::LogError("Portrait container is null", this);
    ShowPortrait(true);
    // The old children must go before the new portrait is made under the same parent, or they
    // would be destroyed along with it or shown beside it.
    ObjectsUtils::DestroyAllChildrenImmediate(*_portraitContainer);
    if (Engine::SceneObject* const made = GetWorld().Instantiate(portrait, _portraitContainer.Get())) made->Stretch();
}

void SelectableUIElement::ShowPortrait(bool show) {
    if (!_portraitCanvasGroup) return;
    // An earlier fade must not go on writing the same alpha.
    if (_tween) _tween->Kill();
    _tween = TweenExt::Run(Engine::Tween::To(_portraitCanvasGroup.Get(), &Engine::CanvasGroup::Alpha,
                                             &Engine::CanvasGroup::SetAlpha, show ? 1.0f : 0.0f, 0),
                           this, UpdateMode::Any);
}

}  // namespace Ostrels
