/*
 * Installs a hook in the asset catalogue that redirects a remote bundle to the copy in the build
 * folder when that file exists. Other ids pass through unchanged.
 */
#include "framework/core/build/BundleIdProcessor.h"

#include "engine/world/AssetCatalogue.h"
#include "framework/core/build/BuildPipelinePath.h"
#include "framework/services/Logger.h"

namespace Ostrels {

void BundleIdProcessor::SetBundleIdProcessor(Engine::AssetCatalogue& assets, const std::filesystem::path& buildFolder) {
    // The folder is captured by value because the hook outlives this call.
    assets.InternalIdTransform = [buildFolder](const Engine::AssetLocation& location) {
        const std::string& id = location.InternalId;
        if (id.find(".bundle") == std::string::npos) return id;
        // Before the remote configuration exists, only content of the build is read.
        const std::string remote =
            BuildPipelinePath::GetRemoteLoadPath ? BuildPipelinePath::CustomRemoteLoadPath() : "";
        // An empty path would be found at position 0 of any id, so it has to count as not found.
        const size_t start = remote.empty() ? std::string::npos : id.find(remote);
        if (start == std::string::npos) return id;
        // With the remote path "R", "R/ui.bundle" becomes "bundles/ui.bundle".
        const std::string candidate = std::string(id).replace(start, remote.size(), RuntimeBundleFolder);
        if (!std::filesystem::exists(buildFolder / candidate)) return id;
        Logger::Log("Bundle found in build: " + candidate + ", skip download");
        return (buildFolder / candidate).string();
    };
}

}  // namespace Ostrels
