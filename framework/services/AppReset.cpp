/*
 * Measures how long the application was paused and resets the core when that time reaches a
 * threshold from the remote configuration. The pause listener is there from OnCreate on, but
 * events are ignored until OnDependenciesReady has found the setting.
 */
#include "framework/services/AppReset.h"

#include "framework/core/modules/Core.h"
#include "framework/services/App.h"
#include "framework/services/RemoteConfig.h"

namespace Ostrels {

void AppReset::OnCreate() {
    _pauseListener = Core::App()->OnApplicationPause.Subscribe([this](bool pause) { OnApplicationPause(pause); });
}

void AppReset::Dispose() {
    _pauseListener.Disconnect();
}

std::vector<ModuleType> AppReset::GetDependencies() {
    return {typeid(RemoteConfig)};
}

void AppReset::OnDependenciesReady() {
    const Common::JsonNode* settings = Core::RemoteConfig()->Value()->Data.Find("App");
    if (settings && settings->Find("ResetAfterSecondsInBackground")) {
        _threshold = static_cast<float>(RemoteConfig::ReadNumber(*settings, "ResetAfterSecondsInBackground", 1800));
    }
}

void AppReset::OnApplicationPause(bool pause) {
    if (!_threshold) return;
    // With a threshold of 1800, a pause at 12:00:00 and a return at 12:30:00 is enough, as
    // equality counts.
    const auto now = std::chrono::system_clock::now();
    if (pause) {
        _backgroundTime = now;
    } else if (_backgroundTime && now - *_backgroundTime >= std::chrono::duration<float>(*_threshold)) {
        Core::Reset();
    }
}

}  // namespace Ostrels
