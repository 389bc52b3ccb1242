/*
 * Turns scene and application notifications into analytics events. Initialize subscribes to the
 * scene manager and the application where they exist; the callbacks call Send methods, which fill
 * in their data and end in SendAppEvent. Background and foreground events share _backgroundTime: a
 * pause stores it and regained focus measures from it.
 */
#include "framework/services/analytics/AppAnalytics.h"

#include "framework/core/modules/Core.h"
#include "framework/services/App.h"
#include "framework/services/analytics/AnalyticsModule.h"
#include "framework/ui/scenes/SceneManager.h"

namespace Ostrels {

namespace {

// An empty object, not a null node, so that events without data still carry "event_data".
const Common::JsonNode NoData(Common::JsonNode::Kind::Object);

std::chrono::sys_time<std::chrono::milliseconds> Now() {
    return std::chrono::time_point_cast<std::chrono::milliseconds>(std::chrono::system_clock::now());
}

}  // namespace

void AppAnalytics::Initialize() {
    if (SceneManager* scenes = Core::SceneManager()) {
        // The callbacks capture this, so the object must outlive its subscriptions; Dispose drops
        // them by clearing _listeners.
        _listeners.push_back(scenes->OnSceneStartLoading.Subscribe(
            [this](const SceneInfo& scene, const SceneInfo& previous) { SendSceneLoadStart(scene, previous); }));
        _listeners.push_back(scenes->OnSceneFinishedLoading.Subscribe(
            [this](const SceneInfo& scene, const SceneInfo& previous) { SendSceneLoadEnd(scene, previous); }));
    }
    if (App* app = Core::App()) {
        _listeners.push_back(app->OnApplicationPause.Subscribe([this](bool isPaused) { SendAppBackground(isPaused); }));
        _listeners.push_back(app->OnApplicationFocus.Subscribe([this](bool hasFocus) { SendAppForeground(hasFocus); }));
    }
}

void AppAnalytics::SendAppEvent(const std::string& eventName, const Common::JsonNode& eventData) {
    // Without an analytics module the event is dropped silently; it is not kept for later.
    if (AnalyticsModule* analytics = AnalyticsModule::Instance()) {
        analytics->SendEvent("app_event", eventName, eventData, false);
    }
}

void AppAnalytics::SendAppOpen() {
    SendAppEvent("app_open", NoData);
}

void AppAnalytics::SendAppInitialized(int64_t initDuration) {
    Common::JsonNode data;
    data.Add("duration", initDuration);
    SendAppEvent("app_initialized", data);
}

void AppAnalytics::SendSceneLoadStart(const SceneInfo& scene, const SceneInfo&) {
    Common::JsonNode data;
    data.Add("scene", scene.Name);
    SendAppEvent("app_scene_load_start", data);
}

void AppAnalytics::SendSceneLoadEnd(const SceneInfo& scene, const SceneInfo&) {
    Common::JsonNode data;
    data.Add("scene", scene.Name);
    data.Add("load_time", scene.LoadTime);
    SendAppEvent("app_scene_load_end", data);
}

void AppAnalytics::SendAppBackground(bool paused) {
    if (!paused) return;
    _backgroundTime = Now();
    SendAppEvent("app_background", NoData);
}

void AppAnalytics::SendAppForeground(bool hasFocus) {
    if (!hasFocus) return;
    Common::JsonNode data;
    // A pause at 10,000 ms and focus at 12,500 ms give 2500. Without an earlier pause the count
    // runs from the year 1, about 6.4e13 ms, which a double still holds exactly.
    data.Add("background_time", static_cast<double>((Now() - _backgroundTime).count()));
    SendAppEvent("app_foreground", data);
}

void AppAnalytics::SendAppClose() {
    SendAppEvent("app_close", NoData);
}

void AppAnalytics::SendHeartbeat() {
    SendAppEvent("heartbeat", NoData);
}

}  // namespace Ostrels
