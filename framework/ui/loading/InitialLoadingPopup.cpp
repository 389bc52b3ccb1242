/*
 * Fills the pop-up from a Popup and wires both buttons so that a click closes it and then runs the
 * matching action.
 */
#include "framework/ui/loading/InitialLoadingPopup.h"

#include "framework/core/modules/Core.h"
#include "framework/ui/TextTranslation.h"

namespace Ostrels {

void InitialLoadingPopup::Initialize(const LoadingScreenManager::Popup& popup) {
    _noButton->Owner().SetActive(!popup.HideCancel);
    _title->Owner().SetActive(!popup.Title.empty());
    _title->SetText(LocalizationKeys::GetTextTranslation(popup.Title));
    _message->SetText(LocalizationKeys::GetTextTranslation(popup.Message));
    _yesButtonText->SetText(LocalizationKeys::GetTextTranslation(popup.ConfirmText.value_or("Yes")));
    _noButtonText->SetText(LocalizationKeys::GetTextTranslation(popup.CancelText.value_or("No")));
    // Each button keeps a copy of its action, because closing resets the Popup it came from.
    // Closing comes first; otherwise a pop-up that the action opens would be closed straight away.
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
        // Goes through the manager so that its record of the open pop-up is cleared as well.
        screens->HidePopup();
    } else {
        Owner().Destroy();
    }
}

}  // namespace Ostrels
