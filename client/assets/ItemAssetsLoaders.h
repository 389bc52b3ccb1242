// How items look in lists and as rewards. Loaded before the start is over and kept for the whole run.
#pragma once
#include <memory>
#include <string>

#include "engine/world/Template.h"
#include "framework/core/modules/IModule.h"
#include "framework/ui/loaders/AssetsLoader.h"

namespace Engine {
class SceneObject;
}

namespace Ostrels {

class GameData;

/// The small templates that items of each kind have in lists.
class ItemsTemplatesLoader : public IModule {
public:
    bool TryGetSmallItemTemplate(const std::string& key, std::shared_ptr<const Engine::Template>& asset) const {
        return _smallAssetsLoader.TryGetAsset(key, asset);
    }

    void OnCreate() override { _isLoading = true; }
    void Dispose() override { _smallAssetsLoader.Dispose(); }
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override;
    bool IsModuleLoading() override { return _isLoading; }

    static AssetsLoader::References GetReferences();

private:
    AssetsLoader _smallAssetsLoader;
    bool _isLoading = false;
};

/// Makes icons and previews of items, and frames for rewards. They come without a parent; false and null when there is
/// none of that id.
class VisualAssetsLoader : public IModule {
public:
    bool TryInstantiateIconAsset(const std::string& key, Engine::SceneObject*& instance) const;
    bool TryInstantiatePreviewAsset(const std::string& key, Engine::SceneObject*& instance) const;
    bool TryInstantiateRewardContainerAsset(const std::string& rarity, Engine::SceneObject*& instance) const;
    bool TryInstantiateRewardCurrencyContainerAsset(Engine::SceneObject*& instance) const;

    void OnCreate() override { _isLoading = true; }
    void Dispose() override { _assetLoader.Dispose(); }
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override;
    bool IsModuleLoading() override { return _isLoading; }

    static AssetsLoader::References GetReferences(const GameData& data);

private:
    bool TryInstantiate(const std::string& assetId, const std::string& id, Engine::SceneObject*& instance) const;

    AssetsLoader _assetLoader;
    bool _isLoading = false;
};

}  // namespace Ostrels
