#include "common/DateTime.h"

#include <gtest/gtest.h>

namespace {

using Common::DateTime;

TEST(DateTimeTests, ReadsTheFormsThatServicesSend) {
    const auto ticks = [](std::string_view text) {
        DateTime value;
        return DateTime::TryParse(text, value) ? value.Ticks : -1;
    };
    constexpr int64_t start = DateTime::UnixEpoch, second = DateTime::TicksPerSecond;
    EXPECT_EQ(ticks("0001-01-02"), 864'000'000'000);
    EXPECT_EQ(ticks("1970-01-01T00:00:00Z"), start);
    EXPECT_EQ(ticks("1970-01-01T00:00:01.2345678"), start + 12'345'678);
    EXPECT_EQ(ticks("1970-01-01 02:30:00.5+02:30"), start + second / 2);
    EXPECT_EQ(ticks("1970-01-01T00:00-0100"), start + 3600 * second);
    for (const char* bad : {"", "soon", "1970", "01/02/1970", "2031-02-30", "2031-01-01T25:00", "2031-01-01T10:00:00x",
                            "2031-01-01T10:00:00Zx", "2031-01-01T10:00+15:00"})
        EXPECT_EQ(ticks(bad), -1) << bad;
}

}  // namespace
