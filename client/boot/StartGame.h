#pragma once
#include <filesystem>
#include <string>

namespace Engine {
class World;
}

namespace Ostrels {

struct GameContent {
    std::filesystem::path Content = "content";
    /// Files here count before those of the content. The address of the services is written there.
    std::filesystem::path Own;
    std::string Server;
};

/// Starts the game in a world that has its user interface. Returns while the first loading screen is up; the frames of
/// the world do the rest.
void StartGame(Engine::World& world, const GameContent& content);

}  // namespace Ostrels
