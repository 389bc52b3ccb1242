/*
 * Converts colours from and to hexadecimal text. TryParse reads all digits as one number and then
 * lets their count decide what it means; on failure the caller's colour stays untouched.
 */
#include "engine/drawing/Color.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdio>

namespace Engine {

bool Color::TryParse(std::string_view text, Color& color) {
    if (text.empty() || text[0] != '#') return false;
    text.remove_prefix(1);
    uint32_t value = 0;
    const auto [end, failure] = std::from_chars(text.data(), text.data() + text.size(), value, 16);
    // Turns away text that is not digits to its end and numbers beyond 32 bits.
    if (failure != std::errc() || end != text.data() + text.size()) return false;
    switch (text.size()) {
        case 3:
            // Doubles the digits: #F80 becomes FF8800.
            color = Hex((value >> 8 & 15) * 0x110000 | (value >> 4 & 15) * 0x1100 | (value & 15) * 0x11);
            return true;
        case 6:
            color = Hex(value);
            return true;
        case 8:
            color = Hex(value >> 8, float(value & 255) / 255);
            return true;
        default:
            return false;
    }
}

std::string Color::ToHex() const {
    const auto byte = [](float channel) { return int(std::lround(std::clamp(channel, 0.f, 1.f) * 255)); };
    char text[10];
    // Nine characters and the closing zero fill the array; an opaque colour leaves the last
    // argument unused.
    std::snprintf(text, sizeof text, A < 1 ? "#%02X%02X%02X%02X" : "#%02X%02X%02X", byte(R), byte(G), byte(B), byte(A));
    return text;
}

}  // namespace Engine
