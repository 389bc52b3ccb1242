#pragma once
#include <functional>
#include <string>

#include "engine/drawing/Look.h"
#include "engine/world/Prototype.h"
#include "framework/core/objects/MonoObject.h"
#include "framework/ui/widgets/UIButton.h"

namespace Ostrels {

/// A row of buttons of which one is chosen. The template of a button has a text, and a picture named "Button".
class FilterButtons : public MonoObject {
    ENGINE_CLASS(FilterButtons, MonoObject) {
        FIELD(_buttonContainer, Engine::Required);
        FIELD(_filterButtonTemplate, Engine::Required);
        FIELD(_buttonTextColor);
        FIELD(_buttonSelectedTextColor);
        FIELD(_buttonColor);
        FIELD(_buttonSelectedColor);
    }

public:
    /// A click selects the button first.
    UIButton& Add(const std::string& label, std::function<void()> action);
    void SelectButton(UIButton& button);
    /// For a button beside the row, too.
    void SetButtonSelectedVisual(const UIButton& button, bool selected) const;

private:
    Engine::Ref<Engine::SceneObject> _buttonContainer;
    Engine::Prototype<UIButton> _filterButtonTemplate;
    Engine::Color _buttonTextColor = Engine::Palette::TextSoft;
    Engine::Color _buttonSelectedTextColor = Engine::Palette::Text;
    Engine::Color _buttonColor = Engine::Palette::Surface;
    Engine::Color _buttonSelectedColor = Engine::Palette::Accent;
    Engine::Ref<UIButton> _currentSelectedButton;
};

}  // namespace Ostrels
