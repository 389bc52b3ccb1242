#pragma once
#include <cstdint>

namespace Ostrels {

// What SimKit::View names on a creature that stands in battle.
inline constexpr int64_t MonsterViewAsset = 0x2BBE065EEAD00DA6;

}  // namespace Ostrels
