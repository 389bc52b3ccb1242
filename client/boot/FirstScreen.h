#pragma once
#include "framework/core/modules/IModule.h"

namespace Ostrels {

/// Opens the first screen when everything is there to show it.
class FirstScreen : public IModule {
public:
    void OnCreate() override {}
    void Dispose() override {}
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override;
};

}  // namespace Ostrels
