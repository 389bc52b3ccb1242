// Runs a world in a window: hands it the window's events and keeps the pace.
#pragma once
#include <chrono>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

class Window;
class World;

class WindowLoop {
public:
    /// Both must outlive the loop. The window's size becomes the world's screen.
    WindowLoop(World& world, Window& window);

    /// Runs frames until the window is closed or the program quits; gives the exit code.
    int Run();
    /// One frame with what happened since the last one. False once it is time to end.
    bool RunFrame();

    /// The system hands the program an address in the program's own scheme, "ostrels://login?code=1".
    std::function<void(const std::string& link)> OnLink;
    /// Whether a word that the system gives the program is such an address, and no file.
    static bool IsLink(std::string_view word);

private:
    void TakeEvents();
    void TakeSize();
    /// SDL numbers fingers as it likes; the game counts from 0.
    int32_t FingerOf(int64_t systemId, bool isNew);
    void KeepPace();

    World& _world;
    Window& _window;
    std::vector<int64_t> _fingers;
    bool _isTyping = false;
    bool _isPaused = false;
    std::chrono::steady_clock::time_point _lastFrame;
};

}  // namespace Engine
