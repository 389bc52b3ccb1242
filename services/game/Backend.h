#pragma once
#include <cstdint>
#include <functional>
#include <string>

#include "common/DateTime.h"
#include "services/game/GameContent.h"
#include "services/store/Database.h"

namespace Ostrels::Online {

class MatchTable;
class SocketChannel;

// What everything about the players works with.
struct Backend {
    Database& Store;
    const GameContent& Content;
    const std::string GameDataVersion;  // of that content
    std::function<int64_t()> Now;       // seconds since the start of 1970
    SocketChannel& Sockets;
    MatchTable& Matches;

    // Days and weeks begin at midnight in universal time, weeks with a Sunday.
    int64_t Today() const { return Now() / DaySeconds; }
    int64_t ThisWeek() const { return (Today() + 4) / 7; }

    static constexpr int64_t DaySeconds = 24 * 3600;
};

constexpr Common::DateTime ToDateTime(int64_t seconds) {
    return {Common::DateTime::UnixEpoch + seconds * Common::DateTime::TicksPerSecond};
}
// "2031-05-04T12:30:00Z"
std::string DateText(Common::DateTime moment);
inline std::string DateText(int64_t seconds) {
    return DateText(ToDateTime(seconds));
}

}  // namespace Ostrels::Online
