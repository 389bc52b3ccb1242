/*
 * Passes the engine's low-memory notice on as the module event and forwards pop-up requests to a
 * single controller, which the constructor obtains from the registered implementations. Pop-up
 * requests first pass CanShowPopup, so they are dropped while there is no controller or once
 * start-up has failed. The initialization pop-up is what sets that failure flag, and nothing here
 * clears it again.
 */
#include "framework/services/App.h"

#include <utility>

#include "engine/world/Log.h"
#include "engine/world/World.h"
#include "framework/core/modules/Core.h"
#include "framework/core/modules/ReflectionHelpers.h"
#include "framework/services/Logger.h"

namespace Ostrels {

App::App() {
    _lowMemoryListener = Core::World()->Application.OnLowMemory.Subscribe([this] { InvokeMemoryLow(); });
    ReflectionHelpers::InstantiateClassOfType<IAppController>(
        [this](std::unique_ptr<IAppController> controller) { _controller = std::move(controller); });
    if (!_controller) Engine::Log::Error("AppController not found, error popups will not be shown.");
}

void App::InvokeMemoryLow() {
    Logger::LogWarning("Low memory detected");
    OnMemoryLow.Raise();
}

void App::ShowErrorPopup(const ErrorPopup& popup) {
    if (CanShowPopup()) _controller->ShowErrorPopup(popup);
}

void App::ShowErrorOnInitializationPopup(const std::string& message) {
    if (!CanShowPopup()) return;
    // Set before the controller is called, so a pop-up that is requested while this one is being
    // opened is refused as well.
    _hasStartFailed = true;
    _controller->ShowErrorOnInitializationPopup(message);
}

void App::ShowInputPopup(const InputPopup& popup) {
    if (CanShowPopup()) _controller->ShowInputPopup(popup);
}

void App::ShowErrorPopup(const std::string& message, std::function<void()> confirmAction,
                         std::optional<std::string> confirmText) {
    ErrorPopup popup;
    popup.Message = message;
    popup.ConfirmAction = std::move(confirmAction);
    popup.ConfirmText = std::move(confirmText);
    popup.HideCancel = true;
    ShowErrorPopup(popup);
}

void App::Dispose() {
    _lowMemoryListener.Disconnect();
    _sessionInfo.Dispose();
}

}  // namespace Ostrels
