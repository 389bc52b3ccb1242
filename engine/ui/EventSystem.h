#pragma once
#include <vector>

#include "engine/ui/PointerEvents.h"

namespace Engine {

class Input;
class UserInterface;

/// Changes what the event system hears of the devices.
class IInputOverride {
public:
    virtual ~IInputOverride() = default;
    virtual glm::vec2 MouseScrollDelta(const Input& input) const = 0;
};

/// Turns fingers, mouse and keys into events of the objects under them, and keeps track of the selected object.
class EventSystem {
public:
    explicit EventSystem(UserInterface& ui);

    /// One frame: for each pointer moves first, then presses, drags, releases, clicks.
    void Update();

    /// The object that keys go to; null when there is none.
    SceneObject* Selected() const { return _selected.Get(); }
    void Select(SceneObject* object);

    /// Another screen comes or goes: the second half of a double click that led to it is not meant for what shows now,
    /// nor again for what still does.
    void DropSecondClick() { _lastClick.HasLedOn = _taps.HasLedOn = true; }
    /// Whether the last press is one of several quick ones at one place that began before this screen came: whoever taps
    /// through other screens has not read what this one asks for.
    bool IsTappingOn() const;
    /// For what leads out of the game, such as a web page: false when these quick taps have done so already.
    bool TryLeadOut();

    /// For as long as it lives.
    void SetInputOverride(IInputOverride* input) { _override = input; }

    /// Pixels that a pointer must move before a drag begins.
    float DragThreshold() const;

private:
    struct Pointer {
        PointerEvent Event;
        std::vector<Ref<SceneObject>> Entered;  // from the innermost object up
        Ref<SceneObject> ClickTarget;
        bool IsDown = false;
        bool CanClick = false;
    };
    struct Click {
        glm::vec2 Position{0};
        float Age = 0;  // seconds
        bool HasLedOn = false;
    };
    /// Quick presses at one place.
    struct Series {
        glm::vec2 Position{0};
        float Age = 0;  // seconds since the last one
        bool HasLedOn = false;   // to another screen
        bool HasLedOut = false;  // of the game
    };
    bool IsDropped(const Pointer& pointer) const;
    bool IsInSeries() const;
    void CountTap(glm::vec2 position);
    Pointer& PointerOf(int32_t id);
    bool Knows(int32_t id) const;
    void Forget(int32_t id);
    void UpdateTouches();
    void UpdateMouse();
    void UpdateKeys();
    void Move(Pointer& pointer, glm::vec2 position);
    void Press(Pointer& pointer);
    void Drag(Pointer& pointer);
    template <class Test>
    bool AnyOther(const Pointer& pointer, Test&& test) const;
    /// A cancelled press neither clicks nor drops.
    void Release(Pointer& pointer, bool isCancelled);
    void SetEntered(Pointer& pointer, SceneObject* object);

    UserInterface& _ui;
    std::vector<Pointer> _pointers;
    Click _lastClick;
    Series _taps;
    Ref<SceneObject> _selected;
    Ref<IInputOverride> _override;
    bool _hasMouse = false;
};

}  // namespace Engine
