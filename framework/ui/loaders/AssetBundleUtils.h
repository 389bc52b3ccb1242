#pragma once
#include "engine/world/AssetCatalogue.h"

namespace Ostrels::AssetBundleUtils {

/// Releases what a load holds, as soon as it has come to its end. Harmless for an empty or released handle.
void Dispose(const Engine::AssetHandle& handle);
template <class Handles>
requires requires(const Handles& handles) {
    handles.begin();
}
void Dispose(const Handles& handles) {
    for (const auto& handle : handles) Dispose(handle);
}

}  // namespace Ostrels::AssetBundleUtils
