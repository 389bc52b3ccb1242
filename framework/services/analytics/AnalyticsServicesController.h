#pragma once
#include <vector>

#include "common/json/JsonNode.h"
#include "framework/core/modules/IModule.h"
#include "framework/services/http/RequestsModule.h"

namespace Ostrels {

/// Hands every analytics event to the services that are registered at that moment.
class AnalyticsServicesController : public IModule {
public:
    void AddService(RequestsModule& service);
    void RemoveService(RequestsModule& service) { std::erase(_services, &service); }
    void SendEvent(const Common::JsonNode& body, bool sendImmediately);

    void OnCreate() override {}
    void Dispose() override { _services.clear(); }

private:
    std::vector<RequestsModule*> _services;
};

}  // namespace Ostrels
