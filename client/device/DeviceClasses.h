/*
 * Declares the two functions that register the device components and modules.
 */
#pragma once

namespace Engine {
class ClassTable;
}

namespace Ostrels {

void AddDeviceComponents(Engine::ClassTable& classes);
void RegisterDeviceModules();

}  // namespace Ostrels
