#pragma once
#include <chrono>
#include <optional>

#include "engine/world/Event.h"
#include "framework/core/modules/IModule.h"

namespace Ostrels {

/// Restarts the application when it comes back after a long time in the background.
class AppReset : public IModule {
public:
    void OnApplicationPause(bool pause);

    void OnCreate() override;
    void Dispose() override;
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override;

private:
    /// Seconds; none while the feature is off.
    std::optional<float> _threshold;
    // The calendar's time, since a suspended device may stop all other clocks.
    std::optional<std::chrono::system_clock::time_point> _backgroundTime;
    Engine::Subscription _pauseListener;
};

}  // namespace Ostrels
