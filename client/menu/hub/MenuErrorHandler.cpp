#include "client/menu/hub/MenuErrorHandler.h"

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/api/sources/SocketModule.h"
#include "framework/services/App.h"
#include "framework/services/backend/TessikHttpRequestsModule.h"

namespace Ostrels {
namespace {

void StartAnew(const char* errorKey) {
    Core::App()->ShowErrorOnInitializationPopup(LocalizationKeys::GetErrorTranslation(errorKey));
}

void OnRequestError(const ResponseHandle& response) {
    if (response.StatusCode() == ResponseHandle::Unauthorized) StartAnew("client_unauthorized_message");
}

void OnSocketError(const std::string& text) {
    if (text.find("Invalid token") != std::string::npos) StartAnew("client_socket_error_message");
}

}  // namespace

void MenuErrorHandler::MonoAwake() {
    // Only the backend's own connections: whether a refused renewal ends the sign-in, OnlineSession decides.
    if (auto* backend = Core::GetModule<TessikHttpRequestsModule>()) {
        _backendListener = backend->OnError.Subscribe(&OnRequestError);
    }
    if (SocketModule* socket = GameCore::Socket()) _socketListener = socket->OnError.Subscribe(&OnSocketError);
}

}  // namespace Ostrels
