/*
 * Looks through an open screen for what a player would notice, first at its texts and then at its
 * buttons. Both checks start by leaving out what is hidden, and both turn points of an object into
 * window pixels, so the screen must already be laid out. A button is then tested as a touch would
 * be, by asking the world which object lies at a pixel. Problems are named by the object's path.
 */
#include "apps/templates/ScreenAudit.h"

#include <algorithm>

#include "engine/ui/CanvasElement.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/Text.h"
#include "engine/world/World.h"
#include "framework/ui/LocalizeComponent.h"

namespace Ostrels {
namespace {

using Engine::SceneObject;

bool IsSeen(const SceneObject& object) {
    // Each group is judged by itself and alphas are not multiplied: 0.2 inside 0.2 still counts as
    // seen, while a single 0.04 anywhere above hides the object.
    for (const SceneObject* at = &object; at; at = at->Parent()) {
        const auto* const group = at->Get<Engine::CanvasGroup>();
        if (group && group->Alpha() < 0.05f) return false;
    }
    return object.IsActive();
}

/// False when the point lies outside of the window or is cut off by something that scrolls.
bool TryFindPixel(const SceneObject& object, glm::vec2 point, glm::vec2& pixel) {
    const Engine::World& world = object.GetWorld();
    const glm::vec3 place = object.PointToWorld({point, 0});
    if (!world.Picking.ToScreen(object, place, pixel)) return false;
    const glm::vec2 size = world.Screen.Size;
    if (pixel.x < 0 || pixel.y < 0 || pixel.x >= size.x || pixel.y >= size.y) return false;
    // Starts at the parent, because an object's own mask cuts its children and not itself.
    for (const SceneObject* at = object.Parent(); at; at = at->Parent()) {
        const auto* const mask = at->Get<Engine::ClipMask>();
        if (mask && !mask->Area().Contains(glm::vec2(at->PointFromWorld(place)))) return false;
    }
    return true;
}

void CheckText(Engine::Text& text, std::vector<std::string>& problems) {
    const SceneObject& object = text.Owner();
    glm::vec2 pixel{0};
    const Engine::Rect box = object.LocalRect();
    if (!IsSeen(object) || !TryFindPixel(object, box.Center(), pixel)) return;
    const auto* const label = object.Get<LocalizeComponent>();
    if (label && text.GetText().empty()) problems.push_back(object.Path() + ": has no text");
    if (label && text.GetText() == label->Term()) problems.push_back(object.Path() + ": shows its term");
    if (text.GetText().find("{[") != std::string::npos) {
        problems.push_back(object.Path() + ": \"" + text.GetText() + "\" has a place that nothing fills");
    }
    constexpr float Tolerance = 3;
    const glm::vec2 size = text.Lines().TextSize();
    // A box of 100 by 40 takes text up to 103 wide and 49 high, as 40 * 1.15 + 3 = 49.
    if (size.x > box.Width + Tolerance || size.y > box.Height * 1.15f + Tolerance) {
        problems.push_back(object.Path() + ": \"" + text.GetText() + "\" leaves its box");
    }
}

/// Bars and cells that only show something take no touches at all.
bool TakesTouches(const SceneObject& button) {
    for (const SceneObject* at = &button; at; at = at->Parent()) {
        const auto* const group = at->Get<Engine::CanvasGroup>();
        if (group && !group->BlocksRaycasts()) return false;
    }
    const auto graphics = button.GetAllInChildren<Engine::Graphic>();
    return std::ranges::any_of(graphics, &Engine::Graphic::IsRaycastTarget);
}

void CheckButton(const Engine::Selectable& button, std::vector<std::string>& problems) {
    const SceneObject& object = button.Owner();
    if (!button.IsInteractable() || !IsSeen(object) || !TakesTouches(object)) return;
    const Engine::Rect box = object.LocalRect();
    const SceneObject* cover = nullptr;
    // What closes a pop-up lies around it, not in its middle.
    for (const glm::vec2 part : {glm::vec2(0.5f), glm::vec2(0.2f, 0.2f), glm::vec2(0.8f, 0.8f)}) {
        glm::vec2 pixel{0};
        // For a box of 200 by 100 around its origin the points are (0, 0), (-60, -30) and (60,
        // 30). One that can't be seen ends the check without a problem.
        if (!TryFindPixel(object, box.Min() + box.Size() * part, pixel)) return;
        const SceneObject* const hit = object.GetWorld().Picking.ObjectAt(pixel);
        // A child counts as well, since a touch often lands on the button's label or picture. One
        // reachable point is enough.
        if (hit && (hit == &object || hit->IsChildOf(object))) return;
        // Keeps the first object found, so the message prefers what covers the middle.
        if (!cover) cover = hit;
    }
    problems.push_back(object.Path() + ": " + (cover ? cover->Path() + " lies over it" : "takes no touch"));
}

}  // namespace

std::vector<std::string> ScreenAudit::FindProblems(const SceneObject& screen) {
    std::vector<std::string> problems;
    for (Engine::Text* const text : screen.GetAllInChildren<Engine::Text>()) CheckText(*text, problems);
    for (const auto* const button : screen.GetAllInChildren<Engine::Selectable>()) CheckButton(*button, problems);
    return problems;
}

}  // namespace Ostrels
