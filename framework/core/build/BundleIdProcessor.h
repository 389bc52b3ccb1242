#pragma once
#include <filesystem>

namespace Engine {
class AssetCatalogue;
}

namespace Ostrels::BundleIdProcessor {

/// The folder of a build in which it brings bundles along.
inline constexpr const char* RuntimeBundleFolder = "bundles";

/// Reads bundles that the build brings along from there instead of from the remote load path.
void SetBundleIdProcessor(Engine::AssetCatalogue& assets, const std::filesystem::path& buildFolder);

}  // namespace Ostrels::BundleIdProcessor
