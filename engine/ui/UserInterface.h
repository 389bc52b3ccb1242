// The toolkit of a world: draws its canvases, finds what lies under a point, lays out and hands out pointer events.
#pragma once
#include <memory>
#include <vector>

#include "engine/drawing/DrawList.h"
#include "engine/text/Fonts.h"
#include "engine/ui/EventSystem.h"

namespace Engine {

class Canvas;
class CanvasGroup;
class ClipMask;
class Graphic;
class LayoutGroup;
class SceneCamera;
class World;

/// Adds the toolkit to a world, with the classes and short forms that templates may use. Worlds may share their fonts.
UserInterface& InstallUserInterface(World& world, std::shared_ptr<Fonts> fonts = nullptr);

class UserInterface {
public:
    UserInterface(World& world, std::shared_ptr<Fonts> fonts);

    World& GetWorld() const { return _world; }
    Fonts& GetFonts() const { return *_fonts; }
    EventSystem Events;

    // --- Drawing

    /// Everything on the screen, back to front, in pixels.
    void DrawScreen(DrawList& list);
    /// The canvases that stand in the world.
    void DrawWorld(DrawList& list, const SceneCamera& camera);

    // --- What lies under a pixel

    /// The foremost that takes touches; without an object when there is none.
    PointerHit HitAt(glm::vec2 pixel);
    /// All that take touches, front to back.
    void HitAllAt(glm::vec2 pixel, std::vector<PointerHit>& hits) { FindHits(pixel, hits, SIZE_MAX); }
    /// Where a point shows on the screen; false when no canvas shows the object.
    bool TryFindPixel(const SceneObject& object, glm::vec3 worldPoint, glm::vec2& pixel) const;

    /// The point of an object's own space under a pixel, also beyond its edges.
    bool TryFindLocal(const SceneObject& object, glm::vec2 pixel, glm::vec2& local) const;

    // --- What canvases and layout groups tell

    /// A canvas came, went or changed its sorting.
    void MarkStructure() { _isStructureStale = true; }
    void MarkForLayout(SceneObject& object) { _toLayOut.emplace_back(&object); }
    void AddLayoutGroup(LayoutGroup& group) { _layoutGroups.push_back(&group); }
    void RemoveLayoutGroup(LayoutGroup& group) { std::erase(_layoutGroups, &group); }
    /// Does the waiting layout now. It happens by itself before each frame is drawn.
    void LayOut();

private:
    // The tree as drawing needs it: flat, in order, with what surrounds each graphic. Made anew when the tree changes.
    struct Group {
        const CanvasGroup* Source;
        uint32_t Outer;
        float Alpha;
        bool TakesTouches;
    };
    struct Clip {
        const ClipMask* Source;
        uint32_t Layer;
        uint32_t Outer;
        Rect Area;  // in the layer's space
    };
    struct Item {
        Graphic* Element;
        uint32_t Group, Clip;
    };
    struct Layer {
        Canvas* Source;
        Canvas* Root;  // the topmost one, which says where it all is
        int Order;
        std::vector<Item> Items;
        glm::mat4 FromWorld{1};  // for a canvas in the world
    };
    struct Surroundings {
        uint32_t Layer, Group, Clip;
    };

    void RefreshStructure();
    void Visit(SceneObject& object, Surroundings around);
    uint32_t AddLayer(Canvas& canvas, Canvas& root);
    /// Alpha and clip areas as they are now.
    void RefreshSurroundings();
    /// Whether it begins with a plain colour over the whole screen, so that nothing behind it shows.
    bool Covers(const Layer& layer, const Rect& screen) const;
    void DrawLayer(const Layer& layer, DrawList& list, const Rect* screen) const;
    void FindHits(glm::vec2 pixel, std::vector<PointerHit>& hits, size_t most);
    bool TryPointOn(const Canvas& root, glm::vec2 pixel, glm::vec2& point) const;
    void FitCanvases();

    World& _world;
    std::shared_ptr<Fonts> _fonts;
    std::vector<Layer> _layers;
    std::vector<uint32_t> _order;  // of the layers, back to front
    std::vector<Group> _groups;
    std::vector<Clip> _clips;
    std::vector<Graphic*> _graphics;  // of the object being visited
    uint32_t _treeVersion = 0;
    bool _isStructureStale = true;

    std::vector<LayoutGroup*> _layoutGroups;
    std::vector<Ref<SceneObject>> _toLayOut;
};

}  // namespace Engine
