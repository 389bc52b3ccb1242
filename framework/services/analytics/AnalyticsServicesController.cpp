/*
 * Passes an event body to each registered service in the order of registration; a service
 * registered twice is stored once and so gets each event once.
 */
#include "framework/services/analytics/AnalyticsServicesController.h"

#include <algorithm>

namespace Ostrels {

void AnalyticsServicesController::AddService(RequestsModule& service) {
    if (std::find(_services.begin(), _services.end(), &service) == _services.end()) _services.push_back(&service);
}

void AnalyticsServicesController::SendEvent(const Common::JsonNode& body, bool sendImmediately) {
    for (RequestsModule* service : _services) service->EnqueueRequest(body, sendImmediately);
}

}  // namespace Ostrels
