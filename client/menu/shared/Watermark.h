#pragma once
#include "engine/ui/Text.h"
#include "framework/core/modules/IModule.h"
#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

/// Writes the device's id over everything, so that pictures of an unfinished game tell where they come from.
class Watermark : public MonoObject {
    ENGINE_CLASS(Watermark, MonoObject) { FIELD(_deviceId, Engine::Required); }

public:
    void InitialSetup() override;

private:
    Engine::Ref<Engine::Text> _deviceId;
};

/// Puts up the watermark where the remote configuration wants one.
class WatermarkModule : public IModule {
public:
    void OnCreate() override {}
    void Dispose() override {}
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override;
};

}  // namespace Ostrels
