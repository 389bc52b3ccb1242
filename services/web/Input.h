#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "services/web/Message.h"

// Reads what a caller sent, which may be anything. What has a wrong shape ends the request with a Refusal that names
// the key.
namespace Ostrels::Online {

constexpr size_t LongestId = 128;  // bytes

Common::JsonNode ReadBody(const Request& request);
// A text that must be there; up to `longest` bytes.
std::string ReadText(const Common::JsonNode& body, std::string_view key, size_t longest = LongestId);
// Empty when the key is missing or null.
std::string ReadOptionalText(const Common::JsonNode& body, std::string_view key, size_t longest = LongestId);
// A whole number from 1 to `most`.
int64_t ReadCount(const Common::JsonNode& body, std::string_view key, int64_t most = 1'000'000);
bool ReadFlag(const Common::JsonNode& body, std::string_view key);
// An array of up to `most` texts, in which null stands for an empty one.
std::vector<std::string> ReadTexts(const Common::JsonNode& body, std::string_view key, size_t most);

// From `shortest` to `longest` characters, none of them a control character, and not only blanks.
bool IsPlainName(const std::string& text, size_t longest, size_t shortest = 1);
bool IsPlayerName(const std::string& text);

}  // namespace Ostrels::Online
