#pragma once
#include <unordered_map>

#include "engine/world/Template.h"
#include "framework/core/modules/MonoModule.h"

namespace Ostrels {

/// Shows that a part of a screen is waiting: one indicator for each key, which is any address of the caller's.
class LoadingTemplatesLoader : public MonoModule {
    ENGINE_CLASS(LoadingTemplatesLoader, MonoModule) { FIELD(_loadingTemplate); }

public:
    /// Takes the place of an indicator of the same key.
    void AddLoading(const void* key, Engine::SceneObject& parent);
    /// Fades it out; unknown keys do nothing.
    void RemoveLoading(const void* key);
    void Dispose() override { _loadingInstances.clear(); }

private:
    std::shared_ptr<const Engine::Template> _loadingTemplate;
    std::unordered_map<const void*, Engine::Ref<Engine::SceneObject>> _loadingInstances;
};

}  // namespace Ostrels
