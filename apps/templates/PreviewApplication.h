#pragma once
#include <filesystem>
#include <glm/vec2.hpp>
#include <memory>
#include <string>
#include <vector>

#include "engine/world/Authoring.h"
#include "engine/world/Inspector.h"
#include "engine/world/World.h"
#include "services/DevServer.h"

namespace Engine {
class Renderer;
class Window;
class WorldPainter;
}  // namespace Engine

namespace Ostrels {

/// The whole game with its services, texts and a player on this machine, but without a first screen of its own: any
/// screen can be opened in it, used and drawn. Serves those who write screens, and their tests.
///
///     PreviewApplication preview({.Content = {CONTENT_DIR}});
///     ASSERT_TRUE(preview.TryStart()) << preview.Problem();
///     Engine::SceneObject* shop = preview.Open("shop");
///     preview.Player().Tap("Screen/shop/inside/buy");
class PreviewApplication {
public:
    struct Options {
        /// The first one is the game's; later ones add to it or replace parts.
        std::vector<std::filesystem::path> Content = {"content"};
        glm::ivec2 ScreenSize{1920, 1080};
    };

    explicit PreviewApplication(const Options& options);
    ~PreviewApplication();
    PreviewApplication(const PreviewApplication&) = delete;
    PreviewApplication& operator=(const PreviewApplication&) = delete;

    /// Runs until every module has loaded. False after 20 seconds without success; Problem tells who is missing.
    bool TryStart();
    const std::string& Problem() const { return _problem; }

    /// Shows a template below the canvas "Screen", in place of the one before. Null when there is no such template.
    Engine::SceneObject* Open(const std::string& address);
    /// Runs frames until the answers that the game waits for have come, for five seconds at most.
    void Settle();
    /// Opens every template; what it tells also names labels whose term has no text, and pictures that the game data
    /// asks for and nobody has drawn.
    Engine::ContentReport Check();
    /// Draws what is shown now as a PNG file. Needs no display.
    bool TryDraw(const std::filesystem::path& file);

    Engine::World& World() { return *_world; }
    Engine::Inspector& Player() { return _player; }
    Online::DevServer& Server() { return _server; }

private:
    bool TryOpenWindow();
    /// What the loading screen asks or says; empty when it is quiet.
    static std::string LoadingScreenText();

    Online::DevServer _server;
    std::unique_ptr<Engine::World> _world;
    Engine::Inspector _player;
    std::filesystem::path _ownContent;
    Engine::Ref<Engine::SceneObject> _stage;
    std::unique_ptr<Engine::Window> _window;
    std::unique_ptr<Engine::Renderer> _renderer;
    std::unique_ptr<Engine::WorldPainter> _painter;
    std::string _problem;
};

}  // namespace Ostrels
