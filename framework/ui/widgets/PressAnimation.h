#pragma once
#include <cstdint>

#include "engine/tween/Tween.h"
#include "framework/core/objects/ContextObjects.h"

namespace Ostrels {

/// Lets a widget shrink under a finger and jump when it is clicked. Its hit area may take the inverse scale, so that
/// it stays about as large on the screen.
class PressAnimation {
public:
    /// PointerEnter is the pressed look, PointerExit the released one.
    enum class Kind : int32_t { None = 0, Click = 1, PointerEnter = 2, PointerExit = 3 };

    struct Shape {
        float MinScale, MaxScale;
        float PointerEnterDuration, PointerExitDuration, ClickDuration;  // seconds
    };

    /// A running click is not cut by a press or release. The scale at rest is that of the first call.
    void Play(Kind kind, const Shape& shape, Engine::SceneObject& pivot, Engine::SceneObject* hitArea,
              IContextObject& owner);
    /// For a widget that disappears under the finger: it stands at rest at once.
    void Release();
    void Kill();

private:
    void Start(IContextObject& owner, Engine::TweenRef visual, Engine::TweenRef hitArea);

    Engine::Ref<Engine::SceneObject> _pivot, _hitArea;
    glm::vec3 _initialScale{0};
    Kind _current = Kind::None;
    Engine::TweenRef _tween, _colliderTween;
};

}  // namespace Ostrels
