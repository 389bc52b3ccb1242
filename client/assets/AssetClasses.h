#pragma once

namespace Engine {
class ClassTable;
}

namespace Ostrels {

/// The components that show items and creatures in the menus.
void AddAssetComponents(Engine::ClassTable& classes);
/// The loaders that serve the whole run.
void RegisterAssetModules();

}  // namespace Ostrels
