#include "engine/drawing/Window.h"

#include <SDL2/SDL.h>

#include <algorithm>

namespace Engine {
namespace {

Window* current = nullptr;

}  // namespace

std::unique_ptr<Window> Window::TryOpen(const WindowOptions& options, std::string& error) {
    const auto start = [](const char* driver) {
        if (driver) SDL_SetHint(SDL_HINT_VIDEODRIVER, driver);
        return SDL_InitSubSystem(SDL_INIT_VIDEO) == 0;
    };
    if (!start(options.IsOffscreen ? "offscreen" : nullptr) && !start("offscreen")) {
        error = std::string("No video driver starts: ") + SDL_GetError();
        return nullptr;
    }
    const bool isOffscreen = std::string_view(SDL_GetCurrentVideoDriver()) == "offscreen";

    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_DOUBLEBUFFER, 1);
    const Uint32 flags =
        SDL_WINDOW_OPENGL | SDL_WINDOW_ALLOW_HIGHDPI | (options.IsResizable ? SDL_WINDOW_RESIZABLE : 0);
    SDL_Window* window = SDL_CreateWindow(options.Title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                          options.Width, options.Height, flags);
    SDL_GLContext context = window ? SDL_GL_CreateContext(window) : nullptr;
    if (!context) {
        error = std::string("No window with OpenGL ES 3: ") + SDL_GetError();
        if (window) SDL_DestroyWindow(window);
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        return nullptr;
    }
    SDL_GL_SetSwapInterval(isOffscreen ? 0 : 1);
    return std::unique_ptr<Window>(new Window(window, context, isOffscreen));
}

Window::Window(SDL_Window* window, void* context, bool isOffscreen)
    : _window(window), _context(context), _isOffscreen(isOffscreen) {
    current = this;
}

Window* Window::Current() {
    return current;
}

Window::~Window() {
    current = nullptr;
    SDL_GL_DeleteContext(_context);
    SDL_DestroyWindow(_window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

glm::ivec2 Window::PixelSize() const {
    glm::ivec2 size;
    SDL_GL_GetDrawableSize(_window, &size.x, &size.y);
    return size;
}

float Window::PixelDensity() const {
    int width = 0;
    SDL_GetWindowSize(_window, &width, nullptr);
    return width > 0 ? float(PixelSize().x) / float(width) : 1;
}

bool Window::IsFullScreen() const {
    return (SDL_GetWindowFlags(_window) & SDL_WINDOW_FULLSCREEN) != 0;
}

void Window::SetResolution(glm::ivec2 pixels, bool isFullScreen) {
    const float density = PixelDensity();
    const glm::ivec2 size(glm::vec2(pixels) / density);
    const int display = std::max(SDL_GetWindowDisplayIndex(_window), 0);
    if (!isFullScreen) {
        SDL_SetWindowFullscreen(_window, 0);
        SDL_Rect room;
        const bool hasRoom = !_isOffscreen && SDL_GetDisplayUsableBounds(display, &room) == 0;
        SDL_SetWindowSize(_window, hasRoom ? std::min(size.x, room.w) : size.x,
                          hasRoom ? std::min(size.y, room.h) : size.y);
        SDL_SetWindowPosition(_window, SDL_WINDOWPOS_CENTERED_DISPLAY(display),
                              SDL_WINDOWPOS_CENTERED_DISPLAY(display));
        return;
    }
    SDL_DisplayMode desktop, wanted{}, nearest;
    wanted.w = size.x;
    wanted.h = size.y;
    const bool isDesktops =
        SDL_GetDesktopDisplayMode(display, &desktop) == 0 && desktop.w == size.x && desktop.h == size.y;
    // The desktop's own size needs no change of the device's mode.
    if (isDesktops || !SDL_GetClosestDisplayMode(display, &wanted, &nearest)) {
        SDL_SetWindowFullscreen(_window, SDL_WINDOW_FULLSCREEN_DESKTOP);
        return;
    }
    SDL_SetWindowDisplayMode(_window, &nearest);
    SDL_SetWindowFullscreen(_window, SDL_WINDOW_FULLSCREEN);
}

void Window::Present() {
    SDL_GL_SwapWindow(_window);
}

}  // namespace Engine
