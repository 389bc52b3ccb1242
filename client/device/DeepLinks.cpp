/*
 * Splits the query of an activated link into decoded names and values, and passes activated links
 * on. One event shared by the whole process receives them, and the module raises its own event for
 * each until it is disposed of.
 */
#include "client/device/DeepLinks.h"

#include <sstream>

namespace Ostrels {

namespace {

std::string Unescape(const std::string& text) {
    std::string plain;
    for (size_t i = 0; i < text.size(); ++i) {
        const auto digit = [&](size_t at) { return at < text.size() && std::isxdigit((unsigned char)text[at]); };
        // Only a percent sign with two hex digits is decoded: "%41+b" becomes "A b", while "100%"
        // stays as it is.
        if (text[i] == '%' && digit(i + 1) && digit(i + 2)) {
            plain += static_cast<char>(std::stoi(text.substr(i + 1, 2), nullptr, 16));
            i += 2;
        } else {
            plain += text[i] == '+' ? ' ' : text[i];
        }
    }
    return plain;
}

}  // namespace

DeepLink::DeepLink(std::string url) : Url(std::move(url)) {
    // The fragment is cut off first, so a question mark after '#' starts no query.
    const std::string address = Url.substr(0, Url.find('#'));
    const size_t start = address.find('?');
    if (start == std::string::npos) return;
    RawQuery = address.substr(start + 1);
    std::istringstream parts(RawQuery);
    for (std::string part; std::getline(parts, part, '&');) {
        const size_t equals = part.find('=');
        const std::string value = equals == std::string::npos ? "" : part.substr(equals + 1);
        // Names and values are decoded after the split, so "a=1%262" stays one pair with the value
        // "1&2". "b" alone gets an empty value, and "c=1=2" gets "1=2".
        if (!part.empty()) Query.emplace(Unescape(part.substr(0, equals)), Unescape(value));
    }
}

Engine::Event<const DeepLink&>& DeepLinkReceiver::OnLinkActivated() {
    // Made at the first call, so it can be used during static initialization too.
    static Engine::Event<const DeepLink&> event;
    return event;
}

DeeplinkModule::DeeplinkModule() {
    _listener =
        DeepLinkReceiver::OnLinkActivated().Subscribe([this](const DeepLink& link) { OnLinkTriggered.Raise(link); });
}

void DeeplinkModule::Dispose() {
    OnLinkTriggered.RemoveAll();
    // The event outlives the module and its listener holds a pointer to it, so the connection has
    // to end here.
    _listener.Disconnect();
}

}  // namespace Ostrels
