#pragma once
#include <memory>
#include <string>

#include "engine/drawing/Geometry.h"

struct SDL_Window;

namespace Engine {

struct WindowOptions {
    std::string Title = "Ostrels";
    int Width = 1280, Height = 720;  // in the desktop's units
    bool IsResizable = true;
    /// Draws into memory: no display needed. Also chosen when there is no display.
    bool IsOffscreen = false;
};

/// The window and its OpenGL ES 3 context. One at a time; main thread only. Its events wait in SDL's queue
/// for `WindowLoop`.
class Window {
public:
    /// Null when no window or context could be made; `error` tells why.
    static std::unique_ptr<Window> TryOpen(const WindowOptions& options, std::string& error);
    /// The one that is open, for settings of the display; null when the program runs without.
    static Window* Current();
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    glm::ivec2 PixelSize() const;
    /// Pixels for one unit of mouse and touch positions.
    float PixelDensity() const;
    bool IsOffscreen() const { return _isOffscreen; }
    bool IsFullScreen() const;
    bool IsMinimized() const;
    // The world hears of a new size with its next frame.
    void SetFullScreen(bool isFullScreen);
    /// In pixels. A window with its frame is never larger than the desktop has room for; the full screen takes the
    /// nearest size that the device knows.
    void SetResolution(glm::ivec2 pixels);
    /// Shows what was drawn.
    void Present();
    SDL_Window* Handle() const { return _window; }

private:
    Window(SDL_Window* window, void* context, bool isOffscreen);
    // In the desktop's units.
    void FitIntoDesktop(glm::ivec2 size);
    void FillScreen(glm::ivec2 pixels);
    int Display() const;

    SDL_Window* _window;
    void* _context;
    bool _isOffscreen;
};

}  // namespace Engine
