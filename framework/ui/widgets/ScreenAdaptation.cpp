/*
 * Fits canvases, world objects and scroll widgets to the screen. Followers of the safe area are
 * driven by ScreenModule: Subscribe registers a listener that also runs at once, and ApplySafeArea
 * turns the area in pixels into anchors or a canvas scale. The other classes work from the screen
 * size, a camera or their own scroll state.
 */
#include "framework/ui/widgets/ScreenAdaptation.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "engine/world/World.h"
#include "framework/core/modules/Core.h"
#include "framework/ui/camera/CameraManager.h"

namespace Ostrels {

using Engine::Rect;
using Engine::SceneObject;

// --- Safe area

void SafeAreaFollower::Subscribe() {
    if (ScreenModule* const screen = ScreenModule::Instance()) {
        _subscription = screen->SubscribeToSafeAreaChanged([this](const Rect& area) { ApplySafeArea(area); }, true);
    }
}

void SafeAreaFollower::AnchorTo(const Rect& safeArea) {
    const glm::vec2 screen(GetWorld().Screen.Size);
    // On a 2000 by 1000 screen an area from (100, 0) to (1900, 1000) gives the anchors (0.05, 0)
    // and (0.95, 1). A screen without a size is skipped, as it would divide by zero.
    if (screen.x > 0 && screen.y > 0) Owner().SetAnchors(safeArea.Min() / screen, safeArea.Max() / screen);
}

void SafeArea::ApplySafeArea(const Rect& safeArea) {
    AnchorTo(safeArea);
    Owner().SetOffsets({0, 0}, {0, 0});
}

void UICanvasScaler::InitialSetup() {
    // Must come before Subscribe, which leads to SetScale at once; without a canvas that returns
    // and scales nothing.
    if (!_canvas) _canvas = Get<Engine::Canvas>();
    _lastParent = Owner().Parent();
    Subscribe();
}

void UICanvasScaler::MonoUpdate(float) {
    if (Owner().Parent() == _lastParent.Get()) return;
    _lastParent = Owner().Parent();
    // A new parent can make a topmost canvas a nested one or the reverse. Subscribing again runs
    // SetScale for the new place without waiting for the screen to change.
    Subscribe();
}

void UICanvasScaler::SetScale(const Rect& safeArea) {
    if (!_canvas || safeArea.Width <= 0 || safeArea.Height <= 0) return;
    if (_canvas->ParentCanvas()) {
        _canvas->Owner().Stretch();
        _canvas->Owner().SetLocalScale(glm::vec3(1));
        return;
    }
    AnchorTo(safeArea);
    const glm::vec2 scales = glm::vec2(safeArea.Width, safeArea.Height) / _referenceResolution;
    // The smaller scale lets both sides fit: with a reference of 1920 by 1080, an area of 1440 by
    // 1080 gives 0.75 and 1, so 0.75 is taken.
    _canvas->SetScaleFactor(std::min(scales.x, scales.y));
}

void CanvasScalerRatio::OnUpdate(float) {
    if (!_canvasScaler) _canvasScaler = Get<Engine::CanvasScaler>();
    const glm::vec2 screen(GetWorld().Screen.Size);
    if (!_canvasScaler || screen.y <= 0) return;
    const float ratio = screen.x / screen.y;
    if (std::abs(_previousRatio - ratio) < 0.001f) return;
    const glm::vec2 reference = _canvasScaler->ReferenceResolution();
    // 1 matches the height, 0 the width. Against 1920 by 1080, about 1.78, a screen of 2400 by
    // 1080 has 2.22 and gets 1; one of 1024 by 768 has 1.33 and gets 0.
    _canvasScaler->SetMatchWidthOrHeight(ratio >= reference.x / reference.y ? 1 : 0);
    _previousRatio = ratio;
}

// --- Cameras

void ConstantScreenSizeUI::MonoLateUpdate(float) {
    CameraManager::CameraObject* camera;
    const CameraManager* const cameras = Core::CameraManager();
    if (!cameras || !cameras->TryGetCameraObject(_cameraName, camera) || !camera->Camera()) return;
    const float distance = glm::distance(Owner().Position(), camera->Camera()->Owner().Position());
    // At twice the reference distance the scale doubles. It starts from the initial scale, since
    // building on the current one would compound with every update.
    Owner().SetLocalScale(_initialScale * (distance / _referenceCameraDistance));
}

void CanvasCameraAssigner::MonoStart() {
    CameraManager::CameraObject* camera;
    const CameraManager* const cameras = Core::CameraManager();
    if (!_canvas || !cameras || !cameras->TryGetCameraObject(_cameraName, camera, _cameraName.empty())) return;
    _canvas->SetRenderCamera(camera->Camera());
}

// --- Scrolling

void CustomScrollBar::AdjustHandle(glm::vec2& low, glm::vec2& high) const {
    const glm::vec2 least(_handlerMinPercentageSizeX, _handlerMinPercentageSizeY);
    for (int i = 0; i < 2; ++i) {
        // A handle 0.04 long where 0.1 is the least lacks 0.06; an axis that is long enough gives
        // zero or less and is left alone.
        const float missing = least[i] - (high[i] - low[i]);
        if (missing <= 0) continue;
        low[i] -= missing * (1 - Value());
        high[i] += missing * Value();
    }
}

void AutoScrollRect::OnLateUpdate(float deltaTime) {
    ScrollArea::OnLateUpdate(deltaTime);
    // A hair's breadth is rounding, no content.
    const glm::vec2 range = Range();
    SetVertical(range.y > 0.01f);
    SetHorizontal(range.x > 0.01f);
}

}  // namespace Ostrels
