// The log services on the web. Each gets every log message as one POST.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "common/json/JsonNode.h"
#include "framework/core/modules/IModule.h"
#include "framework/services/http/RequestsModule.h"

namespace Ostrels {

/// The web side of a log service: its addresses and headers.
class LogService {
public:
    virtual ~LogService() = default;

    /// Reads the service's own part of the remote configuration. Without a token it stays uninitialized; without an
    /// address it sends to "/logs" on the server that the configuration came from.
    void Initialize(const Common::JsonNode& config);
    bool Initialized() const { return _initialized; }

    virtual Common::JsonNode GetHeaders() const;
    virtual std::string GetSingleEndpoint() const = 0;
    virtual std::string GetBulkEndpoint() const = 0;
    /// Null when the call could not be made; the log tells why.
    RequestHandlePtr<Common::JsonNode> PostAsync(const Common::JsonNode& body, bool sendInBulk, int retries) const;

protected:
    std::string _httpsUrl;
    std::string _singleLogEndpoint;
    std::string _bulkLogEndpoint;
    std::string _apiToken;
    std::string _tags;

private:
    bool _initialized = false;
    Common::JsonNode _header;
};

/// Takes its token inside the address.
class LogglyService : public LogService {
public:
    std::string GetSingleEndpoint() const override { return _httpsUrl + _singleLogEndpoint + _apiToken + _tags; }
    std::string GetBulkEndpoint() const override { return _httpsUrl + _bulkLogEndpoint + _apiToken + _tags; }
};

/// Takes its token in a header.
class NewRelicService : public LogService {
public:
    Common::JsonNode GetHeaders() const override;
    std::string GetSingleEndpoint() const override { return _httpsUrl; }
    std::string GetBulkEndpoint() const override { return _httpsUrl; }
};

/// The queue in front of a log service.
class RemoteLogger : public IModule, public RequestsModule {
public:
    bool CanSendRequest() override { return _service->Initialized(); }
    std::string GetEventId(const Common::JsonNode& eventSent) override;
    RequestHandlePtr<Common::JsonNode> GetRequest(const Common::JsonNode& body) override;

    void OnCreate() override { InitializeQueue(); }
    void Dispose() override;
    void ModuleUpdate(float deltaTime) override { Update(deltaTime); }
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override;

protected:
    /// `section` names the service's part of the remote configuration.
    RemoteLogger(std::string section, std::unique_ptr<LogService> service)
        : _section(std::move(section)), _service(std::move(service)) {}

private:
    std::string _section;
    std::unique_ptr<LogService> _service;
};

class LogglyLogger : public RemoteLogger {
public:
    LogglyLogger() : RemoteLogger("Loggly", std::make_unique<LogglyService>()) {}
};

class NewRelicLogger : public RemoteLogger {
public:
    NewRelicLogger() : RemoteLogger("NewRelic", std::make_unique<NewRelicService>()) {}
};

}  // namespace Ostrels
