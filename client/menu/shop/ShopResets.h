// When limited offers come back. All times are universal, in milliseconds since 1970.
#pragma once
#include <cstdint>
#include <string>

namespace Ostrels::ShopResets {

enum class Period { None, Daily, Weekly };

int64_t NextMidnight(int64_t now);
/// Until the next midnight, or the one that begins a Sunday. 0 for none.
int64_t TimeLeft(Period period, int64_t now);
/// "3d 07:15" while at least a day of a week is left, else "07:15:30"; empty for none.
std::string Format(Period period, int64_t timeLeft);

}  // namespace Ostrels::ShopResets
