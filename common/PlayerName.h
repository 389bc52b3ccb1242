#pragma once
#include <cstddef>

namespace Common {

// Of a name that a player chooses, in characters. Whoever asks for one and whoever takes it go by the same.
constexpr size_t ShortestPlayerName = 3, LongestPlayerName = 16;

}  // namespace Common
