#pragma once

namespace Ostrels {

/// Registers all modules of the framework and the game, in the order in which they are constructed.
void RegisterGameClasses();

}  // namespace Ostrels
