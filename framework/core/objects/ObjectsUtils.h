#pragma once
#include <memory>
#include <span>

namespace Engine {
class CanvasGroup;
class SceneObject;
class Template;
}  // namespace Engine

/// The same deed for many scene objects.
namespace Ostrels::ObjectsUtils {

/// Makes one that fills its parent. Null only for a missing template.
Engine::SceneObject* AddStretched(const std::shared_ptr<const Engine::Template>& source, Engine::SceneObject& parent);
/// From the last child to the first. They go at the end of the frame.
void DestroyAllChildren(const Engine::SceneObject& parent);
/// The same, but from now on they are neither children any more nor active.
void DestroyAllChildrenImmediate(const Engine::SceneObject& parent);
/// After that many seconds of game time.
void DestroyAllChildrenDelayed(const Engine::SceneObject& parent, float delay);
/// Shows the groups and lets them be used, or neither.
void ShowAll(std::span<Engine::CanvasGroup* const> groups, bool show);
void SetAllActive(std::span<Engine::SceneObject* const> objects, bool active);

}  // namespace Ostrels::ObjectsUtils
