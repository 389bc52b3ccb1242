#pragma once

namespace Engine {
class ClassTable;
}

namespace Ostrels {

/// The components that show items and creatures in the menus, and those around sounds.
void AddMatchComponents(Engine::ClassTable& classes);
/// The loaders of the menu's pictures and the modules that speak to the platform.
void RegisterMatchModules();

}  // namespace Ostrels
