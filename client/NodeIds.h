#pragma once
#include <cstdint>

/// Where the navigation graph has the game's general pop-ups, in the context "default".
namespace Ostrels::PopupNodes {

inline constexpr int32_t ExitQuestion = -1513493182;
inline constexpr int32_t StartUpError = 1611535228;
// Tags of links.
inline constexpr int32_t ErrorTag = 1816867273;
inline constexpr int32_t InputTag = 1350130668;

}  // namespace Ostrels::PopupNodes
