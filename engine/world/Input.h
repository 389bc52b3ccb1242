// Touches, mouse, keys and typed text of this frame. A window feeds it, and so does a test.
#pragma once
#include <array>
#include <cstdint>
#include <deque>
#include <glm/vec2.hpp>
#include <string>
#include <string_view>
#include <utility>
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

/// What is fed shows in the order in which it came: whatever one frame could not tell apart waits for the next one.
class Input {
public:
    /// Real touches only; the mouse is told apart.
    const std::vector<Touch>& Touches() const { return _touches; }

    glm::vec2 MousePosition() const { return Now().Mouse; }
    /// Wheel movement of this frame: x to the right, y up.
    glm::vec2 MouseScroll() const { return Now().Scroll; }
    bool IsHeld(MouseButton button) const { return ButtonOf(button).Held; }
    bool WentDown(MouseButton button) const { return ButtonOf(button).Down; }
    bool WentUp(MouseButton button) const { return ButtonOf(button).Up; }
    /// It was let go by the window and not by the player.
    bool WasCancelled(MouseButton button) const { return ButtonOf(button).Cancelled; }

    bool IsHeld(Key key) const { return KeyOf(key).Held; }
    bool WentDown(Key key) const { return KeyOf(key).Down; }
    bool WentUp(Key key) const { return KeyOf(key).Up; }
    const std::vector<KeyPress>& KeyPresses() const { return Now().KeyPresses; }
    /// UTF-8 text typed in this frame.
    const std::string& TypedText() const { return Now().Typed; }

    /// Whether more was fed than shows by now.
    bool IsBehind() const { return _frames.size() > 1 || !_touchEvents.empty(); }

    /// Whether some field wants typing: shows the keyboard of a phone. Set by the focused input field.
    bool WantsText = false;

    // What the window or a test reports. It shows from the next frame on.
    void FeedTouch(int32_t finger, TouchPhase phase, glm::vec2 position, float pressure = 1);
    void FeedMouseMove(glm::vec2 position);
    void FeedMouseButton(MouseButton button, bool down);
    void FeedScroll(glm::vec2 delta);
    void FeedKey(Key key, bool down, bool shift = false, bool control = false);
    void FeedText(std::string_view text);
    /// Lets go of every key and cancels every button and touch; for a window that loses the focus.
    void FeedReleaseAll();

private:
    friend class World;
    struct Press {
        bool Held = false, Down = false, Up = false, Cancelled = false;
        void Set(bool down) {
            if (down && !Held) Down = true;
            if (!down && Held) Up = true;
            Held = down;
        }
        void Cancel() { Cancelled |= std::exchange(Held, false); }
        bool HasChanged() const { return Down || Up || Cancelled; }
    };
    /// Mouse and keys as one frame shows them.
    struct Frame {
        glm::vec2 Mouse{0}, Scroll{0};
        std::array<Press, static_cast<size_t>(MouseButton::Count)> Buttons;
        std::array<Press, static_cast<size_t>(Key::Count)> Keys;
        std::vector<Engine::KeyPress> KeyPresses;
        std::string Typed;

        bool HasClick() const;
        /// The next one, in which nothing has happened yet.
        Frame Next() const;
    };
    struct TouchEvent {
        int32_t Finger;
        TouchPhase Phase;
        glm::vec2 Position;
        float Pressure;
    };
    const Frame& Now() const { return _frames.front(); }
    const Press& ButtonOf(MouseButton button) const { return Now().Buttons[static_cast<size_t>(button)]; }
    const Press& KeyOf(Key key) const { return Now().Keys[static_cast<size_t>(key)]; }
    /// The coming frame that takes what is fed.
    Frame& Coming(bool isAnother);
    /// The same for all but clicks: they belong before or after a click, never to it.
    Frame& ComingBesideClicks() { return Coming(_frames.back().HasClick()); }
    /// Takes over what was fed since the last frame.
    void BeginFrame(float deltaTime);

    std::vector<Touch> _touches;
    std::vector<TouchEvent> _touchEvents;
    std::deque<Frame> _frames{1};  // the one that shows, and those to come
};

}  // namespace Engine
