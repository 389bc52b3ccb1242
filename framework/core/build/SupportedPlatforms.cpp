/*
 * Translates between platform flags and their names through the one table PlatformNames. GetName
 * and GetPlatform deal with a single platform in lower case, while TryParse takes authored lists
 * and combines their flags.
 */
#include "framework/core/build/SupportedPlatforms.h"

#include <algorithm>

namespace Ostrels::SupportedPlatforms {
namespace {

// Changes ASCII letters only, so the result does not depend on the locale.
std::string Lower(std::string_view text) {
    std::string lower(text);
    std::transform(lower.begin(), lower.end(), lower.begin(),
                   [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 'a' - 'A') : c; });
    return lower;
}

std::string_view Trim(std::string_view text) {
    const size_t start = text.find_first_not_of(' ');
    return start == std::string_view::npos ? "" : text.substr(start, text.find_last_not_of(' ') + 1 - start);
}

}  // namespace

std::string GetName(Platform platform) {
    for (const auto& [name, value] : PlatformNames) {
        // A combination such as Android and iOS, 3, equals no entry and falls through to the empty
        // name.
        if (value == platform && value != Platform::None) return Lower(name);
    }
    return {};
}

Platform GetPlatform(std::string_view name) {
    for (const auto& [authored, value] : PlatformNames) {
        // Only the table's side is lowered: "ios" is found, "iOS" gives None.
        if (value != Platform::None && Lower(authored) == name) return value;
    }
    return Platform::None;
}

bool TryParse(std::string_view text, Platform& platform) {
    int32_t flags = 0;
    // The <= lets empty text and a trailing comma yield one empty piece, which matches no name and
    // fails the parse.
    for (size_t start = 0; start <= text.size();) {
        const size_t end = std::min(text.find(',', start), text.size());
        const std::string wanted = Lower(Trim(text.substr(start, end - start)));
        const auto found = std::find_if(std::begin(PlatformNames), std::end(PlatformNames),
                                        [&](const auto& entry) { return Lower(entry.first) == wanted; });
        if (found == std::end(PlatformNames)) return false;
        // "Android, ios" gives 1 | 2 = 3. The caller's platform is written only once every piece
        // is known.
        flags |= static_cast<int32_t>(found->second);
        start = end + 1;
    }
    platform = static_cast<Platform>(flags);
    return true;
}

}  // namespace Ostrels::SupportedPlatforms
