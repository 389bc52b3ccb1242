#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "engine/world/ClassInfo.h"
#include "framework/core/modules/IModule.h"
#include "framework/core/routines/Enumerator.h"
#include "framework/ui/loading/LoadingScreenManager.h"

namespace Ostrels {

/// Shaders to compile before they are needed.
class ShaderVariantCollection {
    ENGINE_RECORD(ShaderVariantCollection) { FIELD(_shaders); }

public:
    ShaderVariantCollection() = default;
    explicit ShaderVariantCollection(std::vector<std::string> shaders) : _shaders(std::move(shaders)) {}

    int32_t VariantCount() const { return static_cast<int32_t>(_shaders.size()); }
    int32_t WarmedUpVariantCount() const { return _warmedUp; }
    /// Compiles at most that many more; true when there was none left to compile.
    bool WarmUpProgressively(int32_t variantCount);

private:
    std::vector<std::string> _shaders;
    int32_t _warmedUp = 0;
};

/// Compiles the shaders of the configured collection during start-up, a few in each frame.
class PreloadShaders : public IModule, public ILoadingScreenProgress {
public:
    void OnCreate() override { _isLoading = true; }
    void Dispose() override {}
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override;
    bool IsModuleLoading() override { return _isLoading; }
    int32_t GetLoadingWeight() override { return FullProgress; }
    int32_t GetLoadingProgress() override { return _progress; }

private:
    static constexpr int32_t FullProgress = 10;

    Enumerator WarmUp(ShaderVariantCollection shaders);

    bool _isLoading = false;
    int32_t _progress = 0;
};

}  // namespace Ostrels
