#pragma once
#include <string>

#include "common/json/JsonNode.h"
#include "engine/world/ClassInfo.h"
#include "engine/world/Tasks.h"
#include "framework/core/modules/IModule.h"

namespace Ostrels {

/// The address of the remote configuration.
class RemoteConfigSettings {
    ENGINE_RECORD(RemoteConfigSettings) { FIELD(Url); }

public:
    std::string Url;
};

/// The settings that the services give this device and build, merged from the layers whose tags apply to it. Modules
/// that read them depend on this one and read Value()->Data in their OnDependenciesReady; a missing key means their
/// default.
class RemoteConfig : public IModule {
public:
    using Json = Common::JsonNode;

    /// A layer that applies here. Heavier layers win.
    struct TagConfig {
        explicit TagConfig(const Json& layer) : Data(&layer), Weight(layer.GetInt("Weight")) {}
        const Json* Data;
        int32_t Weight;
    };

    struct RemoteConfigValue {
        /// Throws when the text is no document.
        explicit RemoteConfigValue(const std::string& remoteConfigResponse);

        Json Data{Json::Kind::Object};
        // The parts of the address of downloaded content.
        std::string BundlesUrl;
        std::string Branch;
        std::string BundlesId;
        std::string Version;

        static Json GetFinalConfig(const std::string& remoteConfigJson);
        /// Objects are merged member by member; anything else replaces what was there.
        static void RecursiveReplace(Json& target, const std::string& key, const Json& value);

    private:
        void ReadBundles();
    };

    RemoteConfig();
    ~RemoteConfig() override { Dispose(); }

    /// A number among the settings; one that is missing or no number gives the fallback.
    static double ReadNumber(const Json& settings, std::string_view key, double fallback);
    static int32_t ReadInt(const Json& settings, std::string_view key, int32_t fallback);

    /// Null until the configuration has been merged.
    RemoteConfigValue* Value() { return _value.get(); }
    /// Merges what the services say by now into the value, once it has come.
    void ReadAgain();
    /// Throws before the configuration has been merged.
    std::string GetBundlesURL() const;

    void OnCreate() override;
    void Dispose() override;
    bool IsModuleLoading() override { return _isLoading; }

private:
    Engine::Task<> GetRemoteConfig();
    Engine::Task<> GetChanges();

    std::unique_ptr<RemoteConfigValue> _value;
    bool _isLoading = false;
    bool _isDisposed = false;
    Engine::Task<> _fetch, _changes;
};

}  // namespace Ostrels
