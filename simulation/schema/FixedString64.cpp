/*
 * Measures, compares, hashes and serializes a short UTF-8 string held in place. Storage and
 * comparison work on bytes, while lengths are counted in UTF-16 units.
 */
#include "simulation/schema/FixedString64.h"

#include <algorithm>

namespace Ostrels {

namespace {

// UTF-8 continuation bytes have the form 10xxxxxx; any other byte begins a character.
bool StartsCharacter(char byte) {
    return (byte & 0xC0) != 0x80;
}

int Utf16Length(std::string_view text) {
    int length = 0;
    // Characters of four bytes, whose first byte is at least 0xF0, need two UTF-16 units; shorter
    // ones need one.
    for (const char byte : text) length += StartsCharacter(byte) + (static_cast<uint8_t>(byte) >= 0xF0);
    return length;
}

int CompareBytes(std::string_view a, std::string_view b) {
    const int difference = std::char_traits<char>::compare(a.data(), b.data(), std::min(a.size(), b.size()));
    return difference != 0 ? difference : static_cast<int>(a.size()) - static_cast<int>(b.size());
}

}  // namespace

int FixedString64::Length() const {
    return Utf16Length(View());
}

int FixedString64::CompareOrdinal(const FixedString64& other) const {
    return CompareBytes(View(), other.View());
}

// Compares with the part of text that fits into ByteCount bytes, cut at a character boundary. If
// that is equal, the rest decides: "ab" against "abcd" gives 2 - 4 = -2.
int FixedString64::CompareOrdinal(std::string_view text) const {
    size_t fitting = std::min<size_t>(ByteCount, text.size());
    while (fitting > 0 && fitting < text.size() && !StartsCharacter(text[fitting])) --fitting;
    const std::string_view prefix = text.substr(0, fitting);
    if (const int difference = CompareBytes(View(), prefix)) return difference;
    return Utf16Length(prefix) - Utf16Length(text);
}

int32_t FixedString64::GetHashCode() const {
    uint32_t hash = 0;
    for (const char byte : View()) hash = hash * 31 + static_cast<uint8_t>(byte);
    // Same as ((67 * 31) + ByteCount) * 31 + hash; "a" gives 64387 + 31 + 97 = 64515.
    return static_cast<int32_t>(67 * 961 + ByteCount * 31 + hash);
}

void FixedString64::Serialize(SimKit::BitStream& stream) {
    if (stream.Reading()) *this = {};
    stream.Serialize(ByteCount);
    // Has to come before the raw bytes, as a larger count would run past Bytes. On failure the
    // string is left empty.
    if (ByteCount > MaxByteCount) {
        ByteCount = 0;
        stream.Fail();
        return;
    }
    stream.SerializeRaw(Bytes, ByteCount);
}

}  // namespace Ostrels
