#pragma once

namespace Ostrels {

/// Registers the framework's own modules, in the order in which they are constructed. The game adds its classes after
/// it.
void RegisterFrameworkClasses();

}  // namespace Ostrels
