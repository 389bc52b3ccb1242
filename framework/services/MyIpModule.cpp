/*
 * Looks up the device's public address and country over HTTP and keeps the answer for Ip(). The
 * lookup starts once HttpRequests is ready and runs as a coroutine held in _lookup.
 */
#include "framework/services/MyIpModule.h"

#include "framework/core/modules/Core.h"
#include "framework/services/ConfigurationsManager.h"
#include "framework/services/Logger.h"
#include "framework/services/http/HttpRequests.h"

namespace Ostrels {

std::string MyIpResponse::ToString() const {
    return "IP: " + Ip + ", Country: " + Country + ", Country Code: " + CountryCode;
}

std::vector<ModuleType> MyIpModule::GetDependencies() {
    return {typeid(HttpRequests)};
}

Engine::Task<> MyIpModule::GetMyIp() {
    std::shared_ptr<const MyIpSettings> settings;
    // The order matters: settings is filled only by a successful TryGetConfiguration, so its Url
    // may be read only after that.
    if (!Core::Configurations() || !Core::Configurations()->TryGetConfiguration(settings) || settings->Url.empty()) {
        co_return;
    }
    const auto handle = Core::HttpRequests()->GetAsync<MyIpResponse>(settings->Url, {}, true, 0);
    // Set before the task is awaited, so that it is in place when the answer gets processed.
    handle->ProcessResponse = [](const ResponseHandle& response) {
        const Common::JsonNode& json = response.JsonMessage();
        return MyIpResponse{json.GetText("ip"), json.GetText("country"), json.GetText("cc")};
    };
    co_await handle->Task;
    _ip = handle->Result;
    Logger::Log("My IP: " + _ip.ToString());
}

}  // namespace Ostrels
