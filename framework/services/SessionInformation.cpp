/*
 * Collects what is known about this run, its build and its device, for modules such as analytics
 * to read. The constructor copies the fixed facts from the engine's application object and the
 * build settings, then subscribes to language changes so that Language stays current. The two
 * addresses are looked up when asked for and cached while there is a network.
 */
#include "framework/services/SessionInformation.h"

#include <random>

#include "engine/world/World.h"
#include "framework/core/build/BuildPipelineSettings.h"
#include "framework/core/modules/Core.h"
#include "framework/services/MyIpModule.h"
#include "framework/ui/Localization.h"

namespace Ostrels {

namespace {

/// A random identifier in the form 8-4-4-4-12.
std::string NewGuid() {
    std::random_device random;
    // The fixed 4 and the y, which becomes 8, 9, a or b, mark the result as a random UUID of
    // version 4.
    std::string guid = "xxxxxxxx-xxxx-4xxx-yxxx-xxxxxxxxxxxx";
    for (char& c : guid) {
        if (c == 'x') c = "0123456789abcdef"[random() % 16];
        if (c == 'y') c = "89ab"[random() % 4];
    }
    return guid;
}

bool HasNetwork() {
    return Core::World()->Application.Device.Network != Engine::Reachability::NotReachable;
}

}  // namespace

SessionInformation::SessionInformation() : SessionId(NewGuid()) {
    const Engine::Application& application = Core::World()->Application;
    DeviceId = application.Device.UniqueId;
    BundleId = application.BundleId;
    InstallerName = application.InstallerName;
    // The platforms that could tell more are not served yet.
    InstallMode = "Unknown";
    Version = application.Version;
    DeviceModel = application.Device.Model;
    GraphicsDeviceVersion = application.Device.GraphicsVersion;
    OperatingSystem = application.Device.OperatingSystem;
    if (const auto build = BaseBuildPipelineSettings::GetSettings()) {
        Platform = SupportedPlatforms::GetName(build->Platform());
        AppName = build->ProductName();
        BuildNumber = std::to_string(build->BuildNumber());
        for (const std::string& tag : build->TagsList()) Tags.Append(tag);
    }
    // Read once by hand, since the subscription below only reports later changes.
    ReadLanguage();
    if (Localization* localization = Core::Localization()) {
        _languageListener = localization->OnLanguageChange.Subscribe([this] { ReadLanguage(); });
    }
}

void SessionInformation::ReadLanguage() {
    const Localization* localization = Core::Localization();
    Language = localization ? localization->GetCurrentLanguage() : "";
    // Covers both a missing Localization and one that has no language chosen yet.
    if (Language.empty()) Language = Core::World()->Application.Device.Language;
}

std::string SessionInformation::Ip() {
    // Losing the network empties the cache. The next call with a network fills it from the answer
    // that MyIpModule holds and sends no request itself.
    if (!HasNetwork()) return _ip = {};
    if (_ip.empty()) {
        if (const MyIpModule* lookup = Core::MyIpInfo()) _ip = lookup->Ip().Ip;
    }
    return _ip;
}

std::string SessionInformation::LocalIp() {
    if (!HasNetwork()) return _localIp = {};
    // After a time without a network the address is read afresh, as the device may have joined
    // another one.
    if (_localIp.empty()) _localIp = Core::World()->Application.Device.LocalAddress;
    return _localIp;
}

bool SessionInformation::TryGetCustomField(const std::string& key, std::string& value) const {
    const auto found = _customFields.find(key);
    // The output is overwritten in either case, so nothing old remains in it when the key is
    // missing. Only the return value tells a missing field from one that was set to an empty text.
    value = found == _customFields.end() ? "" : found->second;
    return found != _customFields.end();
}

std::string SessionInformation::GetCustomField(const std::string& key) const {
    std::string value;
    TryGetCustomField(key, value);
    return value;
}

void SessionInformation::Dispose() {
    // The listener captures this, so it has to be disconnected before the object is gone.
    _languageListener.Disconnect();
}

}  // namespace Ostrels
