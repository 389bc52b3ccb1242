#pragma once

namespace Engine {
class ClassTable;
class World;
}  // namespace Engine

namespace Ostrels {

/// Only the modules that drive objects, routines and screens: an application without configurations and services.
void RegisterCoreClasses();

/// Registers all of the framework's own modules, in the order in which they are constructed. The game adds its classes
/// after it.
void RegisterFrameworkClasses();

/// Names the framework's configurations to a world, before its content is read.
void RegisterFrameworkConfigurations(Engine::ClassTable& classes);

/// Lets the templates of a world use the framework's components and its tags.
void RegisterFrameworkComponents(Engine::World& world);

}  // namespace Ostrels
