// Looks at the live tree and uses it as a player would: by path. For tests, and for whoever asks what is on the screen.
#pragma once
#include <glm/vec2.hpp>
#include <string>
#include <string_view>

#include "engine/world/Input.h"

namespace Engine {

class SceneObject;
class World;

class Inspector {
public:
    explicit Inspector(World& world) : _world(world) {}

    /// One line an object, children indented: `Buy (Button, Image) "Buy now" off`. Without a path, the whole world.
    std::string Tree(std::string_view path = {}) const;
    /// Every component of an object with the present values of its authored fields.
    std::string Fields(std::string_view path) const;

    // Each of these runs the frames that it takes. False when a player could not have done it; Problem tells why: no
    // such object, not active, outside of the screen, or something else lies over it.
    bool Tap(std::string_view path);
    bool Drag(std::string_view path, glm::vec2 pixels, int frames = 10);
    bool DragTo(std::string_view path, std::string_view targetPath, int frames = 10);
    bool Scroll(std::string_view path, glm::vec2 wheel);
    /// Types into whatever has the focus.
    void Type(std::string_view text);
    void Press(Key key);
    const std::string& Problem() const { return _problem; }

    /// Does one command and answers it: "tree [PATH]", "fields PATH", "tap PATH", "drag PATH X Y", "dragto PATH PATH",
    /// "scroll PATH X Y", "type TEXT", "key NAME", "wait SECONDS". Paths with blanks stand in quotes.
    std::string Execute(std::string_view command);

private:
    bool TryReach(std::string_view path, glm::vec2& pixel);
    SceneObject* Find(std::string_view path);

    World& _world;
    std::string _problem;
};

}  // namespace Engine
