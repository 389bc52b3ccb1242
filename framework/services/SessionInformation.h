#pragma once
#include <string>
#include <unordered_map>

#include "common/json/JsonNode.h"
#include "engine/world/Event.h"

namespace Ostrels {

/// What this run is: the build, the device, the session. Fixed from the start, except for the language, the addresses
/// and the custom fields.
class SessionInformation {
public:
    SessionInformation();
    ~SessionInformation() { Dispose(); }
    SessionInformation(const SessionInformation&) = delete;
    SessionInformation& operator=(const SessionInformation&) = delete;

    std::string SessionId;  // new for every start and restart
    std::string DeviceId;
    std::string BundleId;
    std::string Platform;
    std::string InstallerName;
    std::string InstallMode;
    std::string Environment;
    std::string AppName;
    std::string Version;
    Common::JsonNode Tags{Common::JsonNode::Kind::Array};
    std::string DeviceModel;
    std::string GraphicsDeviceVersion;
    std::string OperatingSystem;
    std::string BuildNumber;
    std::string Language;

    /// The public address; empty without a network and until it is known.
    std::string Ip();
    /// The address in the local network, IPv4.
    std::string LocalIp();

    void SetCustomField(const std::string& key, const std::string& value) { _customFields[key] = value; }
    bool TryGetCustomField(const std::string& key, std::string& value) const;
    /// Empty when there is none.
    std::string GetCustomField(const std::string& key) const;

    /// Stops following the language.
    void Dispose();

private:
    void ReadLanguage();

    std::string _ip;
    std::string _localIp;
    std::unordered_map<std::string, std::string> _customFields;
    Engine::Subscription _languageListener;
};

}  // namespace Ostrels
