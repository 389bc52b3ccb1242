#pragma once

namespace Engine {
class ClassTable;
}

namespace Ostrels {

/// The components of screens, pop-ups, loading screens and sequences that templates may name.
void AddNavigationClasses(Engine::ClassTable& classes);

}  // namespace Ostrels
