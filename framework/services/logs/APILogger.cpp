/*
 * Builds one JSON document for each log message and queues it at every registered service. The
 * Logger calls the handler methods, which all lead to CreateLog; CreatePayload then joins the
 * message with session, device, frame rate and scene data. The services send later from their own
 * queues, so a document shows the state when the message was handled, not when it was sent.
 */
#include "framework/services/logs/APILogger.h"

#include <algorithm>
#include <array>

#include "engine/world/World.h"
#include "framework/core/modules/Core.h"
#include "framework/services/App.h"
#include "framework/services/RemoteConfig.h"
#include "framework/ui/scenes/SceneManager.h"

namespace Ostrels {

namespace {

// Both tables are indexed by the number of the engine's enum value, so their order must follow
// those enums and each value needs an entry.
constexpr std::array BatteryNames = {"Unknown", "Charging", "Discharging", "NotCharging", "Full"};
constexpr std::array NetworkNames = {"NotReachable", "ReachableViaCarrierDataNetwork", "ReachableViaLocalAreaNetwork"};

// Leaves the key out altogether when there is no value, so that the document has a missing field
// rather than an empty text.
void AddUnlessEmpty(Common::JsonNode& payload, const char* key, const std::string& value) {
    if (!value.empty()) payload.Add(key, value);
}

}  // namespace

void APILogger::AddService(RequestsModule& service) {
    // A second entry for the same service would queue each message there twice. The pointer is
    // only borrowed: a service has to be removed before it goes away, as RemoteLogger does in
    // Dispose.
    if (std::find(_services.begin(), _services.end(), &service) != _services.end()) {
        Logger::LogWarning("Service already added.");
        return;
    }
    _services.push_back(&service);
}

void APILogger::AddCustomField(const std::string& key, const std::string& value) {
    const auto found =
        std::find_if(_customFields.begin(), _customFields.end(), [&](const auto& field) { return field.first == key; });
    // The list keeps the fields in the order in which they were first added; a new value for a
    // known key stays in the old place.
    if (found == _customFields.end()) {
        _customFields.emplace_back(key, value);
    } else {
        found->second = value;
    }
}

void APILogger::RemoveCustomField(const std::string& key) {
    std::erase_if(_customFields, [&](const auto& field) { return field.first == key; });
}

Common::JsonNode APILogger::CreatePayload(int64_t timeStamp, uint32_t severity, const std::string& message,
                                          const std::string& stackTrace) const {
    SessionInformation& session = Core::App()->SessionInfo();
    const Engine::DeviceInfo& device = Core::World()->Application.Device;
    Common::JsonNode payload;
    payload.Add("timestamp", timeStamp);
    payload.Add("severity", Logger::GetSeverityName(severity));
    payload.Add("message", message);
    AddUnlessEmpty(payload, "stackTrace", stackTrace);
    payload.Add("deviceId", session.DeviceId);
    payload.Add("bundleId", session.BundleId);
    payload.Add("platform", session.Platform);
    AddUnlessEmpty(payload, "installerName", session.InstallerName);
    payload.Add("installMode", session.InstallMode);
    payload.Add("deviceModel", session.DeviceModel);
    payload.Add("os", session.OperatingSystem);
    payload.Add("graphicsDeviceVersion", session.GraphicsDeviceVersion);
    payload.Add("fps", Core::Time()->FPS());
    payload.Add("version", session.Version);
    payload.Add("buildNumber", session.BuildNumber);
    payload.Add("gameplayVersion", session.GetCustomField("GameplayVersion"));
    payload.Add("gamedataVersion", session.GetCustomField("GameDataVersion"));
    AddUnlessEmpty(payload, "ip", session.Ip());
    AddUnlessEmpty(payload, "environment", session.Environment);
    AddUnlessEmpty(payload, "session", session.SessionId);
    payload.Add("tag", session.Tags);
    AddUnlessEmpty(payload, "language", session.Language);
    payload.Add("batteryLevel", device.BatteryLevel);
    payload.Add("batteryStatus", BatteryNames[static_cast<size_t>(device.Battery)]);
    // Without a scene manager the field is still there, with an empty text.
    payload.Add("currentScene", Core::SceneManager() ? Core::SceneManager()->CurrentScene().Name : std::string());
    payload.Add("internetConnection", NetworkNames[static_cast<size_t>(device.Network)]);
    for (const auto& [key, value] : _customFields) payload.Add(key, value);
    return payload;
}

void APILogger::CreateLog(const SendMessage& message) {
    // Without services the session and the device are not even read. Otherwise the document is
    // built once and used for all services.
    if (_services.empty()) return;
    const Common::JsonNode payload =
        CreatePayload(message.TimeStamp, message.Severity, message.Message, message.StackTrace);
    for (RequestsModule* service : _services) service->EnqueueRequest(payload, false);
}

void APILogger::Dispose() {
    // Undoes the registration made in OnCreate, which handed this object itself to the Logger.
    Logger::RemoveLoggerHandler(*this);
    _services.clear();
}

// The remote loggers are not listed, because they depend on this module and add themselves.
std::vector<ModuleType> APILogger::GetDependencies() {
    return {typeid(RemoteConfig)};
}

}  // namespace Ostrels
