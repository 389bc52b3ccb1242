#include "framework/services/logs/Credentials.h"

#include <algorithm>
#include <mutex>
#include <string_view>
#include <vector>

namespace Ostrels::Credentials {

namespace {

constexpr std::string_view Replacement = "***";
constexpr std::string_view Fields[] = {"token", "Token", "Jwt", "session"};

std::mutex hiddenMutex;
std::vector<std::string> hidden;

void MaskHidden(std::string& text) {
    std::lock_guard lock(hiddenMutex);
    for (const std::string& secret : hidden) {
        for (size_t at = 0; (at = text.find(secret, at)) != std::string::npos; at += Replacement.size()) {
            text.replace(at, secret.size(), Replacement);
        }
    }
}

/// Where the value begins when `at` stands right behind a field's name; npos when no value follows.
size_t FindValue(const std::string& text, size_t at, std::string_view field) {
    if (at < text.size() && text[at] == '=') return at + 1;
    // A document inside a document has its quotes escaped. A plain session id is no secret.
    constexpr std::string_view between = "\\\" ";
    const size_t colon = text.find_first_not_of(between, at);
    if (field == "session" || colon == at || colon == std::string::npos || text[colon] != ':') return std::string::npos;
    const size_t value = text.find_first_not_of(between, colon + 1);
    // A value that is no text hides nothing.
    return value != std::string::npos && text[value - 1] == '"' ? value : std::string::npos;
}

void MaskValue(std::string& text, size_t value) {
    const size_t end = std::min(text.find_first_of("&\"\\ \r\n#,;)}", value), text.size());
    if (end > value) text.replace(value, end - value, Replacement);
}

}  // namespace

void Hide(std::string secret) {
    if (secret.empty()) return;
    std::lock_guard lock(hiddenMutex);
    if (std::find(hidden.begin(), hidden.end(), secret) == hidden.end()) hidden.push_back(std::move(secret));
}

std::string Mask(std::string text) {
    MaskHidden(text);
    for (const std::string_view field : Fields) {
        for (size_t at = 0; (at = text.find(field, at)) != std::string::npos;) {
            at += field.size();
            if (const size_t value = FindValue(text, at, field); value != std::string::npos) MaskValue(text, value);
        }
    }
    constexpr std::string_view scheme = "Bearer ";
    for (size_t at = 0; (at = text.find(scheme, at)) != std::string::npos;) MaskValue(text, at += scheme.size());
    return text;
}

}  // namespace Ostrels::Credentials
