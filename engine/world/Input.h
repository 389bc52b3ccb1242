// Touches, mouse, keys and typed text of this frame. A window feeds it, and so does a test.
#pragma once
#include <array>
#include <cstdint>
#include <glm/vec2.hpp>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

enum class TouchPhase { Began = 0, Moved = 1, Stationary = 2, Ended = 3, Cancelled = 4 };

/// Positions are pixels from the lower-left corner of the screen.
struct Touch {
    int32_t FingerId = 0;
    glm::vec2 Position{0};
    glm::vec2 RawPosition{0};
    glm::vec2 DeltaPosition{0};
    float DeltaTime = 0;
    int32_t TapCount = 0;
    TouchPhase Phase = TouchPhase::Began;
    float Pressure = 0;
    float MaximumPossiblePressure = 0;
    float Radius = 0;
    float RadiusVariance = 0;
    float AltitudeAngle = 0;
    float AzimuthAngle = 0;
};

enum class Key { Enter, Escape, Tab, Space, Backspace, Delete, Left, Right, Up, Down, Home, End, A, C, V, X, Z, Count };
enum class MouseButton { Left = 0, Right = 1, Middle = 2, Count };

/// A key press in the order of typing; repeats of a held key are presses too.
struct KeyPress {
    Key Code;
    bool Shift = false;
    bool Control = false;
};

class Input {
public:
    /// Real touches only; the mouse is told apart.
    const std::vector<Touch>& Touches() const { return _touches; }

    glm::vec2 MousePosition() const { return _mousePosition; }
    /// Wheel movement of this frame: x to the right, y up.
    glm::vec2 MouseScroll() const { return _scroll; }
    bool IsHeld(MouseButton button) const { return ButtonOf(button).Held; }
    bool WentDown(MouseButton button) const { return ButtonOf(button).Down; }
    bool WentUp(MouseButton button) const { return ButtonOf(button).Up; }

    bool IsHeld(Key key) const { return KeyOf(key).Held; }
    bool WentDown(Key key) const { return KeyOf(key).Down; }
    bool WentUp(Key key) const { return KeyOf(key).Up; }
    const std::vector<KeyPress>& KeyPresses() const { return _keyPresses; }
    /// UTF-8 text typed in this frame.
    const std::string& TypedText() const { return _typed; }

    /// Whether some field wants typing: shows the keyboard of a phone. Set by the focused input field.
    bool WantsText = false;

    // What the window or a test reports. It shows from the next frame on.
    void FeedTouch(int32_t finger, TouchPhase phase, glm::vec2 position, float pressure = 1);
    void FeedMouseMove(glm::vec2 position);
    void FeedMouseButton(MouseButton button, bool down);
    void FeedScroll(glm::vec2 delta);
    void FeedKey(Key key, bool down, bool shift = false, bool control = false);
    void FeedText(std::string_view text);
    /// Lets go of every button and key and cancels every touch; for a window that loses the focus.
    void FeedReleaseAll();

private:
    friend class World;
    struct Press {
        bool Held = false, Down = false, Up = false;
        void Set(bool down) {
            if (down && !Held) Down = true;
            if (!down && Held) Up = true;
            Held = down;
        }
        void NextFrame() { Down = Up = false; }
    };
    struct TouchEvent {
        int32_t Finger;
        TouchPhase Phase;
        glm::vec2 Position;
        float Pressure;
    };
    const Press& ButtonOf(MouseButton button) const { return _buttons[static_cast<size_t>(button)]; }
    const Press& KeyOf(Key key) const { return _keys[static_cast<size_t>(key)]; }
    /// Takes over what was fed since the last frame.
    void BeginFrame(float deltaTime);

    std::vector<Touch> _touches;
    std::vector<TouchEvent> _touchEvents;
    glm::vec2 _mousePosition{0}, _scroll{0}, _nextMousePosition{0}, _nextScroll{0};
    std::array<Press, static_cast<size_t>(MouseButton::Count)> _buttons, _nextButtons;
    std::array<Press, static_cast<size_t>(Key::Count)> _keys, _nextKeys;
    std::vector<KeyPress> _keyPresses, _nextKeyPresses;
    std::string _typed, _nextTyped;
};

}  // namespace Engine
