#pragma once
#include <filesystem>
#include <functional>
#include <string>

namespace Engine {
class World;
}

/// Plays the game by a list of steps, and shows it after each.
class ScriptPlayer {
public:
    using Photographer = std::function<bool(const std::filesystem::path& file)>;

    ScriptPlayer(Engine::World& world, std::filesystem::path folder, Photographer takePicture);

    /// One step a line; "#" starts a remark. A step on something that is not there yet waits for it. Ends with the
    /// first step that cannot be done, and tells which.
    bool Play(const std::string& script);

private:
    bool Do(std::string step);
    /// Runs frames as long as a player would take, somewhat faster.
    void Run(double seconds);
    bool TakePicture(const std::string& step);

    Engine::World& _world;
    std::filesystem::path _folder;
    Photographer _takePicture;
    int _number = 0;
};
