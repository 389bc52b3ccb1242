#include "framework/core/assets/AssetReferences.h"

#include <cctype>

namespace Ostrels {

std::string LabelReference::GetId() const {
    constexpr const char* Space = " \t\r\n";
    const size_t start = Reference.find_first_not_of(Space);
    if (start == std::string::npos) return {};
    std::string id = Reference.substr(start, Reference.find_last_not_of(Space) + 1 - start);
    for (char& c : id) c = static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
    return id;
}

}  // namespace Ostrels
