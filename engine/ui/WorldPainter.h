#pragma once
#include "engine/drawing/Renderer.h"

namespace Engine {

class World;

/// Draws what a world shows: through each of its cameras first, then the canvases of the screen on top.
class WorldPainter {
public:
    WorldPainter(World& world, Renderer& renderer);
    ~WorldPainter();
    WorldPainter(const WorldPainter&) = delete;
    WorldPainter& operator=(const WorldPainter&) = delete;

    /// To be called in the world's Phase::Draw, or whenever a picture is wanted.
    void Paint();

    Color Background{0, 0, 0};

private:
    World& _world;
    Renderer& _renderer;
    DrawList _list;
};

}  // namespace Engine
