/*
 * Compiles the configured shader variants two per step in a routine on the update phase, so that
 * no single step has to compile all of them, and publishes the share done for the loading screen.
 */
#include "framework/core/PreloadShaders.h"

#include "framework/core/Context.h"
#include "framework/core/Core.h"
#include "framework/core/Routines.h"
#include "framework/services/ConfigurationsManager.h"
#include "framework/ui/AssetBundlesManager.h"

namespace Ostrels {

std::vector<ModuleType> PreloadShaders::GetDependencies() {
    return {typeid(AssetBundlesManager), typeid(ConfigurationsManager)};
}

void PreloadShaders::OnDependenciesReady() {
    std::shared_ptr<const ShaderVariantCollection> shaders;
    if (!Core::Configurations()->TryGetConfiguration(shaders)) {
        // OnCreate has set the flag, and without a collection no routine starts that could clear
        // it, so start-up would wait forever.
        _isLoading = false;
        return;
    }
    Core::Routines()->Update().Add(WarmUp(std::const_pointer_cast<ShaderVariantCollection>(shaders)), 0.1f,
                                   Context::DefaultContextId, {}, true);
}

Enumerator PreloadShaders::WarmUp(std::shared_ptr<ShaderVariantCollection> shaders) {
    while (!shaders->WarmUpProgressively(2)) {
        co_yield NextStep;
        const int32_t all = shaders->VariantCount();
        // Multiplied before the integer division, which would otherwise yield 0 until the end: 15
        // of 40 variants give 150 / 40 = 3.
        _progress = all == 0 ? 0 : shaders->WarmedUpVariantCount() * FullProgress / all;
    }
    _progress = FullProgress;
    _isLoading = false;
}

}  // namespace Ostrels
