#include "framework/core/assets/AssetReferences.h"

#include <cctype>

namespace Ostrels {

// Trims first, then lowers: "\tHero Icon \n" becomes "hero icon". Inner spaces stay, and a name of
// white space alone becomes empty.
std::string NormalizedAssetName(std::string_view name) {
    constexpr std::string_view Space = " \t\r\n";
    const size_t start = name.find_first_not_of(Space);
    if (start == std::string_view::npos) return {};
    std::string normalized(name.substr(start, name.find_last_not_of(Space) + 1 - start));
    // std::tolower is undefined for negative values, which a plain char can hold.
    for (char& c : normalized) c = static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
    return normalized;
}

}  // namespace Ostrels
