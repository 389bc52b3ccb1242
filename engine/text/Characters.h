#pragma once
#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

// Characters are what a reader counts as one: a letter with its accents, a whole emoji. Texts are UTF-8; broken bytes
// count as one character each.
namespace Engine::Characters {

size_t Count(std::string_view text);
/// Byte positions at which characters begin, and the text's length at the end.
std::vector<size_t> Boundaries(std::string_view text);
/// The first `count` characters, the whole text when it has fewer.
std::string_view First(std::string_view text, size_t count);
std::string ToLower(std::string_view text);
/// To find what somebody types: without capitals, accents and blanks around it.
std::string ForSearch(std::string_view text);

}  // namespace Engine::Characters
