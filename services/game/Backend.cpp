#include "services/game/Backend.h"

#include <ctime>

namespace Ostrels::Online {

std::string DateText(int64_t seconds) {
    const std::time_t time = seconds;
    std::tm parts{};
    gmtime_r(&time, &parts);
    char text[32];
    return {text, std::strftime(text, sizeof text, "%Y-%m-%dT%H:%M:%SZ", &parts)};
}

}  // namespace Ostrels::Online
