#include "engine/world/WindowLoop.h"

#include <SDL2/SDL.h>

#include <thread>

#include "engine/drawing/Window.h"
#include "engine/world/World.h"

namespace Engine {
namespace {

constexpr int64_t NoFinger = -1;

bool TryMap(SDL_Keycode code, Key& key) {
    switch (code) {
        case SDLK_RETURN:
        case SDLK_KP_ENTER:
            key = Key::Enter;
            return true;
        case SDLK_ESCAPE:
        case SDLK_AC_BACK:
            key = Key::Escape;
            return true;
        case SDLK_TAB:
            key = Key::Tab;
            return true;
        case SDLK_SPACE:
            key = Key::Space;
            return true;
        case SDLK_BACKSPACE:
            key = Key::Backspace;
            return true;
        case SDLK_DELETE:
            key = Key::Delete;
            return true;
        case SDLK_LEFT:
            key = Key::Left;
            return true;
        case SDLK_RIGHT:
            key = Key::Right;
            return true;
        case SDLK_UP:
            key = Key::Up;
            return true;
        case SDLK_DOWN:
            key = Key::Down;
            return true;
        case SDLK_HOME:
            key = Key::Home;
            return true;
        case SDLK_END:
            key = Key::End;
            return true;
        case SDLK_a:
            key = Key::A;
            return true;
        case SDLK_c:
            key = Key::C;
            return true;
        case SDLK_v:
            key = Key::V;
            return true;
        case SDLK_x:
            key = Key::X;
            return true;
        case SDLK_z:
            key = Key::Z;
            return true;
        default:
            return false;
    }
}

bool TryMap(uint8_t code, MouseButton& button) {
    switch (code) {
        case SDL_BUTTON_LEFT:
            button = MouseButton::Left;
            return true;
        case SDL_BUTTON_RIGHT:
            button = MouseButton::Right;
            return true;
        case SDL_BUTTON_MIDDLE:
            button = MouseButton::Middle;
            return true;
        default:
            return false;
    }
}

}  // namespace

WindowLoop::WindowLoop(World& world, Window& window)
    : _world(world), _window(window), _lastFrame(std::chrono::steady_clock::now()) {
    // A finger is a touch and nothing else.
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    SDL_StopTextInput();
    TakeSize();
    world.Application.ClipboardWriter = [](const std::string& text) { SDL_SetClipboardText(text.c_str()); };
    world.Application.ClipboardReader = [] {
        char* const copied = SDL_GetClipboardText();
        std::string text = copied ? copied : "";
        SDL_free(copied);
        return text;
    };
    if (!world.Application.UrlOpener) {
        world.Application.UrlOpener = [](const std::string& url) { return SDL_OpenURL(url.c_str()) == 0; };
    }
}

int WindowLoop::Run() {
    while (RunFrame()) {
    }
    return _world.Application.ExitCode();
}

bool WindowLoop::RunFrame() {
    TakeEvents();
    if (_world.Input.WantsText != _isTyping) {
        _isTyping = _world.Input.WantsText;
        _isTyping ? SDL_StartTextInput() : SDL_StopTextInput();
    }
    if (_world.Screen.NeverSleep) {
        SDL_DisableScreenSaver();
    } else {
        SDL_EnableScreenSaver();
    }
    SDL_GL_SetSwapInterval(_window.IsOffscreen() ? 0 : std::min(_world.Application.VSyncCount, 1));

    const auto now = std::chrono::steady_clock::now();
    const float seconds = std::chrono::duration<float>(now - _lastFrame).count();
    _lastFrame = now;
    if (!_isPaused || _world.Application.RunInBackground) {
        _world.RunFrame(seconds);
        _window.Present();
    }
    KeepPace();
    return !_world.Application.IsQuitting();
}

void WindowLoop::KeepPace() {
    int rate = _world.Application.TargetFrameRate;
    // Nothing else slows these down.
    if (rate <= 0 && (_isPaused || _window.IsOffscreen())) rate = _isPaused ? 10 : 60;
    if (rate <= 0) return;
    std::this_thread::sleep_until(_lastFrame + std::chrono::duration_cast<std::chrono::steady_clock::duration>(
                                                   std::chrono::duration<double>(1.0 / rate)));
}

void WindowLoop::TakeSize() {
    const glm::ivec2 size = _window.PixelSize();
    if (size != _world.Screen.Size) _world.Screen.Resize(size);
}

int32_t WindowLoop::FingerOf(int64_t systemId, bool isNew) {
    auto place = std::find(_fingers.begin(), _fingers.end(), systemId);
    if (place == _fingers.end() && isNew) {
        place = std::find(_fingers.begin(), _fingers.end(), NoFinger);
        if (place == _fingers.end()) place = _fingers.insert(place, NoFinger);
        *place = systemId;
    }
    return place == _fingers.end() ? -1 : static_cast<int32_t>(place - _fingers.begin());
}

void WindowLoop::TakeEvents() {
    Input& input = _world.Input;
    const glm::vec2 size = _world.Screen.Size;
    const float density = _window.PixelDensity();
    // The system counts from the upper left.
    const auto mouseAt = [size, density](int x, int y) {
        return glm::vec2(static_cast<float>(x) * density, size.y - static_cast<float>(y) * density);
    };
    const auto feedFinger = [this, &input, size](const SDL_TouchFingerEvent& event, TouchPhase phase) {
        const int32_t finger = FingerOf(event.fingerId, phase == TouchPhase::Began);
        if (finger < 0) return;
        input.FeedTouch(finger, phase, {event.x * size.x, (1 - event.y) * size.y}, event.pressure);
        if (phase == TouchPhase::Ended) _fingers[static_cast<size_t>(finger)] = NoFinger;
    };
    const auto setPaused = [this, &input](bool paused) {
        if (paused == _isPaused) return;
        _isPaused = paused;
        if (paused) input.FeedReleaseAll();
        _world.SetPaused(paused);
    };

    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        Key key;
        MouseButton button;
        switch (event.type) {
            case SDL_QUIT:
                _world.Application.Quit();
                break;
            case SDL_APP_LOWMEMORY:
                _world.Application.OnLowMemory.Raise();
                break;
            case SDL_APP_DIDENTERBACKGROUND:
                setPaused(true);
                break;
            case SDL_APP_WILLENTERFOREGROUND:
                setPaused(false);
                break;
            case SDL_WINDOWEVENT:
                if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) TakeSize();
                if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) _world.SetFocused(true);
                if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) {
                    input.FeedReleaseAll();
                    _world.SetFocused(false);
                }
                break;
            case SDL_FINGERDOWN:
                feedFinger(event.tfinger, TouchPhase::Began);
                break;
            case SDL_FINGERMOTION:
                feedFinger(event.tfinger, TouchPhase::Moved);
                break;
            case SDL_FINGERUP:
                feedFinger(event.tfinger, TouchPhase::Ended);
                break;
            case SDL_MOUSEMOTION:
                input.FeedMouseMove(mouseAt(event.motion.x, event.motion.y));
                break;
            case SDL_MOUSEBUTTONDOWN:
            case SDL_MOUSEBUTTONUP:
                input.FeedMouseMove(mouseAt(event.button.x, event.button.y));
                if (TryMap(event.button.button, button)) {
                    input.FeedMouseButton(button, event.type == SDL_MOUSEBUTTONDOWN);
                }
                break;
            case SDL_MOUSEWHEEL:
                input.FeedScroll({event.wheel.preciseX, event.wheel.preciseY});
                break;
            case SDL_KEYDOWN:
            case SDL_KEYUP:
                if (TryMap(event.key.keysym.sym, key)) {
                    input.FeedKey(key, event.type == SDL_KEYDOWN, (event.key.keysym.mod & KMOD_SHIFT) != 0,
                                  (event.key.keysym.mod & (KMOD_CTRL | KMOD_GUI)) != 0);
                }
                break;
            case SDL_TEXTINPUT:
                input.FeedText(event.text.text);
                break;
            default:
                break;
        }
    }
}

}  // namespace Engine
