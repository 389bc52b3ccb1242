#include "framework/ui/popups/BasePopUpController.h"

#include "framework/core/objects/ContextObjectUtils.h"
#include "framework/ui/navigation/UINavigation.h"
#include "framework/ui/popups/UIElementsExt.h"

namespace Ostrels {

void BasePopUpController::OnUIInitialized(const InitializationData& initData) {
    if (!_canvas || !_canvas->OverridesSorting()) return;
    _canvas->SetSortingOrder(_canvas->SortingOrder() + static_cast<int>(initData.Pivot->Children().size()));
}

void BasePopUpController::OnUIUpdateCustomData(std::any& customData) {
    if (const auto* data = std::any_cast<BasePopUpCustomData>(&customData)) Show(*data);
    if (const auto* data = std::any_cast<InputPopUpCustomData>(&customData)) Show(*data);
    InternalOnSetCustomData(customData);
}

void BasePopUpController::Show(const BasePopUpCustomData& data) {
    _noButton->Owner().SetActive(!data.HideCancel);
    _cancelAction = data.CancelAction;
    _title->Owner().SetActive(!data.Title.empty());
    _title->SetText(data.Title);
    _message->SetText(data.Message);
    _yesButtonText->SetText(data.ConfirmText.value_or("Yes"));
    _noButtonText->SetText(data.CancelText.value_or("No"));
    CloseOnClick(*_yesButton, data.ConfirmAction);
    CloseOnClick(*_noButton, data.CancelAction);
}

void BasePopUpController::CloseOnClick(Engine::Button& button, std::function<void()> action) {
    button.OnClick().Add([this, &button, action = std::move(action)] {
        Close();
        if (action) action();
        button.OnClick().RemoveAll();
    });
}

void BasePopUpController::Close() {
    _closeCalled = true;
    if (UINavigation* navigation = UINavigation::Instance(); navigation && _uiNodeHandler) {
        navigation->GoBackBeforeNode(ContextObjectUtils::GetContextId(this), _uiNodeHandler->Node().Id);
    }
    InternalClose();
}

void BasePopUpController::MonoDestroy() {
    if (_yesButton) _yesButton->OnClick().RemoveAll();
    if (_noButton) _noButton->OnClick().RemoveAll();
    if (!_closeCalled && _cancelAction) _cancelAction();
}

void InputPopUpController::InternalOnSetCustomData(std::any& customData) {
    const auto* const data = std::any_cast<InputPopUpCustomData>(&customData);
    if (!data) return;
    _inputField->SetText(data->InputText);
    _inputField->SetCharacterLimit(data->CharacterLimit);
    _inputField->SetPlaceholder(data->InputPlaceHolder);
    _yesButton->OnClick().Add([this, action = data->ConfirmAction] {
        if (action) action(_inputField->GetText());
    });
    UIElementsExt::SetFocus(*_inputField);
}

}  // namespace Ostrels
