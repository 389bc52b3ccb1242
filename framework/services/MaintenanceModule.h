#pragma once
#include <limits>
#include <optional>
#include <string>

#include "framework/core/modules/IModule.h"

namespace Ostrels {

/// Keeps the game closed while the remote configuration announces maintenance. All that the player can do is quit.
class MaintenanceModule : public IModule {
public:
    void CheckMaintenanceStatus();
    void ShowMaintenanceModal();
    void OnMaintenanceAccepted();

    void OnCreate() override {}
    void Dispose() override {}
    int32_t GetPriority() override { return std::numeric_limits<int32_t>::max(); }
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override { CheckMaintenanceStatus(); }
    bool IsModuleLoading() override { return _isOnMaintenance; }

private:
    bool _isOnMaintenance = true;
    /// When it should be over, "yyyy-MM-dd HH:mm:ss" in UTC.
    std::optional<std::string> _maintenanceTime;
};

}  // namespace Ostrels
