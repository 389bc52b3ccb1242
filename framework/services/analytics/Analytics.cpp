/*
 * Delivers analytics events by posting them through OrvaneModule. Once its dependencies are ready,
 * it reads its settings from the remote configuration and registers with
 * AnalyticsServicesController; GetRequest then turns one event body into one request.
 */
#include "framework/services/analytics/Analytics.h"

#include <stdexcept>

#include "framework/core/modules/Core.h"
#include "framework/services/RemoteConfig.h"
#include "framework/services/TermsAndConditionsModule.h"
#include "framework/services/analytics/AnalyticsModule.h"
#include "framework/services/analytics/AnalyticsServicesController.h"
#include "framework/services/analytics/OrvaneModule.h"

namespace Ostrels {

std::vector<ModuleType> Analytics::GetDependencies() {
    return {typeid(RemoteConfig), typeid(OrvaneModule), typeid(AnalyticsServicesController),
            typeid(TermsAndConditionsModule)};
}

void Analytics::OnDependenciesReady() {
    const Common::JsonNode* settings = Core::RemoteConfig()->Value()->Data.Find("Analytics");
    InitializeConfig(settings ? *settings : Common::JsonNode());
    if (auto* services = Core::GetModule<AnalyticsServicesController>()) services->AddService(*this);
    _initialized = true;
}

bool Analytics::CanSendRequest() {
    const OrvaneModule* service = OrvaneModule::Instance();
    // _initialized turns true only in OnDependenciesReady, and so after the terms were accepted.
    // The session is asked for anew on each call.
    return _initialized && service && service->Initialized() && service->HasSession();
}

RequestHandlePtr<Common::JsonNode> Analytics::GetRequest(const Common::JsonNode& body) {
    OrvaneModule* service = OrvaneModule::Instance();
    if (!service) throw std::runtime_error("Orvane module is not available. Make sure it's initialized.");
    // The body is constant, so a copy is changed. Only its frame rate is brought up to date; the
    // timestamp still tells when the event was raised.
    Common::JsonNode event = body;
    if (const AnalyticsModule* analytics = AnalyticsModule::Instance()) analytics->RefreshFrameRate(event);
    return service->PostAsync<Common::JsonNode>("/event", event, 0);
}

void Analytics::Dispose() {
    if (auto* services = Core::GetModule<AnalyticsServicesController>()) services->RemoveService(*this);
}

}  // namespace Ostrels
