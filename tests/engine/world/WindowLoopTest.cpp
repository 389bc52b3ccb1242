/*
 * Puts SDL events into the queue and checks what WindowLoop makes of them in the world. RunFrame
 * takes the waiting events, turns window coordinates into those of the world and returns false
 * once the window is to close. The windows are offscreen, so no display is needed to look at.
 */
#include "engine/world/WindowLoop.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>

#include "engine/drawing/Window.h"
#include "engine/world/World.h"

namespace Engine {
namespace {

TEST(WindowLoopTest, HandsTheWindowsEventsToTheWorld) {
    std::string error;
    const auto window = Window::TryOpen({.Title = "Test", .Width = 400, .Height = 300, .IsOffscreen = true}, error);
    ASSERT_NE(window, nullptr) << error;
    World world;
    WindowLoop loop(world, *window);
    EXPECT_EQ(world.Screen.Size, glm::ivec2(400, 300));

    SDL_Event event{};
    event.type = SDL_MOUSEBUTTONDOWN;
    event.button.button = SDL_BUTTON_LEFT;
    event.button.x = 10;
    event.button.y = 20;
    SDL_PushEvent(&event);
    // SDL_PushEvent has copied the event, so the variable can be used again. It is cleared first
    // because the event types share their memory.
    event = {};
    event.type = SDL_FINGERDOWN;
    event.tfinger.fingerId = 987654321;
    event.tfinger.x = 0.5f;
    event.tfinger.y = 0.25f;
    SDL_PushEvent(&event);
    event = {};
    event.type = SDL_KEYDOWN;
    event.key.keysym.sym = SDLK_a;
    event.key.keysym.mod = KMOD_LCTRL;
    SDL_PushEvent(&event);
    EXPECT_TRUE(loop.RunFrame());
    EXPECT_TRUE(world.Input.IsHeld(MouseButton::Left));
    // SDL counts y from the top and the world from the bottom: 300 - 20 = 280.
    EXPECT_EQ(world.Input.MousePosition(), glm::vec2(10, 280));
    ASSERT_EQ(world.Input.Touches().size(), 1u);
    // SDL's large finger id is replaced by a small number, counted from 0.
    EXPECT_EQ(world.Input.Touches()[0].FingerId, 0);
    // SDL gives fingers as fractions of the window: 0.5 * 400 = 200 and 300 - 0.25 * 300 = 225.
    EXPECT_EQ(world.Input.Touches()[0].Position, glm::vec2(200, 225));
    ASSERT_EQ(world.Input.KeyPresses().size(), 1u);
    EXPECT_TRUE(world.Input.KeyPresses()[0].Control);

    ASSERT_EQ(Window::Current(), window.get());
    window->SetResolution({640, 360});
    EXPECT_TRUE(loop.RunFrame());
    // The new size reaches the world with the next frame of the loop.
    EXPECT_EQ(world.Screen.Size, glm::ivec2(640, 360));
    EXPECT_FALSE(window->IsFullScreen());

    std::string link;
    loop.OnLink = [&link](const std::string& url) { link += url; };
    for (const char* dropped : {"/home/me/picture.png", "C://picture.png", "ostrels://login?code=1"}) {
        event = {};
        event.type = SDL_DROPFILE;
        // The receiver of a drop event frees its text with SDL_free, so it must come from SDL's
        // allocator and can't be the literal.
        event.drop.file = SDL_strdup(dropped);
        SDL_PushEvent(&event);
    }
    EXPECT_TRUE(loop.RunFrame());
    EXPECT_EQ(link, "ostrels://login?code=1");

    event = {};
    event.type = SDL_QUIT;
    SDL_PushEvent(&event);
    EXPECT_FALSE(loop.RunFrame());
}

TEST(WindowLoopTest, ManyClicksTakeOnePicture) {
    std::string error;
    const auto window = Window::TryOpen({.Title = "Test", .Width = 400, .Height = 300, .IsOffscreen = true}, error);
    ASSERT_NE(window, nullptr) << error;
    World world;
    WindowLoop loop(world, *window);
    int clicks = 0, pictures = 0;
    world.AddSystem(Phase::Input, [&] { clicks += world.Input.WentUp(MouseButton::Left); });
    world.AddSystem(Phase::Draw, [&] { ++pictures; });
    for (int i = 0; i < 20; ++i) {
        SDL_Event event{};
        event.type = i % 2 == 0 ? SDL_MOUSEBUTTONDOWN : SDL_MOUSEBUTTONUP;
        event.button.button = SDL_BUTTON_LEFT;
        event.button.x = 20 * i;
        SDL_PushEvent(&event);
    }
    EXPECT_TRUE(loop.RunFrame());
    // Twenty events make ten clicks, and each needs an input step of its own to be counted. The
    // loop catches up on all of them within one RunFrame but draws once, so a burst of clicks does
    // not cost ten pictures.
    EXPECT_EQ(clicks, 10);
    EXPECT_EQ(pictures, 1);
}

}  // namespace
}  // namespace Engine
