/*
 * Draws four 32-bit words from std::random_device and writes each as eight hexadecimal digits,
 * lowest four bits first.
 */
#include "common/RandomId.h"

#include <cstdint>
#include <random>

namespace Common {

std::string RandomId() {
    std::random_device random;
    std::string id;
    for (int word = 0; word < 4; ++word) {
        for (uint32_t bits = random(), digit = 0; digit < 8; ++digit, bits >>= 4) id += "0123456789abcdef"[bits & 15];
    }
    return id;
}

}  // namespace Common
