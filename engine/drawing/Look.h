// The look of the game in one place: colours and sizes of type. Screens and widgets name these and never invent
// their own.
#pragma once
#include <span>
#include <string_view>

#include "engine/drawing/Color.h"

namespace Engine::Palette {
// Surfaces, from the back of the screen to the front.
inline constexpr Color Night = Color::Hex(0x14132B);
inline constexpr Color Surface = Color::Hex(0x211F42);
inline constexpr Color Raised = Color::Hex(0x302D5C);
inline constexpr Color Line = Color::Hex(0x4B4785);
inline constexpr Color Shade = Color::Hex(0x0A0918, 0.6f);
// Text.
inline constexpr Color Text = Color::Hex(0xF6F3FF);
inline constexpr Color TextSoft = Color::Hex(0xB5AFDD);
inline constexpr Color TextDark = Color::Hex(0x231A3D);
inline constexpr Color Link = Color::Hex(0x7FD4FF);
// What things do.
inline constexpr Color Primary = Color::Hex(0xFFB938);
inline constexpr Color Accent = Color::Hex(0x7C6BFF);
inline constexpr Color Good = Color::Hex(0x4CD99B);
inline constexpr Color Warning = Color::Hex(0xFF8E4A);
inline constexpr Color Bad = Color::Hex(0xFF5A70);
inline constexpr Color Disabled = Color::Hex(0x8A86AE);
// Elements of nature.
inline constexpr Color Fire = Color::Hex(0xFF6B3D);
inline constexpr Color Water = Color::Hex(0x3D9CFF);
inline constexpr Color Plant = Color::Hex(0x5BC94F);
inline constexpr Color Ice = Color::Hex(0x8FE3F5);
inline constexpr Color Storm = Color::Hex(0xFFD53D);
inline constexpr Color Wind = Color::Hex(0x8DDCC2);
inline constexpr Color Earth = Color::Hex(0xC08A5A);
inline constexpr Color Light = Color::Hex(0xFFEFA8);
inline constexpr Color Dark = Color::Hex(0x8A5AD6);

struct Entry {
    std::string_view Name;
    Color Value;
};
// All of the above by name, for templates (`color:Primary`) and for showing them.
std::span<const Entry> All();
bool TryFind(std::string_view name, Color& color);
}  // namespace Engine::Palette

// Sizes of type in canvas units (the reference canvas is 1920 x 1080).
namespace Engine::TypeScale {
inline constexpr float Small = 22;
inline constexpr float Body = 28;
inline constexpr float Label = 32;
inline constexpr float Heading = 44;
inline constexpr float Title = 64;
inline constexpr float Display = 96;
// By name, for templates (`type:Title`).
bool TryFind(std::string_view name, float& size);
}  // namespace Engine::TypeScale
