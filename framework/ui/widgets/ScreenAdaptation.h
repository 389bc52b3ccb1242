// What fits the user interface to screens of every shape.
#pragma once
#include <string>

#include "engine/ui/Canvas.h"
#include "engine/ui/ScrollArea.h"
#include "engine/ui/ScrollBar.h"
#include "framework/core/objects/MonoObject.h"
#include "framework/ui/widgets/ScreenModule.h"

namespace Ostrels {

/// Base of what follows the safe area.
class SafeAreaFollower : public MonoObject {
    ENGINE_CLASS(SafeAreaFollower, MonoObject) {}

public:
    void InitialSetup() override { Subscribe(); }

protected:
    void Subscribe();
    virtual void ApplySafeArea(const Engine::Rect& safeArea) = 0;
    /// Anchors its own rectangle to the area, as parts of the whole screen.
    void AnchorTo(const Engine::Rect& safeArea);

private:
    Engine::Subscription _subscription;
};

/// Fits its rectangle, whose parent covers the screen, to the safe area.
class SafeArea : public SafeAreaFollower {
    ENGINE_CLASS(SafeArea, SafeAreaFollower) {}

private:
    void ApplySafeArea(const Engine::Rect& safeArea) override;
};

/// Fits a topmost canvas into the safe area at a scale at which the whole reference frame is visible. A canvas inside
/// of another one fills its parent.
class UICanvasScaler : public SafeAreaFollower, public IUpdate {
    ENGINE_CLASS(UICanvasScaler, SafeAreaFollower) {
        FIELD(_referenceResolution);
        FIELD(_canvas);
    }

public:
    void InitialSetup() override;
    void MonoUpdate(float deltaTime) override;

private:
    void ApplySafeArea(const Engine::Rect& safeArea) override { SetScale(safeArea); }
    void SetScale(const Engine::Rect& safeArea);

    glm::vec2 _referenceResolution{1920, 1080};
    Engine::Ref<Engine::Canvas> _canvas;  // by default the one on the same object
    Engine::Ref<Engine::SceneObject> _lastParent;
};

/// Lets a canvas scaler match the height on screens as wide as its reference frame or wider, else the width.
class CanvasScalerRatio : public Engine::Component {
    ENGINE_CLASS(CanvasScalerRatio, Component) { FIELD(_canvasScaler); }

public:
    void OnUpdate(float deltaTime) override;

private:
    Engine::Ref<Engine::CanvasScaler> _canvasScaler;  // by default the one on the same object
    float _previousRatio = 0;
};

/// Keeps an object of the world at one size for the eye, however far the camera is.
class ConstantScreenSizeUI : public MonoObject, public ILateUpdate {
    ENGINE_CLASS(ConstantScreenSizeUI, MonoObject) {
        FIELD(_cameraName);
        FIELD(_referenceCameraDistance);
    }

public:
    void InitialSetup() override { _initialScale = Owner().LocalScale(); }
    void MonoLateUpdate(float deltaTime) override;

private:
    std::string _cameraName;
    float _referenceCameraDistance = 30;  // at which it has the scale that it was made with
    glm::vec3 _initialScale{1};
};

/// Gives a canvas its camera, by name; without a name any camera.
class CanvasCameraAssigner : public MonoObject {
    ENGINE_CLASS(CanvasCameraAssigner, MonoObject) {
        FIELD(_canvas);
        FIELD(_cameraName);
    }

public:
    void MonoStart() override;

private:
    Engine::Ref<Engine::Canvas> _canvas;
    std::string _cameraName;
};

/// A scroll bar whose handle stays large enough for a finger.
class CustomScrollBar : public Engine::ScrollBar {
    ENGINE_CLASS(CustomScrollBar, ScrollBar) {
        FIELD(_handlerMinPercentageSizeX);
        FIELD(_handlerMinPercentageSizeY);
    }

protected:
    void AdjustHandle(glm::vec2& low, glm::vec2& high) const override;

private:
    float _handlerMinPercentageSizeX = 0.1f, _handlerMinPercentageSizeY = 0.1f;  // parts of the track
};

/// Scrolls only along axes on which the content is larger than what shows it.
class AutoScrollRect : public Engine::ScrollArea {
    ENGINE_CLASS(AutoScrollRect, ScrollArea) {}

public:
    void OnLateUpdate(float deltaTime) override;
};

}  // namespace Ostrels
