#pragma once
#include <compare>
#include <cstdint>
#include <string_view>

namespace Common {

// A moment in universal time: ticks of 100 ns since the start of year 1.
struct DateTime {
    int64_t Ticks = 0;
    static constexpr int64_t TicksPerSecond = 10'000'000;
    // The start of 1970, from which services count.
    static constexpr int64_t UnixEpoch = 621'355'968'000'000'000;

    // "2031-05-04T12:30:00.25+02:00": a blank may stand for the "T"; seconds, fraction and zone may be left out, and
    // a time without a zone is universal. A date alone is its midnight.
    static bool TryParse(std::string_view text, DateTime& value);
    friend constexpr auto operator<=>(DateTime, DateTime) = default;
};

}  // namespace Common
