#pragma once
#include <any>
#include <filesystem>
#include <functional>
#include <glm/vec2.hpp>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/world/Authoring.h"
#include "engine/world/Inspector.h"
#include "engine/world/World.h"
#include "framework/ui/navigation/UINodeHandler.h"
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

    /// Runs until every module has loaded. False when the game does not start; Problem tells why.
    bool TryStart();
    const std::string& Problem() const { return _problem; }

    /// Shows a template in place of the one before. A screen opens in the menu of the running game, through its node of
    /// the graph where it has one (which may also be given by name), and gets the custom data, or else its sample from
    /// PreviewSamples. Anything else is placed below the canvas "Screen". Null when there is no such template.
    Engine::SceneObject* Open(const std::string& address, const std::any& customData = {});
    /// Runs frames until the answers that the game waits for have come.
    void Settle();
    /// Opens every template; what it tells also names labels whose term has no text, and pictures that the game data
    /// asks for and nobody has drawn.
    Engine::ContentReport Check();
    /// The addresses of all screens of the menu.
    std::vector<std::string> Screens();
    /// Draws what is shown now as a PNG file. Needs no display.
    bool TryDraw(const std::filesystem::path& file);

    Engine::World& World() { return *_world; }
    Engine::Inspector& Player() { return _player; }
    Online::DevServer& Server() { return _server; }

private:
    bool TryOpenWindow();
    /// The screen's node in the menu; one of its own when the graph has none; null for what is no screen of the menu.
    const UINodeData* FindNode(const std::string& address);
    bool TryEnterMenu();
    Engine::SceneObject* OpenNode(const UINodeData& node, const std::any& customData);
    Engine::SceneObject* OpenPlain(const std::string& address);
    void CloseShown();
    using Look = std::function<void(const std::string& address, const Engine::SceneObject& shown)>;
    void CheckScreens(std::vector<std::string>& problems, const Look& look);
    /// What the loading screen asks or says; empty when it is quiet.
    static std::string LoadingScreenText();

    Online::DevServer _server;
    std::map<std::string, UINodeData> _ownNodes;  // of screens that the graph does not have yet
    std::unique_ptr<Engine::World> _world;
    Engine::Inspector _player;
    std::filesystem::path _ownContent;
    Engine::Ref<Engine::SceneObject> _stage;
    std::shared_ptr<UINodeHandler> _shown;
    int32_t _menuEntry = 0;  // the menu's first screen
    std::unique_ptr<Engine::Window> _window;
    std::unique_ptr<Engine::Renderer> _renderer;
    std::unique_ptr<Engine::WorldPainter> _painter;
    std::string _problem;
};

}  // namespace Ostrels
