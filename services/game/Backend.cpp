#include "services/game/Backend.h"

#include <ctime>

namespace Ostrels::Online {

std::string DateText(Common::DateTime moment) {
    const std::time_t time = (moment.Ticks - Common::DateTime::UnixEpoch) / Common::DateTime::TicksPerSecond;
    std::tm parts{};
    gmtime_r(&time, &parts);
    char text[32];
    return {text, std::strftime(text, sizeof text, "%Y-%m-%dT%H:%M:%SZ", &parts)};
}

}  // namespace Ostrels::Online
