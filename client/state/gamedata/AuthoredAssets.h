#pragma once
#include <memory>

#include "simulation/kit/Asset.h"

namespace Ostrels {

/// The timelines and animations that battles run on, from the files of the content's "battle" folder.
std::shared_ptr<const SimKit::AssetDatabase> ReadAuthoredAssets();

}  // namespace Ostrels
