/*
 * Registers configuration assets under their exact type and looks them up again. The constructor
 * takes those already in the catalogue; once the asset bundle module is ready, a coroutine adds
 * the downloaded ones. Both ways end in the same Add, where the type's Kind decides between a
 * single entry and a table. Until the coroutine has succeeded, the module reports itself as
 * loading.
 */
#include "framework/services/ConfigurationsManager.h"

#include "engine/world/Log.h"
#include "engine/world/World.h"
#include "framework/core/modules/Core.h"
#include "framework/services/App.h"
#include "framework/services/Logger.h"
#include "framework/ui/loaders/AssetBundlesManager.h"

namespace Ostrels {

namespace {

constexpr const char* BundleLabel = "configurations";
/// The texts that are configurations; the others belong to whoever asks for them.
constexpr const char* TextFolder = "configurations/";

}  // namespace

std::unordered_map<std::type_index, ConfigurationsManager::Kind> ConfigurationsManager::_kinds;

ConfigurationsManager::ConfigurationsManager() {
    Engine::AssetCatalogue& assets = Core::World()->Assets();
    for (const Engine::AssetValue& asset : assets.FindAll("configuration")) Add(asset);
    for (const Engine::AssetValue& asset : assets.FindAll("text")) {
        if (asset.Address.starts_with(TextFolder)) Add(asset);
    }
}

void ConfigurationsManager::Add(const Engine::AssetValue& asset) {
    // A type that was never registered and is no text gets an empty Kind: it is stored as a single
    // configuration, without initialization or key.
    const auto kind = _kinds.find(asset.Type);
    const bool isText = asset.Type == typeid(Engine::TextAsset);
    Add(asset.Type,
        kind != _kinds.end() ? kind->second
        : isText             ? KindOf<Engine::TextAsset>()
                             : Kind(),
        asset.Data, asset.Name);
}

void ConfigurationsManager::Add(std::type_index type, const Kind& kind, Asset asset, const std::string& name) {
    // Runs before GetKey, so the key may depend on what the initialization sets up. A duplicate
    // that is dropped below has been initialized too.
    if (kind.Initialize) kind.Initialize(asset.get());
    Entry& entry = _configurations[type];
    if (!kind.GetKey && !kind.IsKeyedByName) {
        // Assets of the catalogue are added before the downloaded ones, so a download does not
        // replace them. Unlike a duplicate key, a second single one is dropped without a log
        // entry.
        if (!entry.Single) entry.Single = std::move(asset);
        return;
    }
    entry.IsTable = true;
    const std::string key = kind.GetKey ? kind.GetKey(asset.get()) : name;
    if (!entry.ByKey.emplace(key, std::move(asset)).second) {
        Logger::LogError("Configuration with the same key: " + key + " exists");
    }
}

ConfigurationsManager::Asset ConfigurationsManager::Find(std::type_index type) const {
    const auto found = _configurations.find(type);
    // For a type stored only by key the entry exists but its Single is null, so this fails as for
    // an unknown type.
    return found == _configurations.end() ? nullptr : found->second.Single;
}

ConfigurationsManager::Asset ConfigurationsManager::Find(std::type_index type, const std::string& key) const {
    const auto table = _configurations.find(type);
    if (table == _configurations.end()) return nullptr;
    const auto found = table->second.ByKey.find(key);
    return found == table->second.ByKey.end() ? nullptr : found->second;
}

std::vector<ModuleType> ConfigurationsManager::GetDependencies() {
    return {typeid(AssetBundlesManager)};
}

Engine::Task<> ConfigurationsManager::LoadBundleConfigurations() {
    Engine::World& world = *Core::World();
    _handle = world.Assets().Locate(BundleLabel);
    while (!_handle.IsDone()) co_await world.Tasks().NextFrame();
    if (!_handle.Succeeded()) {
        Fail();
        co_return;
    }
    // Nothing under the label is no error: the load is skipped and the module counts as loaded.
    if (!_handle.Addresses().empty()) {
        _handle = world.Assets().LoadAll(BundleLabel);
        while (!_handle.IsDone()) co_await world.Tasks().NextFrame();
        if (!_handle.Succeeded()) {
            Fail();
            co_return;
        }
        for (const Engine::AssetValue& asset : _handle.Results()) Add(asset);
    }
    _isLoaded = true;
}

/// Start-up cannot go on without them; the pop-up offers the restart.
void ConfigurationsManager::Fail() {
    const char* const message = "Error on load configurations";
    Engine::Log::Error(message);
    if (App* app = Core::App()) app->ShowErrorOnInitializationPopup(message);
}

void ConfigurationsManager::Dispose() {
    // The task goes first, since its body works on the two members that are emptied below.
    _load = {};
    _configurations.clear();
    _handle.Release();
}

}  // namespace Ostrels
