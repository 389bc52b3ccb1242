// What pointers do to objects. A component that implements one of these interfaces hears of it when it happens on its
// object, or on a child that does not answer itself.
#pragma once
#include <cstdint>
#include <glm/vec2.hpp>

#include "engine/world/SceneObject.h"

namespace Engine {

/// Something under a pointer.
struct PointerHit {
    Ref<SceneObject> Object;
    glm::vec2 Local{0};  // in the object's own space
};

/// Positions are pixels from the lower-left corner of the screen.
struct PointerEvent {
    static constexpr int32_t LeftMouse = -1;
    static constexpr int32_t RightMouse = -2;
    static constexpr int32_t MiddleMouse = -3;

    /// A finger's id, or one of the above.
    int32_t PointerId = LeftMouse;
    glm::vec2 Position{0};
    glm::vec2 Delta{0};  // since the last frame
    glm::vec2 PressPosition{0};
    glm::vec2 Scroll{0};
    bool IsDragging = false;
    PointerHit Over;
    Ref<SceneObject> Pressed;  // answered the press
    Ref<SceneObject> Dragged;  // answers the drag

    /// A finger or the left button, which are what widgets answer to.
    bool IsPrimary() const { return PointerId != RightMouse && PointerId != MiddleMouse; }
};

class IPointerEnter {
public:
    virtual ~IPointerEnter() = default;
    virtual void OnPointerEnter(const PointerEvent& event) = 0;
};
/// Also while the pointer is held down, and when a finger leaves the screen.
class IPointerExit {
public:
    virtual ~IPointerExit() = default;
    virtual void OnPointerExit(const PointerEvent& event) = 0;
};
class IPointerDown {
public:
    virtual ~IPointerDown() = default;
    virtual void OnPointerDown(const PointerEvent& event) = 0;
};
/// Goes to whoever got the press, wherever the pointer is now.
class IPointerUp {
public:
    virtual ~IPointerUp() = default;
    virtual void OnPointerUp(const PointerEvent& event) = 0;
};
/// Pressed and released on the same object, right after its IPointerUp. Not when another object took over the drag.
class IPointerClick {
public:
    virtual ~IPointerClick() = default;
    virtual void OnPointerClick(const PointerEvent& event) = 0;
};
/// A drag begins once the pointer has moved far enough; `Delta` then holds one step each frame.
class IDrag {
public:
    virtual ~IDrag() = default;
    virtual void OnDragBegin(const PointerEvent&) {}
    virtual void OnDrag(const PointerEvent& event) = 0;
    virtual void OnDragEnd(const PointerEvent&) {}
};
/// Something was dragged here and let go; before its OnDragEnd.
class IDrop {
public:
    virtual ~IDrop() = default;
    virtual void OnDrop(const PointerEvent& event) = 0;
};
class IScroll {
public:
    virtual ~IScroll() = default;
    virtual void OnScroll(const PointerEvent& event) = 0;
};

/// The object has become the one that keys go to, or no longer is.
class ISelect {
public:
    virtual ~ISelect() = default;
    virtual void OnSelect() = 0;
    virtual void OnDeselect() {}
};
/// The selected object is activated by a key.
class ISubmit {
public:
    virtual ~ISubmit() = default;
    virtual void OnSubmit() = 0;
};

}  // namespace Engine
