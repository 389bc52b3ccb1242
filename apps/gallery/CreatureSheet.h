#pragma once
#include <string>

namespace Engine {
class Renderer;
class World;
}  // namespace Engine

namespace Gallery {

/// Writes a picture with a row for each movement of a creature, in steps of time from left to right. False, with the
/// reason in the log, when there is no such creature or it is broken.
bool WriteCreatureSheet(Engine::World& world, Engine::Renderer& renderer, const std::string& creature,
                        const std::string& folder);

}  // namespace Gallery
