/*
 * Works out the time until a daily or weekly reset by whole-number division of a millisecond
 * count, and turns it into countdown text.
 */
#include "client/menu/shop/ShopResets.h"

#include <cstdio>

namespace Ostrels {
namespace {

constexpr int64_t Second = 1000;
constexpr int64_t Minute = 60 * Second;
constexpr int64_t Hour = 60 * Minute;
constexpr int64_t Day = 24 * Hour;
constexpr int64_t FirstWeekday = 4;  // 1970 began on a Thursday

}  // namespace

int64_t ShopResets::NextMidnight(int64_t now) {
    // Exactly at midnight this gives the following one: now = 0 yields 86400000.
    return (now / Day + 1) * Day;
}

int64_t ShopResets::TimeLeft(Period period, int64_t now) {
    if (period == Period::None) return 0;
    const int64_t weekday = (now / Day + FirstWeekday) % 7;
    // Weekday 0 is Sunday. On day 0, a Thursday, weekday is 4, so 6 - 4 = 2 days are added to
    // Friday's midnight, which reaches Sunday.
    const int64_t daysAfterMidnight = period == Period::Weekly ? 6 - weekday : 0;
    return NextMidnight(now) + daysAfterMidnight * Day - now;
}

std::string ShopResets::Format(Period period, int64_t timeLeft) {
    if (period == Period::None) return {};
    const int days = static_cast<int>(timeLeft / Day);
    const int hours = static_cast<int>(timeLeft / Hour % 24);
    const int minutes = static_cast<int>(timeLeft / Minute % 60);
    const int seconds = static_cast<int>(timeLeft / Second % 60);
    char text[64];
    if (period == Period::Weekly && days >= 1) {
        std::snprintf(text, sizeof text, "%dd %02d:%02d", days, hours, minutes);
    } else {
        std::snprintf(text, sizeof text, "%02d:%02d:%02d", hours, minutes, seconds);
    }
    return text;
}

}  // namespace Ostrels
