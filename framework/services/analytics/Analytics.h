#pragma once
#include "framework/core/modules/IModule.h"
#include "framework/services/http/RequestsModule.h"

namespace Ostrels {

/// Sends the analytics events to the analytics service, once the player has accepted the terms and a session exists.
class Analytics : public IModule, public RequestsModule {
public:
    bool CanSendRequest() override;
    RequestHandlePtr<Common::JsonNode> GetRequest(const Common::JsonNode& body) override;

    void OnCreate() override { InitializeQueue(); }
    void Dispose() override;
    void ModuleUpdate(float deltaTime) override { Update(deltaTime); }
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override;

private:
    bool _initialized = false;
};

}  // namespace Ostrels
