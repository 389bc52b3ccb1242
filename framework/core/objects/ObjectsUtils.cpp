/*
 * Works through the children of a scene object or through a span of objects, one by one. The
 * functions that destroy children first copy them into a list, so they never walk the parent's own
 * list while it changes. The delayed one hands its list to a routine and returns at once.
 */
#include "framework/core/objects/ObjectsUtils.h"

#include <ranges>

#include "engine/ui/CanvasElement.h"
#include "engine/world/Template.h"
#include "engine/world/World.h"
#include "framework/core/objects/ContextObjectUtils.h"

namespace Ostrels {
namespace {

// Holds references of its own, so that detaching or destroying a child cannot disturb the walk.
// Children A, B, C give C, B, A.
std::vector<Engine::Ref<Engine::SceneObject>> LastToFirst(const Engine::SceneObject& parent) {
    return {parent.Children().rbegin(), parent.Children().rend()};
}

}  // namespace

Engine::SceneObject* ObjectsUtils::AddStretched(const std::shared_ptr<const Engine::Template>& source,
                                                Engine::SceneObject& parent) {
    Engine::SceneObject* const made = parent.GetWorld().Instantiate(source, &parent);
    if (made) made->Stretch();
    return made;
}

void ObjectsUtils::DestroyAllChildren(const Engine::SceneObject& parent) {
    for (const auto& child : LastToFirst(parent)) child->Destroy();
}

void ObjectsUtils::DestroyAllChildrenImmediate(const Engine::SceneObject& parent) {
    for (const auto& child : LastToFirst(parent)) {
        child->SetActive(false);
        child->SetParent(nullptr);
        child->Destroy();
    }
}

void ObjectsUtils::DestroyAllChildrenDelayed(const Engine::SceneObject& parent, float delay) {
    // The children are gathered now, so one added during the delay is spared. A listed one may be
    // gone by then, hence the check.
    const auto destroy = [children = LastToFirst(parent)] {
        for (const auto& child : children) {
            if (child) child->Destroy();
        }
    };
    ContextObjectUtils::AddRoutine("", delay, destroy, UpdateMode::Update);
}

void ObjectsUtils::ShowAll(std::span<Engine::CanvasGroup* const> groups, bool show) {
    for (Engine::CanvasGroup* group : groups) {
        group->SetAlpha(show ? 1 : 0);
        group->SetBlocksRaycasts(show);
        group->SetInteractable(show);
    }
}

void ObjectsUtils::SetAllActive(std::span<Engine::SceneObject* const> objects, bool active) {
    for (Engine::SceneObject* object : objects) object->SetActive(active);
}

}  // namespace Ostrels
