#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "engine/world/AssetCatalogue.h"
#include "framework/core/assets/AssetReferences.h"
#include "framework/core/routines/Enumerator.h"
#include "framework/core/routines/Routines.h"

namespace Ostrels {

/// Loads a group of assets, keeps them by type and name, and lets all of them go at once. Whoever needs a group makes a
/// loader of its own. Names count in lower case and without white space around them.
class AssetsLoader {
public:
    using References = std::vector<std::shared_ptr<const ICustomAssetReference>>;

    /// Values by name. Where an asset has an id in the catalogue, that id is a key as well.
    template <class T>
    class AssetDictionary {
    public:
        /// False when the name is known; then nothing changes.
        bool TryAdd(const std::string& keyName, const std::string& keyGuid, T value) {
            if (Contains(keyName)) return false;
            _dictionary.emplace(keyName, std::move(value));
            if (!keyGuid.empty()) {
                _nameByGuid[keyGuid] = keyName;
                _guidByName[keyName] = keyGuid;
            }
            return true;
        }
        bool Contains(const std::string& key) const { return Find(key) != nullptr; }
        const T* Find(const std::string& key) const {
            std::string name, guid;
            GetNameAndGuid(key, name, guid);
            auto found = _dictionary.find(name);
            if (found == _dictionary.end()) found = _dictionary.find(guid);
            return found == _dictionary.end() ? nullptr : &found->second;
        }
        void Remove(const std::string& key) {
            std::string name, guid;
            GetNameAndGuid(key, name, guid);
            _dictionary.erase(name);
            _dictionary.erase(guid);
        }
        /// The key itself stands for whatever is not known of it.
        void GetNameAndGuid(const std::string& key, std::string& name, std::string& guid) const {
            const auto knownName = _nameByGuid.find(key);
            const auto knownGuid = _guidByName.find(key);
            name = knownName == _nameByGuid.end() ? key : knownName->second;
            guid = knownGuid == _guidByName.end() ? key : knownGuid->second;
        }
        void Clear() {
            _dictionary.clear();
            _nameByGuid.clear();
            _guidByName.clear();
        }
        const std::unordered_map<std::string, T>& Dictionary() const { return _dictionary; }

    private:
        std::unordered_map<std::string, T> _dictionary;
        std::unordered_map<std::string, std::string> _nameByGuid, _guidByName;
    };

    AssetsLoader() = default;
    ~AssetsLoader();
    AssetsLoader(const AssetsLoader&) = delete;
    AssetsLoader& operator=(const AssetsLoader&) = delete;

    /// Lets go of an earlier group and loads this one. `onComplete` comes once, when every reference has been loaded or
    /// has failed; at once for an empty list. `context` names the owner in the log.
    void Load(References assetReferences, std::function<void()> onComplete, std::string context);
    /// Forgets everything, also in the middle of a load, whose callback then never comes.
    void Dispose();

    /// By name or catalogue id, among the assets that are exactly a T.
    template <class T>
    bool TryGetAsset(std::string_view assetName, std::shared_ptr<const T>& asset) const {
        const Engine::AssetValue* value = Find(typeid(T), assetName);
        asset = value ? value->As<T>() : nullptr;
        return asset != nullptr;
    }
    bool IsLoading() const { return _numberOfHandles > 0; }
    using Table = std::unordered_map<std::type_index, AssetDictionary<Engine::AssetValue>>;
    /// One table for each type of asset.
    const Table& Assets() const { return _assets; }
    /// The number of tables.
    size_t AssetCount() const { return _assets.size(); }

private:
    Enumerator LoadReference(Engine::AssetHandle locations, std::shared_ptr<const ICustomAssetReference> reference);
    void CompleteLoadingAssets(const Engine::AssetHandle& handle, const ICustomAssetReference& reference);
    bool TryAddHandle(const std::string& id, const std::string& guid, const Engine::AssetHandle& handle);
    void AddAsset(const std::string& id, const std::string& guid, const Engine::AssetValue& asset);
    void OnLoadComplete();
    const Engine::AssetValue* Find(std::type_index type, std::string_view assetName) const;

    AssetDictionary<Engine::AssetHandle> _handles;
    Table _assets;
    int32_t _numberOfHandles = 0;
    std::function<void()> _onComplete;
    std::string _context;
    std::vector<Engine::AssetHandle> _exists;
    std::vector<Engine::AssetHandle> _loadHandles;
    std::vector<RoutineRef> _loadRefs;
};

}  // namespace Ostrels
