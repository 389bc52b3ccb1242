#pragma once
#include <algorithm>
#include <stdexcept>
#include <string>
#include <string_view>

#include "simulation/kit/BitStream.h"

namespace Ostrels {

// A text of at most 62 bytes of UTF-8, stored in place.
class FixedString64 {
public:
    static constexpr int MaxByteCount = 62;

    constexpr FixedString64() = default;
    // Throws std::length_error when the text is too long.
    template <class Text>
    requires std::is_convertible_v<const Text&, std::string_view>
    constexpr FixedString64(const Text& text) {
        const std::string_view view = text;
        if (!CanHold(view)) throw std::length_error("A text of more than 62 bytes: " + std::string(view));
        ByteCount = static_cast<uint16_t>(view.size());
        std::copy(view.begin(), view.end(), Bytes);
    }

    static constexpr bool CanHold(std::string_view text) { return text.size() <= MaxByteCount; }
    // Empty instead of a text that is too long.
    static constexpr FixedString64 IfFits(std::string_view text) {
        return CanHold(text) ? FixedString64(text) : FixedString64();
    }

    // Safe for memory that holds something else, too: unions are hashed as each of their members.
    constexpr std::string_view View() const { return {Bytes, std::min<size_t>(ByteCount, MaxByteCount)}; }
    std::string ToString() const { return std::string(View()); }
    constexpr bool Empty() const { return ByteCount == 0; }
    int Length() const;  // in UTF-16 units

    // Negative, zero or positive, by bytes and then by length.
    int CompareOrdinal(const FixedString64& other) const;
    // The same, but the difference in length counts UTF-16 units.
    int CompareOrdinal(std::string_view text) const;

    friend constexpr bool operator==(const FixedString64& a, const FixedString64& b) { return a.View() == b.View(); }
    template <class Text>
    requires std::is_convertible_v<const Text&, std::string_view>
    friend constexpr bool operator==(const FixedString64& a, const Text& b) { return a.View() == std::string_view(b); }

    int32_t GetHashCode() const;
    void Serialize(SimKit::BitStream& stream);

private:
    uint16_t ByteCount = 0;
    char Bytes[MaxByteCount] = {};  // zeros behind the text
};

}  // namespace Ostrels
