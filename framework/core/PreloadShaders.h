#pragma once
#include <cstdint>
#include <memory>

#include "framework/core/Enumerator.h"
#include "framework/core/IModule.h"
#include "framework/ui/LoadingScreenManager.h"

namespace Ostrels {

/// Shader programs that a renderer compiles on first use, listed so that they can be compiled ahead. A renderer that
/// compiles all of them at its start has none.
class ShaderVariantCollection {
public:
    virtual ~ShaderVariantCollection() = default;
    virtual int32_t VariantCount() const = 0;
    virtual int32_t WarmedUpVariantCount() const = 0;
    /// Compiles at most that many more; true when all are done.
    virtual bool WarmUpProgressively(int32_t variantCount) = 0;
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

    Enumerator WarmUp(std::shared_ptr<ShaderVariantCollection> shaders);

    bool _isLoading = false;
    int32_t _progress = 0;
};

}  // namespace Ostrels
