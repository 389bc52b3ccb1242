#pragma once
#include <limits>

#include "framework/core/modules/IModule.h"

namespace Ostrels {

/// Keeps the game closed until the player has accepted the terms once on this device.
class TermsAndConditionsModule : public IModule {
public:
    bool TermsAccepted() const { return _termsAccepted; }
    void ShowTermsAndConditions();
    void OnAcceptTerms();
    void OnDeclineTerms();

    void OnCreate() override {}
    void Dispose() override {}
    int32_t GetPriority() override { return std::numeric_limits<int32_t>::max(); }
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override;
    bool IsModuleLoading() override { return !_termsAccepted; }

private:
    bool _termsAccepted = false;
};

}  // namespace Ostrels
