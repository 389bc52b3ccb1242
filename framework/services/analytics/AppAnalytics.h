#pragma once
#include <chrono>
#include <cstdint>
#include <string>
#include <vector>

#include "common/json/JsonNode.h"
#include "engine/world/Event.h"

namespace Ostrels {

struct SceneInfo;

/// Reports the life of the application: start, scenes, background.
class AppAnalytics {
public:
    /// Follows the scenes and the application's notifications.
    void Initialize();
    void Dispose() { _listeners.clear(); }

    void SendAppEvent(const std::string& eventName, const Common::JsonNode& eventData);
    void SendAppOpen();
    /// Milliseconds.
    void SendAppInitialized(int64_t initDuration);
    void SendSceneLoadStart(const SceneInfo& scene, const SceneInfo& previousScene);
    void SendSceneLoadEnd(const SceneInfo& scene, const SceneInfo& previousScene);
    void SendAppBackground(bool paused);
    void SendAppForeground(bool hasFocus);
    void SendAppClose();
    void SendHeartbeat();

private:
    /// When the application last went to the background. Before the first time it is the year 1.
    std::chrono::sys_time<std::chrono::milliseconds> _backgroundTime =
        std::chrono::sys_days(std::chrono::year(1) / std::chrono::January / 1);
    std::vector<Engine::Subscription> _listeners;
};

}  // namespace Ostrels
