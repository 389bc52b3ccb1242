#pragma once
#include <limits>
#include <string>

#include "engine/world/ClassInfo.h"
#include "engine/world/Tasks.h"
#include "framework/core/modules/IModule.h"

namespace Ostrels {

/// The service that tells callers their public address. Without an address nobody is asked.
class MyIpSettings {
    ENGINE_RECORD(MyIpSettings) { FIELD(Url); }

public:
    std::string Url;
};

struct MyIpResponse {
    std::string Ip;
    std::string Country;
    std::string CountryCode;

    std::string ToString() const;
};

/// Asks once in a run for the device's public address.
class MyIpModule : public IModule {
public:
    /// Empty until the answer is there.
    const MyIpResponse& Ip() const { return _ip; }
    Engine::Task<> GetMyIp();

    void OnCreate() override {}
    void Dispose() override {}
    int32_t GetPriority() override { return std::numeric_limits<int32_t>::max(); }
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override { _lookup = GetMyIp(); }

private:
    MyIpResponse _ip;
    Engine::Task<> _lookup;
};

}  // namespace Ostrels
