/*
 * Holds a colour as four floats, with the arithmetic for tinting and blending. Nothing here
 * clamps, so results can leave 0 to 1.
 */
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

namespace Engine {

/// Straight (not premultiplied) colour, four channels 0..1.
struct Color {
    // Opaque white is the neutral tint: multiplying by it changes nothing.
    float R = 1, G = 1, B = 1, A = 1;

    constexpr Color() = default;
    constexpr Color(float r, float g, float b, float a = 1) : R(r), G(g), B(b), A(a) {}
    /// 0xRRGGBB, opaque.
    static constexpr Color Hex(uint32_t rgb, float alpha = 1) {
        // Bits above the lower 24 are ignored, so alpha has to come separately.
        return {float(rgb >> 16 & 255) / 255, float(rgb >> 8 & 255) / 255, float(rgb & 255) / 255, alpha};
    }
    /// "#RGB", "#RRGGBB" or "#RRGGBBAA".
    static bool TryParse(std::string_view text, Color& color);
    std::string ToHex() const;

    constexpr Color WithAlpha(float alpha) const { return {R, G, B, alpha}; }
    constexpr Color operator*(const Color& o) const { return {R * o.R, G * o.G, B * o.B, A * o.A}; }
    constexpr bool operator==(const Color&) const = default;
    static constexpr Color Mix(const Color& a, const Color& b, float t) {
        // t is not limited: 0.5 lies halfway, and 2 goes as far again beyond b.
        return {a.R + (b.R - a.R) * t, a.G + (b.G - a.G) * t, a.B + (b.B - a.B) * t, a.A + (b.A - a.A) * t};
    }
};

}  // namespace Engine
