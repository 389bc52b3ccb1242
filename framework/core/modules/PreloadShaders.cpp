/*
 * Compiles the configured shaders in small steps while start-up waits. OnCreate marks the module
 * as loading, OnDependenciesReady starts the WarmUp routine, and the end of that routine lifts the
 * mark.
 */
#include "framework/core/modules/PreloadShaders.h"

#include "engine/drawing/Material.h"
#include "engine/world/World.h"
#include "framework/core/modules/Core.h"
#include "framework/core/objects/Context.h"
#include "framework/core/routines/Routines.h"
#include "framework/services/ConfigurationsManager.h"
#include "framework/services/Logger.h"
#include "framework/ui/loaders/AssetBundlesManager.h"

namespace Ostrels {

bool ShaderVariantCollection::WarmUpProgressively(int32_t variantCount) {
    // True comes one call after the last shader: with three shaders and steps of two, the calls
    // compile 2, 1 and 0. An empty collection is done at once.
    if (_warmedUp == VariantCount()) return true;
    const auto& compile = Core::World()->Application.ShaderCompiler;
    for (; variantCount > 0 && _warmedUp < VariantCount(); variantCount--) {
        const std::string& shader = _shaders[static_cast<size_t>(_warmedUp++)];
        if (!Engine::Material::HasShader(shader)) Logger::LogError("There is no shader " + shader + " to prepare");
        if (compile) compile(shader);
    }
    return false;
}

std::vector<ModuleType> PreloadShaders::GetDependencies() {
    return {typeid(AssetBundlesManager), typeid(ConfigurationsManager)};
}

void PreloadShaders::OnDependenciesReady() {
    std::shared_ptr<const ShaderVariantCollection> shaders;
    if (!Core::Configurations()->TryGetConfiguration(shaders)) {
        // Without a collection no routine runs, so loading has to end here or start-up would go on
        // waiting.
        _isLoading = false;
        return;
    }
    Core::Routines()->Update().Add(WarmUp(*shaders), 0.1f, Context::DefaultContextId, {}, true);
}

// Takes a copy, because the configured collection is const and the count of compiled shaders
// changes.
Enumerator PreloadShaders::WarmUp(ShaderVariantCollection shaders) {
    while (!shaders.WarmUpProgressively(2)) {
        co_yield NextStep;
        const int32_t all = shaders.VariantCount();
        // Whole tenths, rounded down: 2 of 3 shaders give 20 / 3 = 6.
        _progress = all == 0 ? 0 : shaders.WarmedUpVariantCount() * FullProgress / all;
    }
    _progress = FullProgress;
    _isLoading = false;
}

}  // namespace Ostrels
