#pragma once
#include <string>
#include <utility>
#include <vector>

#include "common/json/JsonNode.h"
#include "framework/core/modules/IModule.h"
#include "framework/services/Logger.h"
#include "framework/services/http/RequestsModule.h"

namespace Ostrels {

/// Turns every log message into one document about the device, the build and the session, and gives it to the remote
/// log services.
class APILogger : public IModule, public ILoggerHandler {
public:
    void AddService(RequestsModule& service);
    void RemoveService(RequestsModule& service) { std::erase(_services, &service); }
    /// Comes with every message from now on; replaces an earlier value.
    void AddCustomField(const std::string& key, const std::string& value);
    void RemoveCustomField(const std::string& key);

    Common::JsonNode CreatePayload(int64_t timeStamp, uint32_t severity, const std::string& message,
                                   const std::string& stackTrace) const;

    void Log(const SendMessage& message) override { CreateLog(message); }
    void LogWarning(const SendMessage& message) override { CreateLog(message); }
    void LogError(const SendMessage& message) override { CreateLog(message); }
    void LogException(const SendMessage& message) override { CreateLog(message); }

    void OnCreate() override { Logger::AddLoggerHandler(*this); }
    void Dispose() override;
    std::vector<ModuleType> GetDependencies() override;

private:
    void CreateLog(const SendMessage& message);

    std::vector<RequestsModule*> _services;
    std::vector<std::pair<std::string, std::string>> _customFields;
};

}  // namespace Ostrels
