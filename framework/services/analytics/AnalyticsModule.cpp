/*
 * Builds the JSON body of each analytics event and hands it to AnalyticsServicesController.
 * BuildAnalyticsData takes a snapshot of the session into _deviceData and _appData, and SendEvent
 * copies these into each body, so it should run before the first event. The frame rate is the
 * exception: SendEvent renews it in _appData, and RefreshFrameRate carries the latest one into
 * bodies that were built earlier.
 */
#include "framework/services/analytics/AnalyticsModule.h"

#include <ctime>

#include "framework/core/build/BuildPipelineSettings.h"
#include "framework/core/modules/Core.h"
#include "framework/services/App.h"
#include "framework/services/Logger.h"
#include "framework/services/analytics/AnalyticsServicesController.h"

namespace Ostrels {

namespace {

/// "yyyy-MM-ddTHH:mm:ss" in UTC.
std::string WriteNow() {
    const std::time_t now = std::time(nullptr);
    std::tm parts{};
    gmtime_r(&now, &parts);
    char text[32];
    std::strftime(text, sizeof text, "%Y-%m-%dT%H:%M:%S", &parts);
    return text;
}

/// In place, so that the record keeps its order.
void PutFrameRate(Common::JsonNode& appData, const Common::JsonNode& framesPerSecond) {
    if (Common::JsonNode* fps = appData.Find("fps")) {
        *fps = framesPerSecond;
    } else {
        appData.Add("fps", framesPerSecond);
    }
}

}  // namespace

AnalyticsModule* AnalyticsModule::Instance() {
    return Core::GetModule<AnalyticsModule>();
}

std::vector<ModuleType> AnalyticsModule::GetDependencies() {
    return {typeid(App)};
}

void AnalyticsModule::BuildAnalyticsData() {
    const SessionInformation& session = Core::App()->SessionInfo();
    // Both records start from an empty object, so a repeated call replaces the snapshot instead of
    // adding to it. A language or custom field that changes afterwards reaches the events only
    // through another call.
    _deviceData = Json(Json::Kind::Object);
    _deviceData.Add("device_id", session.DeviceId);
    _deviceData.Add("language", session.Language);
    _deviceData.Add("os", session.OperatingSystem);
    _deviceData.Add("device_model", session.DeviceModel);
    _deviceData.Add("graphics_device_version", session.GraphicsDeviceVersion);

    _appData = Json(Json::Kind::Object);
    _appData.Add("bundle_id", session.BundleId);
    _appData.Add("version", session.Version);
    _appData.Add("gamedata_version", session.GetCustomField("GameDataVersion"));
    _appData.Add("gameplay_version", session.GetCustomField("GameplayVersion"));
    _appData.Add("install_mode", session.InstallMode);
    _appData.Add("installer_name", session.InstallerName);
    _appData.Add("app_session", session.SessionId);
    _appData.Add("environment", session.Environment);
    _appData.Add("platform", session.Platform);
    _appData.Add("tags", session.Tags);
    // This is a reference into _appData. It is added as the last member, so no further addition to
    // _appData can move it while it is being filled. Without build settings it stays an empty
    // object.
    Json& build = _appData.Add("build_info", Json(Json::Kind::Object));
    if (const auto settings = BaseBuildPipelineSettings::GetSettings()) {
        build.Add("build_number", settings->BuildNumber());
        build.Add("build_unique_id", settings->BuildUniqueId());
        build.Add("branch", settings->Branch());
        build.Add("profile", settings->Profile());
        build.Add("tag", settings->Tag());
        build.Add("product_name", settings->ProductName());
    }
}

void AnalyticsModule::SendEvent(const std::string& eventCategory, const std::string& eventName, const Json& eventData,
                                bool) {
    // A failure here is logged and goes no further, so that analytics cannot interrupt the code
    // that reports an event.
    try {
        // Written to _appData and not just to the body, because RefreshFrameRate reads the latest
        // value from there.
        PutFrameRate(_appData, Core::Time()->FPS());
        Json body;
        body.Add("device_data", _deviceData);
        body.Add("app_data", _appData);
        if (_userData) body.Add("user_data", *_userData);
        body.Add("event_category", eventCategory);
        body.Add("event_name", eventName);
        body.Add("event_timestamp", WriteNow());
        // Events without data leave the key out instead of sending a null.
        if (!eventData.IsNull()) body.Add("event_data", eventData);
        if (auto* services = Core::GetModule<AnalyticsServicesController>()) services->SendEvent(body, false);
    } catch (const std::exception& exception) {
        Logger::LogException(std::runtime_error(std::string("Failed to send analytics! ") + exception.what()));
    }
}

void AnalyticsModule::RefreshFrameRate(Json& body) const {
    Json* appData = body.Find("app_data");
    const Json* fps = _appData.Find("fps");
    // If an event was built at 60 frames per second and a later one stored 30, the earlier body
    // leaves with 30 when it passes through here. A body without "app_data" stays unchanged, and
    // so does any body as long as no frame rate has been stored.
    if (appData && fps) PutFrameRate(*appData, *fps);
}

}  // namespace Ostrels
