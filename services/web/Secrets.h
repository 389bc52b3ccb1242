#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// Nothing here fails on any input; what the system's cryptography refuses throws std::runtime_error.
namespace Ostrels::Online {

// 64 random bits that nobody can foresee.
uint64_t MakeRandomBits();
// 256 of them, for a token.
std::string MakeSecret();
// What is stored in place of a token or another long random text, and looked for when it is shown again.
std::string Fingerprint(std::string_view secret);

// What is stored in place of a password. Slow on purpose, and different each time.
std::string HashPassword(std::string_view password);
bool IsPassword(std::string_view password, const std::string& hash);

// Text that only who has the key can read, and none that was changed or sealed with another key.
std::string Seal(std::string_view text, std::string_view key);
std::optional<std::string> Unseal(std::string_view sealed, std::string_view key);

}  // namespace Ostrels::Online
