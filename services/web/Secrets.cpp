#include "services/web/Secrets.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include <array>
#include <memory>
#include <stdexcept>

namespace Ostrels::Online {

namespace {

constexpr size_t SaltLength = 16;
constexpr size_t NonceLength = 12;
constexpr size_t TagLength = 16;
using Key = std::array<unsigned char, 32>;

void Require(bool succeeded) {
    if (!succeeded) throw std::runtime_error("The system's cryptography failed");
}

const unsigned char* Bytes(std::string_view text) {
    return reinterpret_cast<const unsigned char*>(text.data());
}
unsigned char* Bytes(std::string& text) {
    return reinterpret_cast<unsigned char*>(text.data());
}

Key Digest(std::string_view text) {
    Key digest;
    Require(EVP_Digest(text.data(), text.size(), digest.data(), nullptr, EVP_sha256(), nullptr) == 1);
    return digest;
}

std::string RandomBytes(size_t count) {
    std::string bytes(count, '\0');
    Require(RAND_bytes(Bytes(bytes), static_cast<int>(count)) == 1);
    return bytes;
}

std::string Hexadecimal(std::string_view bytes) {
    std::string text;
    for (const unsigned char byte : bytes) {
        text += "0123456789abcdef"[byte >> 4];
        text += "0123456789abcdef"[byte & 15];
    }
    return text;
}

std::string StretchPassword(std::string_view password, std::string_view salt) {
    constexpr uint64_t rounds = 1 << 14, blockSize = 8, parallel = 1, memory = 64 << 20;
    Key key;
    Require(EVP_PBE_scrypt(password.data(), password.size(), Bytes(salt), salt.size(), rounds, blockSize, parallel,
                           memory, key.data(), key.size()) == 1);
    return Hexadecimal({reinterpret_cast<const char*>(key.data()), key.size()});
}

using Cipher = std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX*)>;
Cipher MakeCipher() {
    Cipher cipher(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    Require(cipher != nullptr);
    return cipher;
}

}  // namespace

uint64_t MakeRandomBits() {
    uint64_t bits = 0;
    Require(RAND_bytes(reinterpret_cast<unsigned char*>(&bits), sizeof bits) == 1);
    return bits;
}

std::string MakeSecret() {
    return Hexadecimal(RandomBytes(32));
}

std::string Fingerprint(std::string_view secret) {
    const Key digest = Digest(secret);
    return Hexadecimal({reinterpret_cast<const char*>(digest.data()), digest.size()});
}

std::string HashPassword(std::string_view password) {
    const std::string salt = Hexadecimal(RandomBytes(SaltLength));
    return salt + StretchPassword(password, salt);
}

bool IsPassword(std::string_view password, const std::string& hash) {
    constexpr size_t saltText = 2 * SaltLength;
    if (hash.size() <= saltText) return false;
    const std::string expected = hash.substr(saltText);
    const std::string given = StretchPassword(password, std::string_view(hash).substr(0, saltText));
    return given.size() == expected.size() && CRYPTO_memcmp(given.data(), expected.data(), given.size()) == 0;
}

std::string Seal(std::string_view text, std::string_view key) {
    const Key digest = Digest(key);
    const std::string nonce = RandomBytes(NonceLength);
    const Cipher cipher = MakeCipher();
    std::string sealed(text.size(), '\0'), tag(TagLength, '\0');
    int length = 0;
    Require(EVP_EncryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, digest.data(), Bytes(nonce)) == 1);
    Require(EVP_EncryptUpdate(cipher.get(), Bytes(sealed), &length, Bytes(text), static_cast<int>(text.size())) == 1);
    Require(EVP_EncryptFinal_ex(cipher.get(), Bytes(sealed) + length, &length) == 1);
    Require(EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_GET_TAG, TagLength, tag.data()) == 1);
    // In hexadecimal, because texts of the store end at a zero byte for many tools.
    return Hexadecimal(nonce + tag + sealed);
}

std::optional<std::string> Unseal(std::string_view sealed, std::string_view key) {
    const auto digit = [](char c) { return c >= 'a' ? c - 'a' + 10 : c - '0'; };
    std::string bytes;
    for (size_t i = 0; i + 1 < sealed.size(); i += 2)
        bytes += static_cast<char>(digit(sealed[i]) << 4 | digit(sealed[i + 1]));
    if (bytes.size() < NonceLength + TagLength) return std::nullopt;
    std::string tag = bytes.substr(NonceLength, TagLength);
    const std::string body = bytes.substr(NonceLength + TagLength);

    const Key digest = Digest(key);
    const Cipher cipher = MakeCipher();
    std::string text(body.size(), '\0');
    int length = 0;
    Require(EVP_DecryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, digest.data(), Bytes(bytes)) == 1);
    Require(EVP_DecryptUpdate(cipher.get(), Bytes(text), &length, Bytes(body), static_cast<int>(body.size())) == 1);
    Require(EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, TagLength, tag.data()) == 1);
    if (EVP_DecryptFinal_ex(cipher.get(), Bytes(text) + length, &length) != 1) return std::nullopt;
    return text;
}

}  // namespace Ostrels::Online
