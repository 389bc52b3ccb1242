/*
 * Connects an SDL window to a world. A frame first takes the waiting events and feeds them to the
 * world's input in pixels counted from the lower left, then runs the world for the time since the
 * last frame, presents the picture and sleeps out what is left. _lastFrame serves both for the
 * time handed to the world and for the pace. Going to the background sets _isPaused, which stops
 * the world unless it may run there, while events are still taken.
 */
#include "engine/world/WindowLoop.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <thread>
#include <utility>

#include "engine/drawing/Window.h"
#include "engine/world/World.h"

namespace Engine {
namespace {

constexpr int64_t NoFinger = -1;

constexpr std::pair<SDL_Keycode, Key> Keys[] = {{SDLK_RETURN, Key::Enter},
                                                {SDLK_KP_ENTER, Key::Enter},
                                                {SDLK_ESCAPE, Key::Escape},
                                                {SDLK_AC_BACK, Key::Escape},
                                                {SDLK_TAB, Key::Tab},
                                                {SDLK_SPACE, Key::Space},
                                                {SDLK_BACKSPACE, Key::Backspace},
                                                {SDLK_DELETE, Key::Delete},
                                                {SDLK_LEFT, Key::Left},
                                                {SDLK_RIGHT, Key::Right},
                                                {SDLK_UP, Key::Up},
                                                {SDLK_DOWN, Key::Down},
                                                {SDLK_HOME, Key::Home},
                                                {SDLK_END, Key::End},
                                                {SDLK_a, Key::A},
                                                {SDLK_c, Key::C},
                                                {SDLK_v, Key::V},
                                                {SDLK_x, Key::X},
                                                {SDLK_z, Key::Z}};
constexpr std::pair<uint8_t, MouseButton> Buttons[] = {{SDL_BUTTON_LEFT, MouseButton::Left},
                                                       {SDL_BUTTON_RIGHT, MouseButton::Right},
                                                       {SDL_BUTTON_MIDDLE, MouseButton::Middle}};

/// False for a code that the game does not use.
template <class Code, class Value, size_t Count>
bool TryMap(const std::pair<Code, Value> (&table)[Count], Code code, Value& value) {
    // On a miss value stays as it was. TakeEvents hands in variables without a value, so they may
    // be read only after true.
    const auto* const found = std::ranges::find(table, code, &std::pair<Code, Value>::first);
    if (found == std::end(table)) return false;
    value = found->second;
    return true;
}

}  // namespace

bool WindowLoop::IsLink(std::string_view word) {
    const size_t end = word.find("://");
    const std::string_view scheme = word.substr(0, end);
    // A single letter is a drive.
    return end != std::string_view::npos && end > 1 && scheme != "file" &&
           scheme.find_first_not_of("abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789+-.") ==
               std::string_view::npos;
}

WindowLoop::WindowLoop(World& world, Window& window)
    : _world(world), _window(window), _lastFrame(std::chrono::steady_clock::now()) {
    // A finger is a touch and nothing else.
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    // Agrees with _isTyping, which begins false; RunFrame calls SDL only when the wish changes.
    SDL_StopTextInput();
    TakeSize();
    world.Application.ClipboardWriter = [](const std::string& text) { SDL_SetClipboardText(text.c_str()); };
    world.Application.ClipboardReader = [] {
        char* const copied = SDL_GetClipboardText();
        std::string text = copied ? copied : "";
        // SDL leaves the buffer to the caller, so it is freed once the copy is made.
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
    // With a VSyncCount of 2 or more the interval is still 1; an offscreen window waits for no
    // screen.
    SDL_GL_SetSwapInterval(_window.IsOffscreen() ? 0 : std::min(_world.Application.VSyncCount, 1));

    const auto now = std::chrono::steady_clock::now();
    const float seconds = std::chrono::duration<float>(now - _lastFrame).count();
    // Moves on in paused frames, too; otherwise the world would get the whole pause as one step.
    _lastFrame = now;
    if (!_isPaused || _world.Application.RunInBackground) {
        _world.RunFrame(seconds);
        // A slow picture holds up no click: what came during it happens before the next one.
        while (_world.Input.IsBehind()) _world.RunFrame(0);
        if (!_window.IsMinimized()) _window.Present();
    }
    KeepPace();
    return !_world.Application.IsQuitting();
}

void WindowLoop::KeepPace() {
    // 0 or less sets no limit and leaves the pace to the screen, except in the cases below. A rate
    // that the game has set holds even while paused.
    int rate = _world.Application.TargetFrameRate;
    // Nothing else slows these down.
    if (rate <= 0 && (_isPaused || _window.IsOffscreen() || _window.IsMinimized())) rate = _isPaused ? 10 : 60;
    if (rate <= 0) return;
    // Counted from the start of the frame, so its work is included: at a rate of 50 a frame has 20
    // ms, and after 12 ms of work 8 remain. A frame that took longer does not sleep.
    std::this_thread::sleep_until(_lastFrame + std::chrono::duration_cast<std::chrono::steady_clock::duration>(
                                                   std::chrono::duration<double>(1.0 / rate)));
}

void WindowLoop::TakeSize() {
    const glm::ivec2 size = _window.PixelSize();
    if (size != _world.Screen.Size) _world.Screen.Resize(size);
}

// Ids 70 and 71 become 0 and 1. When 70 is lifted its place is free, and the next finger gets 0
// while 71 keeps 1. An id that is neither known nor new gives -1. Places are reused and not
// removed, or the numbers of the fingers still down would shift.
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
        // Mouse positions come in window units, while the screen is in pixels. With a density of 2
        // and a height of 1200, y 100 becomes 1200 - 200 = 1000.
        return glm::vec2(static_cast<float>(x) * density, size.y - static_cast<float>(y) * density);
    };
    const auto feedFinger = [this, &input, size](const SDL_TouchFingerEvent& event, TouchPhase phase) {
        const int32_t finger = FingerOf(event.fingerId, phase == TouchPhase::Began);
        // A movement or an end without a known start is dropped.
        if (finger < 0) return;
        // SDL gives fingers as shares of the window from 0 to 1, so the density plays no part: y
        // 0.25 at a height of 1000 becomes 750.
        input.FeedTouch(finger, phase, {event.x * size.x, (1 - event.y) * size.y}, event.pressure);
        if (phase == TouchPhase::Ended) _fingers[static_cast<size_t>(finger)] = NoFinger;
    };
    const auto setPaused = [this, &input](bool paused) {
        if (paused == _isPaused) return;
        _isPaused = paused;
        // The release of what is held now may not reach the window, so it is made up here, before
        // the world hears of the pause.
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
            case SDL_DROPFILE:
                // Phones and desktops hand over addresses this way, too.
                if (OnLink && IsLink(event.drop.file)) OnLink(event.drop.file);
                // SDL gives the name to the receiver, who must free it whether it was a link or
                // not.
                SDL_free(event.drop.file);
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
                // Moves the pointer first, so that the press counts at its own place and not at
                // that of the last motion.
                input.FeedMouseMove(mouseAt(event.button.x, event.button.y));
                if (TryMap(Buttons, event.button.button, button)) {
                    input.FeedMouseButton(button, event.type == SDL_MOUSEBUTTONDOWN);
                }
                break;
            case SDL_MOUSEWHEEL:
                input.FeedScroll({event.wheel.preciseX, event.wheel.preciseY});
                break;
            case SDL_KEYDOWN:
            case SDL_KEYUP:
                if (TryMap(Keys, event.key.keysym.sym, key)) {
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
