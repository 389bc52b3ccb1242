#pragma once
#include <optional>
#include <string>

#include "common/json/JsonNode.h"
#include "framework/core/modules/IModule.h"
#include "framework/services/analytics/AppAnalytics.h"

namespace Ostrels {

/// Wraps every analytics event of the game in what is known of the device, the application and the player.
class AnalyticsModule : public IModule {
public:
    using Json = Common::JsonNode;

    /// Null without a core.
    static AnalyticsModule* Instance();

    Ostrels::AppAnalytics& AppAnalytics() { return _appAnalytics; }

    /// A null node as data leaves "event_data" out. Events always travel at the services' own pace.
    void SendEvent(const std::string& eventCategory, const std::string& eventName, const Json& eventData,
                   bool sendImmediately);
    void SetUserData(const Json& userData) { _userData = userData; }
    void BuildAnalyticsData();
    /// All events share one application record: one that waited is sent with the frame rate of the latest.
    void RefreshFrameRate(Json& body) const;

    void OnCreate() override { _appAnalytics.Initialize(); }
    void Dispose() override { _appAnalytics.Dispose(); }
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override { BuildAnalyticsData(); }

private:
    Json _deviceData{Json::Kind::Object};
    Json _appData{Json::Kind::Object};
    std::optional<Json> _userData;
    Ostrels::AppAnalytics _appAnalytics;
};

}  // namespace Ostrels
