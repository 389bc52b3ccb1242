#pragma once
#include <functional>
#include <string>

#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "framework/ui/widgets/PressableOn.h"

namespace Ostrels {

/// The button of all menus. `OnClick` is told of every click; the toolkit's event, which Setup and templates listen to
/// ("_onClick"), only while the button is active and interactable.
class UIButton : public PressableOn<Engine::Button> {
    ENGINE_CLASS(UIButton, PressableOn<Engine::Button>) {
        FIELD(_text);
        FIELD(_animationPivot);
    }

public:
    Engine::Event<const Engine::PointerEvent&> OnPointerEnterEvent;
    Engine::Event<const Engine::PointerEvent&> OnPointerExitEvent;
    Engine::Event<const Engine::PointerEvent&> OnPointerDownEvent;
    Engine::Event<const Engine::PointerEvent&> OnPointerUpEvent;

    /// Replaces what a click does, except for what the template says; an empty text leaves the label as it is.
    void Setup(std::function<void()> action, const std::string& text = {});
    void SetText(const std::string& text);

    void InitialSetup() override;
    void OnPointerEnter(const Engine::PointerEvent& event) override;
    void OnPointerExit(const Engine::PointerEvent& event) override;
    void OnPointerDown(const Engine::PointerEvent& event) override;
    void OnPointerUp(const Engine::PointerEvent& event) override;

protected:
    void SetAnimation(Animation animation) override;

private:
    Engine::Ref<Engine::Text> _text;
    Engine::Ref<Engine::SceneObject> _animationPivot;  // by default its own object
};

}  // namespace Ostrels
