#pragma once

namespace Engine {
class ClassTable;
}

namespace Ostrels {

/// Registers all modules of the framework and the game, in the order in which they are constructed.
void RegisterGameClasses();

/// Names the configurations of the framework and the game to a world, before its content is read.
void RegisterGameConfigurations(Engine::ClassTable& classes);

}  // namespace Ostrels
