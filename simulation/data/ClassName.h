#pragma once
#include <string_view>

namespace Ostrels {

// The bare name of a class, without namespace or arguments: the word by which the game data calls it.
template <class T>
constexpr std::string_view ClassName() {
    std::string_view text = __PRETTY_FUNCTION__;
    text.remove_prefix(text.find("T = ") + 4);
    text = text.substr(0, text.find_first_of(";],<"));
    const size_t scope = text.rfind(':');
    return scope == std::string_view::npos ? text : text.substr(scope + 1);
}

}  // namespace Ostrels
