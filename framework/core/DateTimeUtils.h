#pragma once
#include <chrono>
#include <cstdint>

#include "framework/core/CoreTime.h"

namespace Ostrels {

/// UTC.
using DateTime = std::chrono::sys_time<std::chrono::milliseconds>;

namespace DateTimeUtils {

inline int64_t GetUtcTimestamp() {
    return CoreTime::GetUniversalTime();
}
inline int64_t ToUnixTimeMilliSeconds(DateTime dateTime) {
    return dateTime.time_since_epoch().count();
}
inline int64_t ToUnixTime(DateTime dateTime) {
    return std::chrono::floor<std::chrono::seconds>(dateTime).time_since_epoch().count();
}
/// The current time as backends store it in 64 bits: tenths of microseconds since the year 1, marked as UTC at the top.
inline int64_t GetUtcBinary() {
    constexpr int64_t UnixEpoch = 621'355'968'000'000'000;
    constexpr int64_t UtcMark = int64_t{1} << 62;
    return (UnixEpoch + GetUtcTimestamp() * 10'000) | UtcMark;
}

}  // namespace DateTimeUtils

}  // namespace Ostrels
