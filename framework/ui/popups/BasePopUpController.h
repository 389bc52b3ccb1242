#pragma once
#include <any>
#include <functional>

#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Text.h"
#include "framework/ui/navigation/UIContent.h"
#include "framework/ui/popups/PopUpCustomData.h"

namespace Ostrels {

/// A question with one or two answers. Open it through the navigation with BasePopUpCustomData; it closes itself.
class BasePopUpController : public UIContent {
    ENGINE_CLASS(BasePopUpController, UIContent) {
        FIELD(_title, Engine::Required);
        FIELD(_message, Engine::Required);
        FIELD(_yesButton, Engine::Required);
        FIELD(_yesButtonText, Engine::Required);
        FIELD(_noButton, Engine::Required);
        FIELD(_noButtonText, Engine::Required);
        FIELD(_canvas);
    }

public:
    void MonoDestroy() override;

protected:
    void OnUIInitialized(const InitializationData& initData) override;
    void OnUIUpdateCustomData(std::any& customData) override;
    /// For the data of a derived pop-up.
    virtual void InternalOnSetCustomData(std::any& /*customData*/) {}
    virtual void InternalClose() {}

    Engine::Ref<Engine::Text> _title, _message;
    Engine::Ref<Engine::Button> _yesButton;
    Engine::Ref<Engine::Text> _yesButtonText;
    Engine::Ref<Engine::Button> _noButton;
    Engine::Ref<Engine::Text> _noButtonText;
    std::function<void()> _confirmAction;

private:
    void Show(const BasePopUpCustomData& data);
    void Close();
    /// The first one counts, and the action comes last: it may open the next screen.
    void Answer(std::function<void()> action);

    Engine::Ref<Engine::Canvas> _canvas;
    std::function<void()> _cancelAction;
    Engine::Subscription _onYes, _onNo;
    bool _closeCalled = false;
};

/// Asks for a line of text, with InputPopUpCustomData. The return key confirms it.
class InputPopUpController : public BasePopUpController {
    ENGINE_CLASS(InputPopUpController, BasePopUpController) { FIELD(_inputField, Engine::Required); }

protected:
    void InternalOnSetCustomData(std::any& customData) override;

private:
    Engine::Ref<Engine::InputField> _inputField;
    Engine::Subscription _onSubmit;
};

}  // namespace Ostrels
