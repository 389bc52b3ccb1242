/*
 * Draws random ids by rejection and derives repeatable ones from text. The set overload of
 * GenerateId uses the set both as exclusions and as its record, so later calls with it cannot
 * repeat an id.
 */
#include "framework/core/values/IntUtils.h"

#include <openssl/evp.h>

#include <limits>
#include <random>
#include <stdexcept>

namespace Ostrels {

int32_t IntUtils::GetRandomId(const IdSet& excludeIds) {
    thread_local std::mt19937 generator{std::random_device{}()};
    std::uniform_int_distribution<int32_t> range(std::numeric_limits<int32_t>::min(),
                                                 std::numeric_limits<int32_t>::max() - 1);
    // Starting at 0 forces a first draw.
    int32_t id = 0;
    while (id == 0 || id == -1 || excludeIds.contains(id)) id = range(generator);
    return id;
}

int32_t IntUtils::GenerateId(IdSet& ids) {
    const int32_t id = GetRandomId(ids);
    ids.insert(id);
    return id;
}

int32_t IntUtils::GetDeterministicHashCode(std::string_view input) {
    uint8_t digest[EVP_MAX_MD_SIZE];
    if (EVP_Digest(input.data(), input.size(), digest, nullptr, EVP_md5(), nullptr) != 1) {
        throw std::runtime_error("MD5 is not available");
    }
    // Shifts make the first byte the lowest whatever the machine's byte order: 01 02 00 00 gives
    // 513.
    return static_cast<int32_t>(uint32_t{digest[0]} | uint32_t{digest[1]} << 8 | uint32_t{digest[2]} << 16 |
                                uint32_t{digest[3]} << 24);
}

}  // namespace Ostrels
