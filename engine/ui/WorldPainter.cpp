/*
 * Ties a world to a renderer and paints pictures of it. Construction hands the renderer's version
 * and shader compiler to the world's application; Paint then clears one shared draw list before
 * each pass, lets the stage and the interface fill it and has the renderer draw it.
 */
#include "engine/ui/WorldPainter.h"

#include <algorithm>

#include "engine/stage/Stage.h"
#include "engine/ui/UserInterface.h"
#include "engine/world/Log.h"
#include "engine/world/SceneCamera.h"
#include "engine/world/World.h"

namespace Engine {

WorldPainter::WorldPainter(World& world, Renderer& renderer) : _world(world), _renderer(renderer) {
    world.Application.Device.GraphicsVersion = renderer.Version();
    world.Application.ShaderCompiler = [&renderer](const std::string& shader) { renderer.Prepare(shader); };
    renderer.OnRefusal = [](const std::string& words) { Log::Error(words, "shaders"); };
}

WorldPainter::~WorldPainter() {
    // The compiler holds a reference to the renderer, so the world must not keep it beyond this
    // object.
    _world.Application.ShaderCompiler = nullptr;
}

static bool IsGoing(const SceneObject& object) {
    // An object goes with any of its parents, so the whole chain upwards is asked.
    return object.IsDestroying() || (object.Parent() && IsGoing(*object.Parent()));
}

void WorldPainter::Paint() {
    _renderer.Begin(_world.Screen.Size, Background);
    std::vector<const SceneCamera*> cameras;
    for (const SceneObject* root : _world.Roots()) {
        for (const SceneCamera* camera : root->GetAllInChildren<SceneCamera>()) {
            if (camera->IsEnabled() && !IsGoing(camera->Owner())) cameras.push_back(camera);
        }
    }
    // Lower depths are drawn first; cameras of equal depth keep the order in which they were
    // found.
    std::ranges::stable_sort(cameras, {}, &SceneCamera::Depth);
    for (const SceneCamera* camera : cameras) {
        _list.Clear();
        _world.Stage->Draw(_list, *camera);
        _world.Ui->DrawWorld(_list, *camera);
        _renderer.DrawWorld(_list, camera->View());
    }
    if (!cameras.empty()) _renderer.ApplyEffects(_world.Stage->Effects());
    _list.Clear();
    _world.Ui->DrawScreen(_list);
    _renderer.DrawScreen(_list);
    _renderer.End();
}

}  // namespace Engine
