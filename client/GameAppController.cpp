/*
 * Turns the framework's requests for pop-ups into screens of the navigation, and falls back to the
 * loading screen when the navigation cannot show them. Both ways need the same content in
 * different types: MakeCustomData fills the one for the navigation, ShowOnLoadingScreen passes on
 * the other. The error at start-up also stops requests and the back key before it shows anything.
 */
#include "client/GameAppController.h"

#include "client/AppClose.h"
#include "client/LocalizationKeys.h"
#include "client/NodeIds.h"
#include "framework/core/modules/Core.h"
#include "framework/core/objects/Context.h"
#include "framework/services/backend/TessikHttpRequestsModule.h"
#include "framework/ui/loading/LoadingScreenManager.h"
#include "framework/ui/navigation/UINavigation.h"
#include "framework/ui/popups/PopUpCustomData.h"

namespace Ostrels {
namespace {

// Does nothing if there is no loading screen.
void ShowOnLoadingScreen(LoadingScreenManager::Popup popup) {
    if (LoadingScreenManager* loadingScreen = Core::LoadingScreen()) loadingScreen->ShowPopup(std::move(popup));
}

/// What both kinds of pop-ups of the navigation share.
template <class Data, class Popup>
Data MakeCustomData(const Popup& popup) {
    // Data and Popup only need fields of these names, so errors and input questions share this
    // code. The default texts replace missing ones; a text that is present but empty stays empty.
    Data data;
    data.Title = popup.Title;
    data.Message = popup.Message;
    data.ConfirmAction = popup.ConfirmAction;
    data.CancelAction = popup.OnCancel;
    data.HideCancel = popup.HideCancel;
    data.ConfirmText = popup.ConfirmText.value_or("Ok");
    data.CancelText = popup.CancelText.value_or("Cancel");
    return data;
}

}  // namespace

void GameAppController::ShowErrorPopup(const App::ErrorPopup& popup) {
    UINavigation* navigation = UINavigation::Instance();
    // The conditions run from left to right, so GoNext is called only once the navigation is
    // ready. If it opens nothing, the error still reaches the loading screen below.
    if (Core::Initialized() && navigation && navigation->Initialized() &&
        navigation->GoNext(Context::DefaultContextId, NodeIds::ErrorTag, MakeCustomData<BasePopUpCustomData>(popup))) {
        return;
    }
    ShowOnLoadingScreen({.Message = popup.Message,
                         .Title = popup.Title,
                         .ConfirmAction = popup.ConfirmAction,
                         .CancelAction = popup.OnCancel,
                         .HideCancel = popup.HideCancel,
                         .ConfirmText = popup.ConfirmText.value_or("Ok"),
                         .CancelText = popup.CancelText});
}

// Requests and the back key are stopped first, so that no answer or key press changes the game
// behind the message. Nothing here lets them go on again: both pop-ups offer only Core::Reset.
void GameAppController::ShowErrorOnInitializationPopup(const std::string& message) {
    if (HttpRequests* requests = Core::HttpRequests()) requests->PauseRequestEventsProcessing = true;
    if (auto* requests = Core::GetModule<TessikHttpRequestsModule>()) requests->PauseRequestEventsProcessing = true;
    if (auto* appClose = Core::GetModule<AppClose>()) appClose->BlockEscape(true);

    UINavigation* navigation = UINavigation::Instance();
    // A loading screen would cover the game's own pop-up.
    const bool isCovered = Core::LoadingScreen() && Core::LoadingScreen()->IsActive();
    if (Core::Initialized() && navigation && !isCovered) {
        BasePopUpCustomData data;
        data.Message =
            message.empty() ? LocalizationKeys::GetErrorTranslation("client_default_reset_message") : message;
        data.ConfirmText = LocalizationKeys::GetButtonTranslation("ok");
        data.ConfirmAction = &Core::Reset;
        data.HideCancel = true;
        // If the screen does not open, the loading screen takes over.
        if (navigation->GoNextNode(Context::DefaultContextId, NodeIds::StartUpError, data)) return;
    }
    // An empty message becomes a fixed English sentence here, without a look at the translations.
    ShowOnLoadingScreen({.Message = message.empty() ? "An error occurred. Please restart the game." : message,
                         .Title = {},
                         .ConfirmAction = &Core::Reset,
                         .CancelAction = {},
                         .HideCancel = true,
                         .ConfirmText = "Ok",
                         .CancelText = {}});
}

void GameAppController::ShowInputPopup(const App::InputPopup& popup) {
    UINavigation* navigation = UINavigation::Instance();
    // There is no field for text on the loading screen, so the confirm action stays empty and only
    // cancelling reports back.
    if (!Core::Initialized() || !navigation) {
        ShowOnLoadingScreen({.Message = popup.Message,
                             .Title = popup.Title,
                             .ConfirmAction = {},
                             .CancelAction = popup.OnCancel,
                             .HideCancel = popup.HideCancel,
                             .ConfirmText = popup.ConfirmText.value_or("Ok"),
                             .CancelText = popup.CancelText});
        return;
    }
    auto data = MakeCustomData<InputPopUpCustomData>(popup);
    // These three exist only for input, so MakeCustomData does not fill them.
    data.InputText = popup.InputText;
    data.InputPlaceHolder = popup.InputPlaceholder;
    data.CharacterLimit = popup.MaxCharacterLimit;
    navigation->GoNext(Context::DefaultContextId, NodeIds::InputTag, data);
}

}  // namespace Ostrels
