#pragma once
#include "simulation/kit/Fields.h"

namespace Ostrels {

// A component that says everything by being there.
template <uint32_t Seed>
struct Marker {
    static constexpr uint32_t HashSeed = Seed;
    static constexpr auto Fields = std::tuple{};
};

}  // namespace Ostrels
