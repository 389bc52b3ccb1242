#pragma once
#include <string>

namespace Common {

/// 128 random bits in hexadecimal. They come from the system: never for the simulation.
std::string RandomId();

}  // namespace Common
