#pragma once
#include "engine/ui/CanvasElement.h"
#include "engine/world/SceneCamera.h"

namespace Engine {

enum class CanvasSpace { Screen, World };
constexpr std::pair<const char*, CanvasSpace> CanvasSpaceNames[] = {{"Screen", CanvasSpace::Screen},
                                                                    {"World", CanvasSpace::World}};
constexpr auto& NamesOf(CanvasSpace) {
    return CanvasSpaceNames;
}

/// Shows the user interface below it.
///
/// The topmost canvas of the screen fills the part of the screen that its anchors name, and world positions below it
/// are pixels. A canvas below another one belongs to it; with OverrideSorting it is drawn in its own place among all
/// canvases, and clip masks around it no longer cut it.
class Canvas : public CanvasElement {
    ENGINE_CLASS(Canvas, CanvasElement) {
        FIELD(_space);
        FIELD(_scaleFactor);
        FIELD(_overrideSorting);
        FIELD(_sortingLayer);
        FIELD(_sortingOrder);
        FIELD(_camera);
    }

public:
    Role ElementRole() const override { return Role::Canvas; }
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

    CanvasSpace Space() const { return _space; }
    /// Pixels for one unit of layout. A CanvasScaler on the same object sets it by itself.
    float ScaleFactor() const;
    void SetScaleFactor(float scale);

    /// Higher is nearer to the viewer. Canvases of one order lie as the tree has them.
    int SortingOrder() const { return _sortingOrder; }
    void SetSortingOrder(int order);
    /// A layer counts before the order. The catalogue file names them with their places, {"names": {"sortingLayer":
    /// {"Front": 1}}}; "Default" and unknown ones have place 0.
    const std::string& SortingLayer() const { return _sortingLayer; }
    void SetSortingLayer(std::string layer);
    /// Layer and order in one number.
    int DrawingOrder() const;
    bool OverridesSorting() const { return _overrideSorting; }
    void SetOverrideSorting(bool overrides);

    /// Through which a canvas in the world is touched.
    SceneCamera* RenderCamera() const { return _camera.Get(); }
    void SetRenderCamera(SceneCamera* camera) { _camera = camera; }

    /// The canvas around this one; null for the topmost.
    Canvas* ParentCanvas() const;
    /// The topmost canvas that shows an object; null when none does.
    static Canvas* TopmostOf(const SceneObject& object);
    /// Fits the topmost canvas of the screen to the screen. The toolkit calls it each frame.
    void FitToScreen();

private:
    void TellStructure() const;

    CanvasSpace _space = CanvasSpace::Screen;
    float _scaleFactor = 1;
    bool _overrideSorting = false;
    std::string _sortingLayer = "Default";
    int _sortingOrder = 0;
    Ref<SceneCamera> _camera;
};

/// Gives the canvas of the same object a scale at which the reference frame fills the screen.
class CanvasScaler final : public Component {
    ENGINE_CLASS(CanvasScaler, Component) {
        FIELD(_referenceResolution);
        FIELD(_match);
    }

public:
    glm::vec2 ReferenceResolution() const { return _referenceResolution; }
    void SetReferenceResolution(glm::vec2 resolution) { _referenceResolution = resolution; }
    /// 0: the width fits exactly. 1: the height does. In between: a blend of both scales. Below 0: whichever keeps the
    /// whole reference frame visible.
    float MatchWidthOrHeight() const { return _match; }
    void SetMatchWidthOrHeight(float match) { _match = match; }

    /// For an area of this many pixels.
    float ScaleFor(glm::vec2 pixels) const;

private:
    glm::vec2 _referenceResolution{1920, 1080};
    float _match = -1;
};

}  // namespace Engine
