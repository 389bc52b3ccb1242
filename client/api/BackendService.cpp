#include "client/api/BackendService.h"

#include "client/LocalizationKeys.h"
#include "client/api/APIRequests.h"
#include "framework/services/App.h"

namespace Ostrels {

std::string BackendService::ErrorCodeOf(const ResponseHandle& response) {
    const Json& body = response.JsonMessage();
    for (const char* key : {"cause", "code", "message"}) {
        if (const Json* value = body.Find(key); value && !value->Text().empty()) return value->Text();
    }
    return response.Message();
}

std::string BackendService::ErrorTextOf(const ResponseHandle& response) {
    std::string text;
    if (LocalizationKeys::TryGetTranslation(LocalizationKeys::GetErrorTranslation.For(ErrorCodeOf(response)), text)) {
        return text;
    }
    text = APIRequests::GetErrorText(response.JsonMessage());
    return text.empty() ? response.Message() : text;
}

void BackendService::ShowError(const std::string& message, const ResponseHandle& response) {
    Core::App()->ShowErrorPopup(message);
    Logger::LogError(message + ": " + response.Message());
}

std::string BackendService::Escape(std::string_view text) {
    constexpr std::string_view digits = "0123456789ABCDEF";
    std::string escaped;
    for (const char c : text) {
        const auto byte = static_cast<unsigned char>(c);
        const bool isPlain = (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || c == '-' ||
                             c == '_' || c == '.' || c == '~';
        if (isPlain) {
            escaped += c;
        } else {
            escaped += {'%', digits[byte >> 4], digits[byte & 15]};
        }
    }
    return escaped;
}

}  // namespace Ostrels
