/*
 * Flattens the object tree into layers of graphics and uses that list both to draw and to find
 * what lies under a pixel. RefreshStructure rebuilds the list only after a change of the tree or a
 * call of MarkStructure; RefreshSurroundings brings alpha, touch and clip areas up to date before
 * drawing or searching. Drawing goes through _order from back to front and the search from front
 * to back, so what is seen foremost is found first. Canvases are fitted before pointer events and
 * again before layout.
 */
#include "engine/ui/UserInterface.h"

#include <algorithm>
#include <numeric>

#include "engine/stage/Stage.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/UiClasses.h"
#include "engine/world/SceneCamera.h"
#include "engine/world/World.h"

namespace Engine {
namespace {

constexpr uint32_t None = UINT32_MAX;

/// From the world into the space that a topmost canvas is drawn in: pixels for the screen, else the canvas's own units.
glm::mat4 FromWorldTo(const Canvas& root) {
    return root.Space() == CanvasSpace::Screen ? glm::mat4(1) : glm::inverse(root.Owner().LocalToWorld());
}

Placement PlacementIn(const Canvas& root, const glm::mat4& fromWorld, const SceneObject& object) {
    const glm::mat4& place = object.LocalToWorld();
    return Placement(root.Space() == CanvasSpace::Screen ? place : fromWorld * place);
}

}  // namespace

UserInterface& InstallUserInterface(World& world, std::shared_ptr<Fonts> fonts) {
    // A second call returns the toolkit that is there and ignores the fonts it was given.
    if (world.Ui) return *world.Ui;
    AddUiClasses(world.Classes());
    AddUiSymbols(world.Assets());
    InstallStage(world);
    world.Ui = std::make_shared<UserInterface>(world, fonts ? std::move(fonts) : std::make_shared<Fonts>());
    return *world.Ui;
}

UserInterface::UserInterface(World& world, std::shared_ptr<Fonts> fonts)
    : Events(*this), _world(world), _fonts(std::move(fonts)) {
    // The systems and the Picking functions keep this pointer, so the toolkit must live as long as
    // the world may call them; world.Ui holds it.
    world.AddSystem(Phase::Input, [this] {
        FitCanvases();
        Events.Update();
    });
    world.AddSystem(Phase::Layout, [this] {
        FitCanvases();
        LayOut();
    });
    world.Picking.ObjectAt = [this](glm::vec2 pixel) { return HitAt(pixel).Object.Get(); };
    world.Picking.ToScreen = [this](const SceneObject& object, glm::vec3 point, glm::vec2& pixel) {
        return TryFindPixel(object, point, pixel);
    };
}

// --- Layout

void UserInterface::FitCanvases() {
    RefreshStructure();
    for (const Layer& layer : _layers) {
        // A nested canvas with its own sorting has a layer too, but only topmost canvases are
        // fitted to the screen.
        if (layer.Source == layer.Root) layer.Root->FitToScreen();
    }
}

void UserInterface::LayOut() {
    for (const LayoutGroup* group : std::vector<LayoutGroup*>(_layoutGroups)) {
        if (group->IsStale()) Engine::MarkForLayout(group->Owner());
    }
    if (_toLayOut.empty()) return;
    std::vector<Ref<SceneObject>> done;
    // The list is emptied before the work starts, so what gets marked during a rebuild waits for
    // the next call. An object marked twice is rebuilt once: A, B, A gives A, B.
    for (const Ref<SceneObject>& object : std::exchange(_toLayOut, {})) {
        if (!object || !object->IsActive() || std::find(done.begin(), done.end(), object) != done.end()) continue;
        RebuildLayout(*object);
        done.push_back(object);
    }
    for (LayoutGroup* group : _layoutGroups) group->Remember();
}

// --- Structure

void UserInterface::RefreshStructure() {
    if (!_isStructureStale && _treeVersion == _world.TreeVersion()) return;
    _isStructureStale = false;
    _treeVersion = _world.TreeVersion();
    _layers.clear();
    // Entry 0 of groups and clips stands for "none": full alpha, touches allowed, no clipping. The
    // loops over them therefore start at 1.
    _groups.assign(1, {nullptr, 0, 1, true});
    _clips.assign(1, {nullptr, 0, 0, {}});
    for (SceneObject* root : _world.Roots()) Visit(*root, {None, 0, 0});
    _order.resize(_layers.size());
    std::iota(_order.begin(), _order.end(), 0);
    // Stable, so layers of equal order keep the order of the tree and the later one lies on top:
    // orders 0, 5, 0 give the sequence 0, 2, 1.
    std::stable_sort(_order.begin(), _order.end(),
                     [this](uint32_t a, uint32_t b) { return _layers[a].Order < _layers[b].Order; });
}

// Returns an index, not a reference, since _layers may move in memory as it grows.
uint32_t UserInterface::AddLayer(Canvas& canvas, Canvas& root) {
    _layers.push_back({&canvas, &root, canvas.DrawingOrder(), {}, glm::mat4(1)});
    return static_cast<uint32_t>(_layers.size() - 1);
}

// Walks depth first and adds an object's graphics before its children's, so children are drawn
// over their parent. The surroundings are passed by value: what an object changes holds for its
// own subtree and not for its siblings.
void UserInterface::Visit(SceneObject& object, Surroundings around) {
    if (!object.IsActive() || object.IsDestroying()) return;
    const ClipMask* clip = nullptr;
    // One buffer serves the whole recursion, so it must be used up before the children are
    // visited.
    _graphics.clear();
    for (const auto& component : object.Components()) {
        auto* const element = dynamic_cast<CanvasElement*>(component.get());
        if (!element || component->IsDestroying()) continue;
        switch (element->ElementRole()) {
            case CanvasElement::Role::Canvas: {
                auto& canvas = static_cast<Canvas&>(*element);
                // A disabled canvas hides its whole subtree, nested canvases included.
                if (!canvas.IsEnabled()) return;
                if (around.Layer == None) {
                    around = {AddLayer(canvas, canvas), 0, 0};
                } else if (canvas.OverridesSorting()) {
                    // A canvas with its own sorting keeps the alpha and touches of the groups
                    // around it, but leaves the clip areas outside it behind.
                    around = {AddLayer(canvas, *_layers[around.Layer].Root), around.Group, 0};
                }
                break;
            }
            case CanvasElement::Role::Group:
                _groups.push_back({static_cast<CanvasGroup*>(element), around.Group, 1, true});
                around.Group = static_cast<uint32_t>(_groups.size() - 1);
                break;
            case CanvasElement::Role::Clip:
                clip = static_cast<ClipMask*>(element);
                break;
            case CanvasElement::Role::Graphic:
                _graphics.push_back(static_cast<Graphic*>(element));
                break;
        }
    }
    // Added only after all components are seen, so a canvas or group on the same object counts for
    // its graphics whatever the order of the components. Graphics outside a canvas are dropped.
    if (around.Layer != None) {
        std::vector<Item>& items = _layers[around.Layer].Items;
        for (Graphic* graphic : _graphics) items.push_back({graphic, around.Group, around.Clip});
    }
    // Comes after the object's own graphics, so a mask clips its children but not itself.
    if (clip && around.Layer != None) {
        _clips.push_back({clip, around.Layer, around.Clip, {}});
        around.Clip = static_cast<uint32_t>(_clips.size() - 1);
    }
    for (SceneObject* child : object.Children()) Visit(*child, around);
}

void UserInterface::RefreshSurroundings() {
    RefreshStructure();
    for (Layer& layer : _layers) layer.FromWorld = FromWorldTo(*layer.Root);
    // Outer ones stand before inner ones.
    for (size_t i = 1; i < _groups.size(); ++i) {
        Group& group = _groups[i];
        const Group& outer = _groups[group.Outer];
        const bool counts = group.Source->IsEnabled();
        // Alphas multiply from the outside in: 0.5 within 0.5 gives 0.25. A disabled group passes
        // on what surrounds it.
        group.Alpha = outer.Alpha * (counts ? group.Source->Alpha() : 1);
        // One enabled group that doesn't block raycasts closes everything inside it to touches; an
        // inner group can't open it again.
        group.TakesTouches = outer.TakesTouches && (!counts || group.Source->BlocksRaycasts());
    }
    for (size_t i = 1; i < _clips.size(); ++i) {
        Clip& clip = _clips[i];
        const Layer& layer = _layers[clip.Layer];
        clip.Area = BoundsOf(PlacementIn(*layer.Root, layer.FromWorld, clip.Source->Owner()), clip.Source->Area());
        if (!clip.Source->IsEnabled()) {
            constexpr float everything = 1e9f;
            // A disabled mask gets a huge area instead of being left out, so the masks around it
            // still apply to its children.
            clip.Area = {-everything / 2, -everything / 2, everything, everything};
        }
        // The outer area has been cut by its own outer ones already, so one intersection takes in
        // the whole chain.
        if (clip.Outer != 0) clip.Area = clip.Area.Intersect(_clips[clip.Outer].Area);
    }
}

// --- Drawing

void UserInterface::DrawLayer(const Layer& layer, DrawList& list, const Rect* screen) const {
    uint32_t current = 0;
    for (const Item& item : layer.Items) {
        const float alpha = _groups[item.Group].Alpha;
        if (alpha <= 0 || !item.Element->IsEnabled()) continue;
        const SceneObject& owner = item.Element->Owner();
        const Placement placement = PlacementIn(*layer.Root, layer.FromWorld, owner);
        // Without a clip the screen is the limit; in the world there is none, and nothing is
        // skipped for its position.
        const Rect* const visible = item.Clip != 0 ? &_clips[item.Clip].Area : screen;
        if (visible) {
            // Letters, outlines and shadows may stick out a little.
            constexpr float overhang = 32;
            // An object that ends at x = -20 reaches 12 with the overhang and is drawn; one that
            // ends at -40 reaches only -8 and is skipped.
            Rect bounds = BoundsOf(placement, owner.LocalRect());
            bounds = {bounds.X - overhang, bounds.Y - overhang, bounds.Width + 2 * overhang,
                      bounds.Height + 2 * overhang};
            if (!bounds.Overlaps(*visible)) continue;
        }
        // Neighbours with the same clip share one push. Since areas already contain their outer
        // ones, no more than one is pushed at a time, and the last must be popped at the end.
        if (item.Clip != current) {
            if (current != 0) list.PopClip();
            if (item.Clip != 0) list.PushClip({}, _clips[item.Clip].Area, _clips[item.Clip].Source->Softness());
            current = item.Clip;
        }
        item.Element->Draw(list, placement, alpha);
    }
    if (current != 0) list.PopClip();
}

bool UserInterface::Covers(const Layer& layer, const Rect& screen) const {
    const auto isShown = [this](const Item& item) {
        return item.Element->IsEnabled() && _groups[item.Group].Alpha > 0;
    };
    // Only the first graphic that shows is looked at: it lies at the very back of the layer, and a
    // clip could cut it short.
    const auto first = std::ranges::find_if(layer.Items, isShown);
    if (layer.Root->Space() != CanvasSpace::Screen || first == layer.Items.end() || first->Clip != 0) return false;
    const auto* const back = dynamic_cast<const Image*>(first->Element);
    // A sprite or a material may leave holes, so only a plain, fully opaque colour counts.
    if (!back || back->GetSprite() || back->GetMaterial()) return false;
    if (back->GetColor().A < 1 || _groups[first->Group].Alpha < 1) return false;
    const SceneObject& owner = back->Owner();
    const Placement placement = PlacementIn(*layer.Root, layer.FromWorld, owner);
    const Rect area = owner.LocalRect();
    constexpr float rounding = 0.5f;
    const Rect grown{area.X - rounding, area.Y - rounding, area.Width + 2 * rounding, area.Height + 2 * rounding};
    // Takes the screen's corners into the image's own space, which also works for a turned image.
    // If all four lie in the rectangle, so does everything between them. Half a unit is allowed
    // for rounding, so an edge at 0.3 still covers 0.
    for (const glm::vec2 corner : {glm::vec2(0, 0), glm::vec2(1, 0), glm::vec2(0, 1), glm::vec2(1, 1)}) {
        glm::vec2 local;
        if (!placement.TryInvert(corner * glm::vec2(screen.Width, screen.Height), local) || !grown.Contains(local))
            return false;
    }
    return true;
}

void UserInterface::DrawScreen(DrawList& list) {
    RefreshSurroundings();
    const Rect screen{0, 0, static_cast<float>(_world.Screen.Size.x), static_cast<float>(_world.Screen.Size.y)};
    // Searches from the front for a layer that hides the rest. With four layers and the third
    // covering, the loop stops at first = 3 and drawing starts at index 2; with none covering it
    // starts at 0.
    size_t first = _order.size();
    while (first > 0 && !Covers(_layers[_order[first - 1]], screen)) --first;
    for (size_t i = first > 0 ? first - 1 : 0; i < _order.size(); ++i) {
        const Layer& layer = _layers[_order[i]];
        if (layer.Root->Space() == CanvasSpace::Screen) DrawLayer(layer, list, &screen);
    }
}

void UserInterface::DrawWorld(DrawList& list, const SceneCamera& camera) {
    RefreshSurroundings();
    const Camera view = camera.View();
    for (const uint32_t i : _order) {
        const Layer& layer = _layers[i];
        if (layer.Root->Space() != CanvasSpace::World) continue;
        // Placements in a world canvas are in its own units, so the list needs the canvas's matrix
        // before the layer is drawn.
        list.SetCanvas(layer.Root->Owner().LocalToWorld());
        list.SetSorting(layer.Order, view.DistanceTo(layer.Source->Owner().Position()));
        DrawLayer(layer, list, nullptr);
    }
}

// --- What lies under a pixel

bool UserInterface::TryPointOn(const Canvas& root, glm::vec2 pixel, glm::vec2& point) const {
    point = pixel;
    if (root.Space() == CanvasSpace::Screen) return true;
    const SceneCamera* const camera = root.RenderCamera();
    if (!camera) return false;
    const Camera::Ray ray = camera->View().ScreenRay(pixel, glm::vec2(_world.Screen.Size));
    // In the canvas's own space its plane is z = 0. The 1 lets the origin move with the matrix;
    // the 0 keeps the direction free of the shift.
    const glm::mat4 toCanvas = glm::inverse(root.Owner().LocalToWorld());
    const glm::vec3 origin(toCanvas * glm::vec4(ray.Origin, 1)), direction(toCanvas * glm::vec4(ray.Direction, 0));
    // An origin at z = 10 with direction z = -2 meets the plane at distance 5. A ray along the
    // plane gets -1 and fails like a plane behind the camera, so the point counts only when true
    // is returned.
    const float distance = direction.z == 0 ? -1 : -origin.z / direction.z;
    point = glm::vec2(origin + direction * distance);
    return distance > 0;
}

void UserInterface::FindHits(glm::vec2 pixel, std::vector<PointerHit>& hits, size_t most) {
    RefreshSurroundings();
    // The screen lies in front of the world.
    for (const CanvasSpace space : {CanvasSpace::Screen, CanvasSpace::World}) {
        for (size_t i = _order.size(); i-- > 0;) {
            const Layer& layer = _layers[_order[i]];
            glm::vec2 point;
            if (layer.Root->Space() != space || !TryPointOn(*layer.Root, pixel, point)) continue;
            // Backwards, since later items are drawn over earlier ones. Alpha plays no part here:
            // a faded graphic still takes touches unless a group around it stops them.
            for (size_t k = layer.Items.size(); k-- > 0;) {
                const Item& item = layer.Items[k];
                if (!item.Element->IsRaycastTarget() || !item.Element->IsActiveAndEnabled()) continue;
                if (!_groups[item.Group].TakesTouches) continue;
                // Both the point and the clip area are in the space of the topmost canvas; only
                // the rectangle below is tested in the object's own space.
                if (item.Clip != 0 && !_clips[item.Clip].Area.Contains(point)) continue;
                SceneObject& owner = item.Element->Owner();
                PointerHit hit{&owner, {}};
                if (!PlacementIn(*layer.Root, layer.FromWorld, owner).TryInvert(point, hit.Local)) continue;
                if (!owner.LocalRect().Contains(hit.Local)) continue;
                hits.push_back(hit);
                if (hits.size() >= most) return;
            }
        }
    }
}

PointerHit UserInterface::HitAt(glm::vec2 pixel) {
    const glm::vec2 screen(_world.Screen.Size);
    // What has slid out of the window cannot be touched there.
    if (pixel.x < 0 || pixel.y < 0 || pixel.x > screen.x || pixel.y > screen.y) return {};
    std::vector<PointerHit> hits;
    FindHits(pixel, hits, 1);
    return hits.empty() ? PointerHit() : hits.front();
}

bool UserInterface::TryFindPixel(const SceneObject& object, glm::vec3 worldPoint, glm::vec2& pixel) const {
    const Canvas* const canvas = Canvas::TopmostOf(object);
    if (!canvas) return false;
    if (canvas->Space() == CanvasSpace::Screen) {
        // Objects of a screen canvas have their world positions in pixels already.
        pixel = glm::vec2(worldPoint);
        return true;
    }
    if (!canvas->RenderCamera()) return false;
    const glm::vec3 seen = canvas->RenderCamera()->View().WorldToScreen(worldPoint, glm::vec2(_world.Screen.Size));
    pixel = glm::vec2(seen);
    // A point behind the camera is reported as false, though the pixel has been written.
    return seen.z > 0;
}

bool UserInterface::TryFindLocal(const SceneObject& object, glm::vec2 pixel, glm::vec2& local) const {
    // Takes canvas and matrices straight from the object and not from the layers, so it needs no
    // refresh and also works for objects that have no graphic.
    const Canvas* const root = Canvas::TopmostOf(object);
    glm::vec2 point;
    return root && TryPointOn(*root, pixel, point) &&
           PlacementIn(*root, FromWorldTo(*root), object).TryInvert(point, local);
}

}  // namespace Engine
