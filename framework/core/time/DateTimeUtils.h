#pragma once
#include <cstdint>

#include "common/DateTime.h"
#include "framework/core/time/CoreTime.h"

namespace Ostrels::DateTimeUtils {

inline constexpr int64_t TicksPerMillisecond = Common::DateTime::TicksPerSecond / 1000;

inline int64_t GetUtcTimestamp() {
    return CoreTime::GetUniversalTime();
}
inline int64_t ToUnixTimeMilliSeconds(Common::DateTime dateTime) {
    return dateTime.Ticks / TicksPerMillisecond - Common::DateTime::UnixEpoch / TicksPerMillisecond;
}
inline int64_t ToUnixTime(Common::DateTime dateTime) {
    return dateTime.Ticks / Common::DateTime::TicksPerSecond -
           Common::DateTime::UnixEpoch / Common::DateTime::TicksPerSecond;
}
/// The current time as backends store it in 64 bits: its ticks, marked as UTC at the top.
inline int64_t GetUtcBinary() {
    constexpr int64_t UtcMark = int64_t{1} << 62;
    return (Common::DateTime::UnixEpoch + GetUtcTimestamp() * TicksPerMillisecond) | UtcMark;
}

}  // namespace Ostrels::DateTimeUtils
