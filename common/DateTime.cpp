/*
 * Turns a text into a count of ticks. TryParse moves a Cursor over the text from front to back; a
 * successful step removes what it matched and a failed one leaves the text alone, so optional
 * parts can simply be tried in turn. Ranges are checked before the ticks are computed.
 */
#include "common/DateTime.h"

#include <charconv>
#include <chrono>

namespace Common {
namespace {

// Takes the parts of a text off its front.
struct Cursor {
    std::string_view Text;

    bool Take(char c) {
        if (Text.empty() || Text.front() != c) return false;
        Text.remove_prefix(1);
        return true;
    }
    // Needs exactly `count` characters of number: "7:" is refused as two digits. `value` may have
    // changed even when this returns false.
    bool Digits(size_t count, int& value) {
        if (Text.size() < count) return false;
        const auto [end, error] = std::from_chars(Text.data(), Text.data() + count, value);
        if (error != std::errc() || end != Text.data() + count || value < 0) return false;
        Text.remove_prefix(count);
        return true;
    }
};

}  // namespace

bool DateTime::TryParse(std::string_view text, DateTime& value) {
    // Zero first, so a failed parse leaves no old moment behind.
    value = {};
    Cursor cursor{text};
    int year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0;
    if (!cursor.Digits(4, year) || !cursor.Take('-') || !cursor.Digits(2, month) || !cursor.Take('-') ||
        !cursor.Digits(2, day))
        return false;
    const std::chrono::year_month_day date{std::chrono::year(year), std::chrono::month(static_cast<unsigned>(month)),
                                           std::chrono::day(static_cast<unsigned>(day))};
    // ok() refuses days such as 30 February, but the calendar type knows a year 0, which lies
    // before the first tick.
    if (!date.ok() || year < 1) return false;

    int64_t fraction = 0;
    int64_t zoneSeconds = 0;
    if (!cursor.Text.empty()) {
        if (!cursor.Take('T') && !cursor.Take(' ')) return false;
        if (!cursor.Digits(2, hour) || !cursor.Take(':') || !cursor.Digits(2, minute)) return false;
        if (cursor.Take(':') && !cursor.Digits(2, second)) return false;
        if (hour > 23 || minute > 59 || second > 59) return false;
        if (cursor.Take('.')) {
            int digit = 0;
            // Each digit is worth a tenth of the one before: ".25" gives 2 * 1'000'000 + 5 *
            // 100'000 = 2'500'000 ticks. From the eighth digit on the unit is 0, so finer digits
            // are read and dropped.
            int64_t unit = TicksPerSecond;
            while (cursor.Digits(1, digit)) fraction += digit * (unit /= 10);
            // An unchanged unit means that no digit followed the point.
            if (unit == TicksPerSecond) return false;
        }
        if (const bool east = cursor.Take('+'); east || cursor.Take('-')) {
            int zoneHour = 0, zoneMinute = 0;
            if (!cursor.Digits(2, zoneHour)) return false;
            // The colon is optional, so "+02:00", "+0200" and "+02" mean the same.
            cursor.Take(':');
            if (!cursor.Text.empty() && !cursor.Digits(2, zoneMinute)) return false;
            if (zoneHour > 14 || zoneMinute > 59) return false;
            zoneSeconds = (east ? 1 : -1) * (zoneHour * 3600 + zoneMinute * 60);
        } else {
            cursor.Take('Z');
        }
        if (!cursor.Text.empty()) return false;
    }
    const auto days =
        std::chrono::sys_days(date) - std::chrono::sys_days(std::chrono::year_month_day{
                                          std::chrono::year(1), std::chrono::month(1), std::chrono::day(1)});
    // A zone east of Greenwich is ahead of universal time, hence the minus: 12:30 at +02:00 is
    // 10:30.
    value.Ticks =
        (days.count() * int64_t{86400} + hour * 3600 + minute * 60 + second - zoneSeconds) * TicksPerSecond + fraction;
    return true;
}

}  // namespace Common
