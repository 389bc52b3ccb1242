#pragma once
#include <functional>
#include <string>

#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/Toggle.h"
#include "framework/ui/widgets/GridView.h"
#include "framework/ui/widgets/IGrayScaleEffect.h"

namespace Ostrels {

/// A cell that the player chooses by its toggle. All parts but the toggle are optional. A subclass shows its element in
/// OnUpdateContent, after the base's.
class SelectableUIElement : public GridViewCell {
public:
    /// Whether the cell turns grey by itself while it cannot be chosen.
    enum class GrayScale : int32_t { Manual = 0, OnChangeInteractableState = 1 };

private:
    ENGINE_CLASS(SelectableUIElement, GridViewCell) {
        FIELD(_toggle, Engine::Required);
        FIELD(_startInteractable);
        FIELD(_text);
        FIELD(_portrait);
        FIELD(_warningIcon);
        FIELD(_portraitContainer);
        FIELD(_selectedBackground);
        FIELD(_portraitCanvasGroup);
        FIELD(_grayScaleEffect);
        FIELD(_grayScaleMode);
    }

public:
    /// Once for each cell; `action` hears when it has been selected.
    template <class T>
    void Initialize(std::function<void(T&)> action, Engine::ToggleGroup* group) {
        Initialize(
            [this, action = std::move(action)](bool selected) {
                if (selected && action) action(dynamic_cast<T&>(*this));
            },
            group);
    }
    void SetToggleAction();
    void SetToggleGroup(Engine::ToggleGroup* group) { _toggle->SetGroup(group); }

    void SetInteractable(bool interactable);
    void SetGrayScaleEffect(bool active);
    void SetText(const std::string& text);
    void ShowText(bool show);
    void SetPortrait(Engine::SpriteRef sprite);
    /// Takes the place of the portrait that was there.
    void SetPortrait(const std::shared_ptr<const Engine::Template>& portrait);
    void ShowPortrait(bool show);
    void ShowWarning(bool show);

    /// The element that the cell shows.
    virtual std::any GetData() { return {}; }
    void MonoDestroy() override;

protected:
    void OnUpdateContent(const GridViewItemData& itemData) override;
    void OnCellSelected(bool selected) override;
    void OnIndexChange(int32_t previousIndex, int32_t currentIndex, int32_t gridSelectedIndex) override;
    virtual void OnSelected(bool selected);
    virtual void OnSetInteractable(bool /*interactable*/) {}

    Engine::Toggle& Toggle() const { return *_toggle; }

private:
    void Initialize(std::function<void(bool)> customAction, Engine::ToggleGroup* group);
    /// Without asking the grid to select the cell.
    void ShowToggle(bool isOn);

    Engine::Ref<Engine::Toggle> _toggle;
    bool _startInteractable = true;
    Engine::Ref<Engine::Text> _text;
    Engine::Ref<Engine::Image> _portrait, _warningIcon;
    Engine::Ref<Engine::SceneObject> _portraitContainer;
    Engine::Ref<Engine::Image> _selectedBackground;
    Engine::Ref<Engine::CanvasGroup> _portraitCanvasGroup;
    Engine::Ref<IGrayScaleEffect> _grayScaleEffect;
    GrayScale _grayScaleMode = GrayScale::Manual;
    bool _initialized = false;
    Engine::TweenRef _tween;
    std::function<void(bool)> _customAction;
    Engine::Subscription _toggleListener;
};
constexpr std::pair<const char*, SelectableUIElement::GrayScale> GrayScaleNames[] = {
    {"Manual", SelectableUIElement::GrayScale::Manual},
    {"OnChangeInteractableState", SelectableUIElement::GrayScale::OnChangeInteractableState}};
constexpr auto& NamesOf(SelectableUIElement::GrayScale) {
    return GrayScaleNames;
}

}  // namespace Ostrels
