#pragma once
#include "simulation/kit/Fields.h"

namespace SimKit {

// The entity is shown by the presentation, as the asset says.
struct View {
    int64_t Asset = 0;

    static constexpr uint32_t HashSeed = 947;
    static constexpr auto Fields = std::tuple{Field{"Asset", &View::Asset}};
};

}  // namespace SimKit
