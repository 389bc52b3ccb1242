/*
 * Connects the event queue to log services that take JSON by HTTP POST. RemoteLogger is both
 * module and queue, and owns the LogService that knows the address and the headers. Once the
 * dependencies are ready, the remote configuration sets up both, and only then does APILogger
 * start to feed the queue. For each event the queue calls GetRequest, which posts through the
 * service.
 */
#include "framework/services/logs/RemoteLoggers.h"

#include <stdexcept>

#include "framework/core/modules/Core.h"
#include "framework/services/App.h"
#include "framework/services/ConfigurationsManager.h"
#include "framework/services/Logger.h"
#include "framework/services/RemoteConfig.h"
#include "framework/services/http/HttpRequests.h"
#include "framework/services/logs/APILogger.h"
#include "framework/services/logs/Credentials.h"

namespace Ostrels {

static std::string DefaultAddress() {
    std::shared_ptr<const RemoteConfigSettings> settings;
    if (!Core::Configurations() || !Core::Configurations()->TryGetConfiguration(settings)) return {};
    const size_t host = settings->Url.find("://");
    return host == std::string::npos ? "" : settings->Url.substr(0, settings->Url.find('/', host + 3)) + "/logs";
}

void LogService::Initialize(const Common::JsonNode& config) {
    _httpsUrl = config.GetText("httpsUrl");
    if (_httpsUrl.empty()) _httpsUrl = DefaultAddress();
    _singleLogEndpoint = config.GetText("singleEndpoint", "/inputs/");
    _bulkLogEndpoint = config.GetText("bulkEndpoint", "/bulk/");
    _apiToken = config.GetText("httpsToken");
    // The slashes are part of the value because Loggly's address is joined without adding any: the
    // defaults give "/inputs/", the token, then "/tag/develop/".
    _tags = "/tag/" + config.GetText("tags", "develop") + "/";
    // Returning early leaves Initialized() false, so CanSendRequest keeps the queue in Idle.
    if (_apiToken.empty()) {
        Logger::LogError("Cannot Initialize Loggly API! token is missing.");
        return;
    }
    if (_httpsUrl.empty()) {
        Logger::LogError("Cannot Initialize Loggly API! httpsUrl is missing.");
        return;
    }
    // Loggly's address contains the token, so it is hidden before a request can use that address.
    Credentials::Hide(_apiToken);
    // Built once and reused for each post. New Relic's version contains _apiToken, which must be
    // read before.
    _header = GetHeaders();
    _initialized = true;
}

Common::JsonNode LogService::GetHeaders() const {
    Common::JsonNode headers;
    headers.Add("Content-Type", "application/json; charset=utf-8");
    return headers;
}

Common::JsonNode NewRelicService::GetHeaders() const {
    Common::JsonNode headers = LogService::GetHeaders();
    headers.Add("Api-Key", _apiToken);
    return headers;
}

RequestHandlePtr<Common::JsonNode> LogService::PostAsync(const Common::JsonNode& body, bool sendInBulk,
                                                         int retries) const {
    RequestHandlePtr<Common::JsonNode> handle;
    Guarded([&] {
        handle = Core::HttpRequests()->PostAsync<Common::JsonNode>(sendInBulk ? GetBulkEndpoint() : GetSingleEndpoint(),
                                                                   body, _header, false, retries);
    });
    return handle;
}

std::string RemoteLogger::GetEventId(const Common::JsonNode& eventSent) {
    // A message shorter than 50 characters is taken whole, since substr only fails for a start
    // behind the end.
    return eventSent.GetText("message").substr(0, 50) + "_" + eventSent.GetText("timestamp");
}

RequestHandlePtr<Common::JsonNode> RemoteLogger::GetRequest(const Common::JsonNode& body) {
    auto handle = _service->PostAsync(body, false, 3);
    // The exception is caught in RequestsModule::SendRequest, which counts a failure and queues
    // the event again until the error limit.
    if (!handle) {
        const std::string name = _section == "NewRelic" ? "New Relic" : _section;
        throw std::runtime_error(name + " service is not available. Make sure it's initialized.");
    }
    return handle;
}

std::vector<ModuleType> RemoteLogger::GetDependencies() {
    return {typeid(RemoteConfig), typeid(APILogger), typeid(App)};
}

void RemoteLogger::OnDependenciesReady() {
    Common::JsonNode& config = Core::RemoteConfig()->Value()->Data;
    const Common::JsonNode* const section = config.Find(_section);
    if (!section || !config.Find("Logger")) {
        Logger::Log("No logs are sent to " + _section + ": the remote configuration does not set it up");
        return;
    }
    // A copy, because the section lies inside the tree that the next call may change. For the same
    // reason "Logger" is looked up again afterwards.
    const Common::JsonNode own = *section;
    RemoteConfig::RemoteConfigValue::RecursiveReplace(config, "Logger", own);
    InitializeConfig(*config.Find("Logger"));
    _service->Initialize(own);
    // Comes last, so that no message is queued before the settings are read.
    if (APILogger* collector = Core::GetModule<APILogger>()) collector->AddService(*this);
}

void RemoteLogger::Dispose() {
    // The collector holds a bare pointer to this object, which must not outlive it.
    if (APILogger* collector = Core::GetModule<APILogger>()) collector->RemoveService(*this);
}

}  // namespace Ostrels
