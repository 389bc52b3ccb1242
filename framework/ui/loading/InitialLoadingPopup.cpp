#include "framework/ui/loading/InitialLoadingPopup.h"

#include "framework/core/modules/Core.h"

namespace Ostrels {

void InitialLoadingPopup::Initialize(const LoadingScreenManager::Popup& popup) {
    _noButton->Owner().SetActive(!popup.HideCancel);
    _title->Owner().SetActive(!popup.Title.empty());
    _title->SetText(popup.Title);
    _message->SetText(popup.Message);
    _yesButtonText->SetText(popup.ConfirmText.value_or("Yes"));
    _noButtonText->SetText(popup.CancelText.value_or("No"));
    const auto closeAndCall = [this](std::function<void()> action) {
        return [this, action = std::move(action)] {
            Close();
            if (action) action();
        };
    };
    _yesButton->OnClick().Add(closeAndCall(popup.ConfirmAction));
    _noButton->OnClick().Add(closeAndCall(popup.CancelAction));
}

void InitialLoadingPopup::Close() {
    if (LoadingScreenManager* screens = Core::LoadingScreen()) {
        screens->HidePopup();
    } else {
        Owner().Destroy();
    }
}

}  // namespace Ostrels
