#pragma once
#include <memory>
#include <string>
#include <type_traits>
#include <typeindex>
#include <unordered_map>

#include "engine/world/AssetCatalogue.h"
#include "engine/world/ClassTable.h"
#include "engine/world/Tasks.h"
#include "framework/core/modules/IModule.h"

namespace Ostrels {

/// A configuration that prepares itself whenever it is registered.
class IConfigurationInitializer {
public:
    virtual ~IConfigurationInitializer() = default;
    virtual void OnInitialize() = 0;
};

/// A configuration of which there are several, told apart by their keys.
template <class Key>
class IGetKey {
public:
    virtual ~IGetKey() = default;
    virtual Key GetKey() const = 0;
};

/// Finds local configurations by their exact type; keyed ones and texts also by key. Of two of one type, or of one key,
/// the first counts. Those that come with the program are there from the start, downloaded ones later.
class ConfigurationsManager : public IModule {
public:
    template <class T>
    using Table = std::unordered_map<std::string, std::shared_ptr<const T>>;

    /// Lets content files hold configurations of type T.
    template <class T>
    static void RegisterType(Engine::ClassTable& classes) {
        classes.Add<T>();
        _kinds.insert_or_assign(typeid(T), KindOf<T>());
    }

    ConfigurationsManager();

    template <class T>
    void AddConfiguration(std::shared_ptr<T> configuration, const std::string& name = {}) {
        Add(typeid(T), KindOf<std::remove_const_t<T>>(), std::move(configuration), name);
    }
    /// For a type without keys.
    template <class T>
    bool TryGetConfiguration(std::shared_ptr<const T>& configuration) const {
        configuration = std::static_pointer_cast<const T>(Find(typeid(T)));
        return configuration != nullptr;
    }
    template <class T>
    bool TryGetConfiguration(const std::string& key, std::shared_ptr<const T>& configuration) const {
        configuration = std::static_pointer_cast<const T>(Find(typeid(T), key));
        return configuration != nullptr;
    }
    template <class T>
    bool TryGetConfigurations(Table<T>& table) const {
        table.clear();
        const auto found = _configurations.find(typeid(T));
        if (found == _configurations.end() || !found->second.IsTable) return false;
        for (const auto& [key, asset] : found->second.ByKey) table[key] = std::static_pointer_cast<const T>(asset);
        return true;
    }

    void OnCreate() override {}
    void Dispose() override;
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override { _load = LoadBundleConfigurations(); }
    bool IsModuleLoading() override { return !_isLoaded; }

private:
    using Asset = std::shared_ptr<const void>;

    /// What registering an asset of some type takes. Null functions for what the type does not do.
    struct Kind {
        void (*Initialize)(const void* asset) = nullptr;
        std::string (*GetKey)(const void* asset) = nullptr;
        bool IsKeyedByName = false;
    };
    struct Entry {
        bool IsTable = false;
        Asset Single;
        std::unordered_map<std::string, Asset> ByKey;
    };

    template <class T>
    static Kind KindOf() {
        Kind kind;
        if constexpr (std::is_base_of_v<IConfigurationInitializer, T>) {
            // Whoever made the asset left it changeable up to here.
            kind.Initialize = [](const void* asset) { const_cast<T*>(static_cast<const T*>(asset))->OnInitialize(); };
        }
        if constexpr (std::is_base_of_v<IGetKey<std::string>, T>) {
            kind.GetKey = [](const void* asset) { return static_cast<const T*>(asset)->GetKey(); };
        }
        kind.IsKeyedByName = std::is_same_v<T, Engine::TextAsset>;
        return kind;
    }

    void Add(std::type_index type, const Kind& kind, Asset asset, const std::string& name);
    void Add(const Engine::AssetValue& asset);
    Asset Find(std::type_index type) const;
    Asset Find(std::type_index type, const std::string& key) const;
    Engine::Task<> LoadBundleConfigurations();
    void Fail();

    static std::unordered_map<std::type_index, Kind> _kinds;

    std::unordered_map<std::type_index, Entry> _configurations;
    bool _isLoaded = false;
    Engine::AssetHandle _handle;
    Engine::Task<> _load;
};

}  // namespace Ostrels
