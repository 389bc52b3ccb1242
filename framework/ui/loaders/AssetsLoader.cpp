/*
 * Turns a list of references into tables of assets by type and name. Load starts one routine for
 * each reference with a key; the routine locates the key, loads what was found and files it
 * through CompleteLoadingAssets. Every path of a reference ends in OnLoadComplete, which counts
 * _numberOfHandles down and calls back at zero. Dispose can cut this short at any point, because
 * the handles are stored before they are waited for.
 */
#include "framework/ui/loaders/AssetsLoader.h"

#include "engine/drawing/Sprite.h"
#include "engine/timeline/Timeline.h"
#include "engine/world/World.h"
#include "framework/core/modules/Core.h"
#include "framework/core/objects/Context.h"
#include "framework/core/objects/ContextObjectUtils.h"
#include "framework/services/Logger.h"
#include "framework/ui/loaders/AssetBundleUtils.h"

namespace Ostrels {
namespace {

std::type_index TypeOf(const ICustomAssetReference& reference) {
    switch (reference.GetAssetType()) {
        case CustomAssetReferenceType::Sprite:
            return typeid(Engine::Sprite);
        case CustomAssetReferenceType::Timeline:
            return typeid(Engine::Timeline);
        default:
            return typeid(void);
    }
}

// Callers pass a name that is already normalised; the prefix is normalised here. The prefix "UI"
// and the name "icon" give "ui/icon".
std::string Prefixed(const ICustomAssetReference& reference, const std::string& name) {
    const std::string prefix = NormalizedAssetName(reference.GetIdPrefix());
    return prefix.empty() ? name : prefix + "/" + name;
}

}  // namespace

AssetsLoader::~AssetsLoader() {
    Dispose();
}

void AssetsLoader::Load(References assetReferences, std::function<void()> onComplete, std::string context) {
    _context = std::move(context);
    Dispose();
    Logger::Log(_context + " Start Assets Loading, number of assets: " + std::to_string(assetReferences.size()));
    if (assetReferences.empty()) {
        if (onComplete) onComplete();
        return;
    }
    _onComplete = std::move(onComplete);
    // The full count must stand before the loop. An empty key is counted down inside it, and a
    // count that grew with the loop would reach zero at the first such key and call back too
    // early.
    _numberOfHandles = static_cast<int32_t>(assetReferences.size());
    for (const auto& reference : assetReferences) {
        const std::string key = reference->GetReference();
        if (key.empty()) {
            OnLoadComplete();
            continue;
        }
        const Engine::AssetHandle locations = Core::World()->Assets().Locate(key, TypeOf(*reference));
        _exists.push_back(locations);
        _loadRefs.push_back(ContextObjectUtils::AddRoutine(Context::DefaultContextId, 0,
                                                           LoadReference(locations, reference), UpdateMode::Update));
    }
}

// Both parameters are taken by value, since the routine goes on after Load has returned and its
// list is gone.
Enumerator AssetsLoader::LoadReference(Engine::AssetHandle locations,
                                       std::shared_ptr<const ICustomAssetReference> reference) {
    while (locations.IsValid() && !locations.IsDone()) co_yield NextStep;
    // A key that can't be found counts as finished, so one missing asset doesn't hold up the
    // callback of the group.
    if (!locations.Succeeded() || locations.Addresses().empty()) {
        OnLoadComplete();
        co_return;
    }
    Engine::AssetCatalogue& assets = Core::World()->Assets();
    const std::string key = reference->GetReference();
    const Engine::AssetHandle handle =
        reference->HasMultipleAssets() ? assets.LoadAll(key, TypeOf(*reference)) : assets.Load(key, TypeOf(*reference));
    // Stored before the wait, so that Dispose can release a load that is still under way.
    _loadHandles.push_back(handle);
    while (handle.IsValid() && !handle.IsDone()) co_yield NextStep;
    // Filing comes before counting down: the callback may look for this asset at once.
    if (handle.Succeeded()) CompleteLoadingAssets(handle, *reference);
    OnLoadComplete();
}

void AssetsLoader::CompleteLoadingAssets(const Engine::AssetHandle& handle, const ICustomAssetReference& reference) {
    const std::string id = NormalizedAssetName(reference.GetId());
    if (reference.HasMultipleAssets()) {
        // The handle of a group is filed under the plain id, its assets under their own prefixed
        // names. If the id is taken, none of the group's assets are added.
        if (!TryAddHandle(id, reference.GetGUID(), handle)) return;
        for (const Engine::AssetValue& asset : handle.Results()) {
            const std::string key = Prefixed(reference, NormalizedAssetName(asset.Name));
            AddAsset(key, key, asset);
        }
        return;
    }
    const Engine::AssetValue asset = handle.Result();
    if (!asset) {
        AssetBundleUtils::Dispose(handle);
        return;
    }
    // Without an id of its own the reference goes by the name of the loaded asset.
    const std::string key = Prefixed(reference, id.empty() ? NormalizedAssetName(asset.Name) : id);
    if (TryAddHandle(key, reference.GetGUID(), handle)) AddAsset(key, reference.GetGUID(), asset);
}

bool AssetsLoader::TryAddHandle(const std::string& id, const std::string& guid, const Engine::AssetHandle& handle) {
    if (!id.empty() && _handles.TryAdd(id, guid, handle)) return true;
    Logger::LogError(id.empty() ? "Can't add handle because its id is null in " + _context
                                : "Can't add handle with id: " + id + " because already exists, in " + _context);
    // The handle is in _loadHandles too and is released again by Dispose, which does no harm.
    AssetBundleUtils::Dispose(handle);
    return false;
}

void AssetsLoader::AddAsset(const std::string& id, const std::string& guid, const Engine::AssetValue& asset) {
    // The first asset of a type creates its table. Equal names clash within one type only, and the
    // earlier asset then stays.
    if (asset && !_assets[asset.Type].TryAdd(id, guid, asset)) {
        Logger::LogError("The asset with the name: " + id + " defined on " + _context + " can't be duplicated");
    }
}

void AssetsLoader::OnLoadComplete() {
    if (--_numberOfHandles > 0) return;
    Logger::Log(_context + " Load finished");
    // Taken out of the member before the call, so that a Load started from the callback can store
    // its own without losing it.
    if (const auto onComplete = std::exchange(_onComplete, nullptr)) onComplete();
}

const Engine::AssetValue* AssetsLoader::Find(std::type_index type, std::string_view assetName) const {
    const auto table = _assets.find(type);
    return table == _assets.end() ? nullptr : table->second.Find(NormalizedAssetName(assetName));
}

void AssetsLoader::Dispose() {
    _numberOfHandles = 0;
    _onComplete = nullptr;
    // The routines use this loader and its handles, so they are stopped before anything is
    // released.
    for (RoutineRef& routine : std::exchange(_loadRefs, {})) routine.Kill();
    // Has to be read before the lists are emptied below.
    const bool hadAssets = !_exists.empty() || !_handles.Dictionary().empty();
    AssetBundleUtils::Dispose(std::exchange(_exists, {}));
    AssetBundleUtils::Dispose(std::exchange(_loadHandles, {}));
    if (hadAssets) Logger::Log(_context + " Unloaded assets");
    // Needs no release of its own: every handle in here was also in _loadHandles.
    _handles.Clear();
    _assets.clear();
}

}  // namespace Ostrels
