#include "client/menu/shared/FilterButtons.h"

#include "engine/ui/Image.h"
#include "engine/world/World.h"

namespace Ostrels {

UIButton& FilterButtons::Add(const std::string& label, std::function<void()> action) {
    UIButton* const button = GetWorld().Instantiate(_filterButtonTemplate, _buttonContainer.Get());
    button->Owner().SetActive(true);
    button->Setup(
        [this, button, action = std::move(action)] {
            SelectButton(*button);
            action();
        },
        label);
    SetButtonSelectedVisual(*button, false);
    return *button;
}

void FilterButtons::SelectButton(UIButton& button) {
    if (_currentSelectedButton == &button) return;
    if (_currentSelectedButton) SetButtonSelectedVisual(*_currentSelectedButton, false);
    _currentSelectedButton = &button;
    SetButtonSelectedVisual(button, true);
}

void FilterButtons::SetButtonSelectedVisual(const UIButton& button, bool selected) const {
    if (auto* const text = button.Owner().GetInChildren<Engine::Text>(true)) {
        text->SetColor(selected ? _buttonSelectedTextColor : _buttonTextColor);
    }
    const Engine::SceneObject* const face = button.Owner().Find("Button");
    if (auto* const image = face ? face->Get<Engine::Image>() : nullptr) {
        image->SetColor(selected ? _buttonSelectedColor : _buttonColor);
    }
}

}  // namespace Ostrels
