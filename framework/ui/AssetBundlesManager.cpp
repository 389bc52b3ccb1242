/*
 * Starts the engine's asset initialisation once RemoteConfig is ready, and keeps the module marked
 * as loading until that operation reports that it is done.
 */
#include "framework/ui/AssetBundlesManager.h"

#include "engine/world/World.h"
#include "framework/core/modules/Core.h"
#include "framework/services/RemoteConfig.h"

namespace Ostrels {

std::vector<ModuleType> AssetBundlesManager::GetDependencies() {
    return {typeid(RemoteConfig)};
}

void AssetBundlesManager::OnDependenciesReady() {
    _initialisation = Core::World()->Assets().Initialise();
}

void AssetBundlesManager::OnModuleLoading(float) {
    _isLoading = !_initialisation.IsDone();
}

}  // namespace Ostrels
