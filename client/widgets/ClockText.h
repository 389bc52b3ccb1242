#pragma once
#include <chrono>
#include <cstdio>
#include <string>

namespace Ostrels {

/// "01:05", from an hour on "1:01:05". Nothing shows less than zero.
inline std::string ClockText(std::chrono::seconds time) {
    const long long whole = time.count() > 0 ? time.count() : 0;
    char text[32];
    if (whole < 3600) {
        std::snprintf(text, sizeof text, "%02lld:%02lld", whole / 60, whole % 60);
    } else {
        std::snprintf(text, sizeof text, "%lld:%02lld:%02lld", whole / 3600, whole / 60 % 60, whole % 60);
    }
    return text;
}

}  // namespace Ostrels
