#include "services/web/Tokens.h"

#include "common/RandomId.h"

namespace Ostrels::Online {

namespace {

std::string Base64Url(std::string_view bytes) {
    constexpr char alphabet[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_";
    std::string text;
    uint32_t bits = 0;
    int count = 0;
    for (const unsigned char byte : bytes) {
        bits = bits << 8 | byte;
        for (count += 8; count >= 6;) text += alphabet[bits >> (count -= 6) & 63];
    }
    if (count > 0) text += alphabet[bits << (6 - count) & 63];
    return text;
}

}  // namespace

std::string MakeToken(const Common::JsonNode& payload) {
    return Base64Url(R"({"typ":"JWT"})") + '.' + Base64Url(payload.ToText()) + '.' + Base64Url(Common::RandomId());
}

}  // namespace Ostrels::Online
