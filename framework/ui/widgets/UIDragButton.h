#pragma once
#include <cstdint>

#include "engine/ui/Canvas.h"
#include "engine/ui/PointerEvents.h"
#include "engine/world/Input.h"
#include "framework/core/objects/MonoObject.h"
#include "framework/ui/widgets/UIListeners.h"

namespace Ostrels {

class UIDragButton;

/// Lets only one of its drag buttons be touched at a time. Implemented by a component.
class IDragManager {
public:
    virtual ~IDragManager() = default;
    /// The one that is touched, or null.
    virtual UIDragButton* Current() const = 0;
    virtual void SetCurrent(UIDragButton* button) = 0;
    /// Pixels that a finger must move farther than before a drag begins.
    virtual float DragThreshold() const = 0;
};

/// Can be tapped, or dragged with one finger. Each event but the last carries the touch.
class UIDragButton : public MonoObject,
                     public IUpdate,
                     public Engine::IPointerDown,
                     public Engine::IPointerUp,
                     public Engine::IPointerClick,
                     public Engine::IPointerExit {
    ENGINE_CLASS(UIDragButton, MonoObject) {
        FIELD(_rectTransform);
        FIELD(_canvas);
        FIELD(_listeners);
        FIELD(_interactable);
        FIELD(_dragThreshold);
        FIELD(_useFingerPosition);
        FIELD(_fingerPositionOffset);
        FIELD(_highlighted);
    }

public:
    enum class DragState : int32_t { None = 0, CheckThreshold = 1, OnDrag = 2 };
    using TouchEvent = Engine::Event<const Engine::Touch&>;

    TouchEvent OnPointerDownEvent, OnDragStartEvent, OnDragEndEvent, OnDragUpdateEvent;
    TouchEvent OnClickEvent, OnPointerExitEvent, OnTryDragWhenDisabledEvent;
    Engine::Event<> OnCancelDragEvent;

    bool IsBeingDragged() const { return _dragState == DragState::OnDrag; }
    /// -1 while no finger is on it.
    int32_t FingerId() const { return _fingerId; }
    bool Interactable() const { return _interactable; }
    Engine::SceneObject* RectTransform() const { return _rectTransform.Get(); }

    void SetCanvas(Engine::Canvas* canvas) { _canvas = canvas; }
    void SetManager(IDragManager* manager) { _manager = manager; }
    void SetCanDrag(bool canDrag) { _canDrag = canDrag; }
    void SetInteractable(bool interactable);
    /// Ends a drag without OnDragEndEvent. Also needed after the system has taken the touch away.
    void CancelDrag();

    void OnPointerDown(const Engine::PointerEvent& event) override;
    void OnPointerUp(const Engine::PointerEvent& event) override;
    void OnPointerClick(const Engine::PointerEvent& event) override;
    void OnPointerExit(const Engine::PointerEvent& event) override;

    void InitialSetup() override;
    void MonoUpdate(float deltaTime) override;
    void MonoOnDisable() override;
    void MonoDestroy() override { ClearCurrent(); }

private:
    bool IsCurrent() const;
    void ClearCurrent();
    void Reset();
    void Follow(const Engine::Touch& touch, float deltaTime);

    Engine::Ref<Engine::SceneObject> _rectTransform;  // what moves; by default its own object
    Engine::Ref<Engine::Canvas> _canvas;              // by default the one around it
    UIListeners _listeners;
    bool _interactable = true;
    float _dragThreshold = 1;  // pixels; counts without a manager
    bool _useFingerPosition = false;
    glm::vec2 _fingerPositionOffset{0};  // pixels
    bool _highlighted = false;

    bool _isBeingTouched = false;
    int32_t _fingerId = -1;
    Engine::Ref<IDragManager> _manager;
    DragState _dragState = DragState::None;
    glm::vec2 _initialDragPosition{0}, _initialPosition{0};
    bool _canDrag = true;
    int32_t _dragEndFrame = -1;
    float _lerpFingerPosition = 0;
};

}  // namespace Ostrels
