#pragma once

namespace Engine {
class ClassTable;
class World;
}  // namespace Engine

namespace Ostrels {

/// Registers all modules of the framework and the game, in the order in which they are constructed. Whoever shows
/// screens of his own leaves out the one that opens the first.
void RegisterGameClasses(bool opensFirstScreen = true);

/// Lets the templates of a world use the components of the framework and the game.
void RegisterGameComponents(Engine::World& world);

/// Names the configurations of the framework and the game to a world, before its content is read.
void RegisterGameConfigurations(Engine::ClassTable& classes);

}  // namespace Ostrels
