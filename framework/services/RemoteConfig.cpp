/*
 * Fetches the remote configuration, merges the layers whose tags fit this device and build into
 * one JSON object, and derives from it the address of the asset bundles. OnCreate starts the
 * fetch; the text that arrives goes through GetFinalConfig and then ReadBundles while a
 * RemoteConfigValue is constructed. Once that has succeeded, _value is set and IsModuleLoading()
 * turns false. ReadAgain later merges a newer answer into the same value. Both coroutines check
 * _isDisposed after their request, since the module can be disposed in the meantime.
 */
#include "framework/services/RemoteConfig.h"

#include <algorithm>
#include <limits>
#include <set>
#include <stdexcept>

#include "engine/world/Log.h"
#include "framework/core/build/BuildPipelinePath.h"
#include "framework/core/build/BuildPipelineSettings.h"
#include "framework/core/modules/Core.h"
#include "framework/services/App.h"
#include "framework/services/ConfigurationsManager.h"
#include "framework/services/Logger.h"
#include "framework/services/http/HttpRequests.h"

namespace Ostrels {

namespace {

/// What selects layers for this device and build.
std::set<std::string> DeviceTags() {
    // This tag is present on every device, so a layer tagged "Default" applies everywhere.
    std::set<std::string> tags = {"Default"};
    if (const auto build = BaseBuildPipelineSettings::GetSettings()) {
        const std::string& list = build->Tag();
        // For "a,b" the first round inserts "a" and moves begin to 2; the second finds no comma,
        // takes the size 3 as the end, inserts "b" and leaves begin at 4, which ends the loop.
        // Pieces are not trimmed, so "a, b" yields " b" with its space.
        for (size_t begin = 0; begin <= list.size();) {
            const size_t end = std::min(list.find(',', begin), list.size());
            tags.insert(list.substr(begin, end - begin));
            begin = end + 1;
        }
        tags.insert(build->BuildUniqueId());
    }
    if (const App* app = Core::App()) {
        tags.insert(app->SessionInfo().DeviceId);
        tags.insert(app->SessionInfo().Version);
    }
    return tags;
}

// One matching tag is enough. A layer without a "Tags" array applies nowhere, not even as a
// default.
bool Applies(const Common::JsonNode& layer, const std::set<std::string>& deviceTags) {
    const Common::JsonNode* tags = layer.Find("Tags");
    return tags && tags->IsArray() &&
           std::any_of(tags->Children().begin(), tags->Children().end(),
                       [&](const Common::JsonNode& tag) { return tag.IsString() && deviceTags.contains(tag.Text()); });
}

}  // namespace

RemoteConfig::RemoteConfigValue::RemoteConfigValue(const std::string& remoteConfigResponse)
    : Data(GetFinalConfig(remoteConfigResponse)) {
    // Called from the body because the strings it fills are declared after Data and are
    // constructed only after it.
    ReadBundles();
}

void RemoteConfig::RemoteConfigValue::ReadBundles() {
    const Json* bundles = Data.Find("Bundles");
    if (!bundles) return;
    BundlesUrl = bundles->GetText("Url");
    const auto build = BaseBuildPipelineSettings::GetSettings();
    const Json* platform = build ? bundles->Find(SupportedPlatforms::GetName(build->Platform())) : nullptr;
    if (!platform) return;
    // The text "auto" stands for the value of this build, and it is also the fallback for a
    // missing key. A configuration can therefore pin the branch, the identifier or the version one
    // by one and leave the others to the build.
    const auto read = [platform](const char* key, const std::string& ofThisBuild) {
        const std::string value = platform->GetText(key, "auto");
        return value == "auto" ? ofThisBuild : value;
    };
    Branch = read("Branch", build->Branch());
    BundlesId = read("BundlesId", build->BuildUniqueId());
    Version = read("Version", std::to_string(build->BuildNumber()));
}

RemoteConfig::Json RemoteConfig::RemoteConfigValue::GetFinalConfig(const std::string& remoteConfigJson) {
    Json document;
    Common::JsonError error;
    // Text that cannot be parsed throws, whereas a document without "Configs" gives an empty
    // object, with which modules run on their defaults.
    if (!Json::TryParse(remoteConfigJson, document, &error)) throw std::runtime_error(error.ToString());
    Json result(Json::Kind::Object);
    const Json* layers = document.Find("Configs");
    if (!layers) {
        Logger::LogError("Remote config doesn't have Configs field");
        return result;
    }
    if (!layers->IsArray()) return result;

    const std::set<std::string> tags = DeviceTags();
    // Each TagConfig only points at its layer, so document has to stay alive and unchanged until
    // the merge below is done.
    std::vector<TagConfig> selected;
    for (const Json& layer : layers->Children()) {
        if (Applies(layer, tags)) selected.emplace_back(layer);
    }
    // Lighter layers come first, so that heavier ones overwrite them. The sort is stable: with the
    // weights 5, 0, 5 the order becomes 0, first 5, second 5, and between equal weights the layer
    // further down in the document wins.
    std::stable_sort(selected.begin(), selected.end(),
                     [](const TagConfig& a, const TagConfig& b) { return a.Weight < b.Weight; });
    for (const TagConfig& layer : selected) {
        for (size_t i = 0; i < layer.Data->Count(); ++i) {
            const std::string& key = layer.Data->Keys()[i];
            // These keys describe the layer itself and would otherwise end up among the settings.
            if (key == "Tags" || key == "Name" || key == "Weight") continue;
            RecursiveReplace(result, key, layer.Data->Children()[i]);
        }
    }
    return result;
}

// Merging {"x": 1, "y": 2} with {"y": 3} under the same key gives {"x": 1, "y": 3}. Arrays are not
// joined: a new array takes the place of the whole old one.
void RemoteConfig::RemoteConfigValue::RecursiveReplace(Json& target, const std::string& key, const Json& value) {
    Json* existing = target.Find(key);
    if (!existing || !existing->IsObject() || !value.IsObject()) {
        target.Set(key, value);
        return;
    }
    for (size_t i = 0; i < value.Count(); ++i) RecursiveReplace(*existing, value.Keys()[i], value.Children()[i]);
}

double RemoteConfig::ReadNumber(const Json& settings, std::string_view key, double fallback) {
    const Json* value = settings.Find(key);
    return value && value->IsNumber() ? value->Double() : fallback;
}

int32_t RemoteConfig::ReadInt(const Json& settings, std::string_view key, int32_t fallback) {
    using Limits = std::numeric_limits<int32_t>;
    // The clamping happens while the number is still a double, because converting one outside the
    // range of int32_t is undefined. 3000000000 becomes 2147483647, and 2.9 is cut to 2.
    return static_cast<int32_t>(std::clamp<double>(ReadNumber(settings, key, fallback), Limits::min(), Limits::max()));
}

RemoteConfig::RemoteConfig() {
    // The hook captures this, so Dispose has to clear it before the object goes.
    BuildPipelinePath::GetRemoteLoadPath = [this] { return GetBundlesURL(); };
}

void RemoteConfig::OnCreate() {
    // Set before the fetch begins, since GetRemoteConfig is what clears it; in the other order a
    // fetch that finished at once would be marked as loading again.
    _isLoading = true;
    _fetch = GetRemoteConfig();
}

Engine::Task<> RemoteConfig::GetRemoteConfig() {
    std::shared_ptr<const RemoteConfigSettings> settings;
    if (!Core::Configurations() || !Core::Configurations()->TryGetConfiguration(settings)) {
        const char* const message = "Can't start Remote Config, RemoteConfigSettings not found";
        Engine::Log::Error(message);
        if (App* app = Core::App()) app->ShowErrorOnInitializationPopup(message);
        co_return;
    }
    const auto handle = Core::HttpRequests()->GetAsync(settings->Url, {}, true, 0);
    co_await handle->Task;
    if (_isDisposed) co_return;
    if (handle->HasError()) {
        Core::App()->ShowErrorOnInitializationPopup("Failed to get remote config.\n " + handle->Message());
    }
    try {
        // A success with some other page in it, such as the login of a hotel's network, is no configuration.
        _value = std::make_unique<RemoteConfigValue>(handle->HasError() ? handle->JsonMessage().ToText()
                                                                        : handle->Message());
        // Reached only when the value was built. After a failure the module keeps counting as
        // loading and Value() stays null.
        _isLoading = false;
    } catch (const std::exception& exception) {
        const std::string message = std::string("Can't process remote config json ") + exception.what();
        Logger::LogError(message);
        Core::App()->ShowErrorOnInitializationPopup(message);
    }
}

void RemoteConfig::ReadAgain() {
    // GetChanges merges into the existing value and dereferences it without a check, so it may
    // start only once there is one.
    if (_value) _changes = GetChanges();
}

Engine::Task<> RemoteConfig::GetChanges() {
    std::shared_ptr<const RemoteConfigSettings> settings;
    if (!Core::Configurations()->TryGetConfiguration(settings)) co_return;
    const auto handle = Core::HttpRequests()->GetAsync(settings->Url, {}, true, 0);
    co_await handle->Task;
    if (_isDisposed || handle->HasError()) co_return;
    const Json fresh = RemoteConfigValue::GetFinalConfig(handle->Message());
    // Merging in place keeps pointers from Value() valid. A key that is gone from the new answer
    // keeps its old value, and the parts of the bundle address stay as they were, because only the
    // constructor calls ReadBundles.
    for (size_t i = 0; i < fresh.Count(); ++i)
        RemoteConfigValue::RecursiveReplace(_value->Data, fresh.Keys()[i], fresh.Children()[i]);
}

std::string RemoteConfig::GetBundlesURL() const {
    if (!_value) {
        const char* const message = "A module is loading asset bundles before the remote configuration is ready";
        Engine::Log::Error(message);
        throw std::logic_error(message);
    }
    const auto build = BaseBuildPipelineSettings::GetSettings();
    const std::string platform = build ? SupportedPlatforms::GetName(build->Platform()) : "";
    return _value->BundlesUrl + "/" + _value->Branch + "/" + platform + "/" + _value->Version + "/" + _value->BundlesId;
}

void RemoteConfig::Dispose() {
    // The destructor calls this again; the flag keeps that second call from clearing a hook that a
    // newer instance may have installed since.
    if (_isDisposed) return;
    _isDisposed = true;
    BuildPipelinePath::GetRemoteLoadPath = nullptr;
}

}  // namespace Ostrels
