/*
 * Enters the client's device classes into the engine's class table and the module registry, in two
 * separate functions, so that a caller need not include the headers of the classes.
 */
#include "client/device/DeviceClasses.h"

#include "client/device/AudioEventManager.h"
#include "client/device/DebugConsoleModule.h"
#include "client/device/DeepLinks.h"
#include "client/device/DiscordModule.h"
#include "client/device/WebViewModule.h"
#include "engine/world/ClassTable.h"
#include "framework/core/modules/ReflectionHelpers.h"

namespace Ostrels {

void AddDeviceComponents(Engine::ClassTable& classes) {
    classes.Add<SceneMusic>();
    classes.Add<DebugConsolePanel>();
}

// Each module is registered under IModule; a new device module needs its own line here.
void RegisterDeviceModules() {
    ReflectionHelpers::Register<AudioEventManager, IModule>();
    ReflectionHelpers::Register<DeeplinkModule, IModule>();
    ReflectionHelpers::Register<WebViewModule, IModule>();
    ReflectionHelpers::Register<DiscordModule, IModule>();
    ReflectionHelpers::Register<DebugConsoleModule, IModule>();
}

}  // namespace Ostrels
