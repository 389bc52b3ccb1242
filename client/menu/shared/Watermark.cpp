/*
 * Once the remote configuration is ready, a module reads its switch and puts up the prefab that
 * shows the device's id.
 */
#include "client/menu/shared/Watermark.h"

#include "engine/world/Template.h"
#include "engine/world/World.h"
#include "framework/core/modules/Core.h"
#include "framework/services/Logger.h"
#include "framework/services/RemoteConfig.h"

namespace Ostrels {

void Watermark::InitialSetup() {
    MonoObject::InitialSetup();
    _deviceId->SetText(GetWorld().Application.Device.UniqueId);
}

std::vector<ModuleType> WatermarkModule::GetDependencies() {
    return {typeid(RemoteConfig)};
}

void WatermarkModule::OnDependenciesReady() {
    const Common::JsonNode& settings = Core::RemoteConfig()->Value()->Data;
    // A missing key is logged as an error, while a key set to false ends the setup quietly.
    if (!settings.Find("watermark")) return Logger::LogError("Watermark not found in RemoteConfig. Disabling it.");
    if (!settings.GetBool("watermark")) return;
    if (!Core::World()->Assets().Has("Watermark", typeid(Engine::Template)))
        return Logger::LogError("Watermark prefab not found");
    // Staying through scene loads lets one instance serve all later scenes.
    if (Engine::SceneObject* const mark = Core::World()->Instantiate("Watermark")) mark->SurviveSceneLoads();
}

}  // namespace Ostrels
