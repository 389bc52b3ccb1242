/*
 * Extracts the JSON payload of a token. DecodePayload cuts out the text after the first dot,
 * DecodeBase64 turns it into bytes, and the JSON parser reads those. A missing dot, a foreign
 * character, an impossible length and unreadable JSON each throw std::invalid_argument.
 */
#include "framework/core/values/JwtDecoder.h"

#include <stdexcept>
#include <string>

namespace Ostrels::JwtDecoder {

namespace {

int DigitOf(char c) {
    if (c >= 'A' && c <= 'Z') return c - 'A';
    if (c >= 'a' && c <= 'z') return c - 'a' + 26;
    if (c >= '0' && c <= '9') return c - '0' + 52;
    // Both the URL-safe and the standard alphabet are accepted.
    if (c == '-' || c == '+') return 62;
    if (c == '_' || c == '/') return 63;
    throw std::invalid_argument("The token is not base64");
}

std::string DecodeBase64(std::string_view text) {
    while (text.ends_with('=')) text.remove_suffix(1);
    // A digit carries 6 bits, so one left over cannot fill a byte; two left over give one byte,
    // three give two.
    if (text.size() % 4 == 1) throw std::invalid_argument("The token is cut off");
    std::string bytes;
    uint32_t bits = 0;
    int count = 0;
    for (const char c : text) {
        bits = bits << 6 | static_cast<uint32_t>(DigitOf(c));
        // count is the number of bits still waiting; the cast keeps the lowest 8 after the shift.
        // Two digits make 12 bits: one byte goes out and 4 bits wait.
        if ((count += 6) >= 8) bytes += static_cast<char>(bits >> (count -= 8));
    }
    return bytes;
}

}  // namespace

Common::JsonNode DecodePayload(std::string_view jwtToken) {
    const size_t begin = jwtToken.find('.');
    if (begin == std::string_view::npos) throw std::invalid_argument("Invalid JWT token format");
    // The second dot may be absent: find then gives npos and substr takes all the rest.
    const std::string_view rest = jwtToken.substr(begin + 1);
    Common::JsonNode payload;
    Common::JsonError error;
    if (!Common::JsonNode::TryParse(DecodeBase64(rest.substr(0, rest.find('.'))), payload, &error)) {
        throw std::invalid_argument("The token's payload is no document: " + error.ToString());
    }
    return payload;
}

}  // namespace Ostrels::JwtDecoder
