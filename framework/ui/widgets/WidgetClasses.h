#pragma once

namespace Engine {
class ClassTable;
}

namespace Ostrels {

/// The components of input, cameras and widgets that templates may name.
void AddWidgetClasses(Engine::ClassTable& classes);

}  // namespace Ostrels
