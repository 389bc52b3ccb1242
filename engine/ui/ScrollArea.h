#pragma once
#include "engine/ui/PointerEvents.h"
#include "engine/ui/ScrollBar.h"

namespace Engine {

/// Moves a content that is larger than its viewport: by dragging, with a push that runs out and a soft stop at the
/// ends, by wheel and by scroll bars.
class ScrollArea : public Component, public IPointerDown, public IDrag, public IScroll {
    ENGINE_CLASS(ScrollArea, Component) {
        FIELD(_content, Required);
        FIELD(_viewport);
        FIELD(_horizontal);
        FIELD(_vertical);
        FIELD(_horizontalBar);
        FIELD(_verticalBar);
        FIELD(_wheelStep);
    }

public:
    void OnCreate() override;
    void OnLateUpdate(float deltaTime) override;

    SceneObject& Content() const { return *_content; }
    /// What the content shows through; its own object when none is given.
    SceneObject& Viewport() const { return _viewport ? *_viewport : Owner(); }
    bool IsHorizontal() const { return _horizontal; }
    void SetHorizontal(bool enabled) { _horizontal = enabled; }
    bool IsVertical() const { return _vertical; }
    void SetVertical(bool enabled) { _vertical = enabled; }

    /// How far the content is moved from its start, which is the left and the top: 0 up to Range.
    glm::vec2 Position() const;
    glm::vec2 Range() const;
    /// At once; ends every other movement.
    void SetPosition(glm::vec2 position);
    void StopMoving() { _velocity = {0, 0}; }
    bool IsDragged() const { return _isDragged; }
    Event<> OnMoved;

    void OnPointerDown(const PointerEvent& event) override;
    void OnDragBegin(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void OnDragEnd(const PointerEvent& event) override;
    void OnScroll(const PointerEvent& event) override;

private:
    void MoveTo(glm::vec2 position);
    void Glide(float deltaTime);
    void UpdateBar(ScrollBar* bar, int axis) const;

    Ref<SceneObject> _content, _viewport;
    bool _horizontal = false, _vertical = true;
    Ref<ScrollBar> _horizontalBar, _verticalBar;
    float _wheelStep = 30;

    glm::vec2 _velocity{0};  // units a second
    glm::vec2 _positionAtPress{0}, _pressPoint{0}, _lastPosition{0};
    bool _isDragged = false;
};

}  // namespace Engine
