#pragma once
#include <map>

#include "simulation/kit/Event.h"

namespace Ostrels {

/// After a wrong prediction the match computes ticks anew and may tell, for another tick, what has been shown already.
class RepeatedEvents {
public:
    /// True when the event only repeats one from ticks that have been taken back. Call it once for each event.
    bool IsRepeated(const SimKit::Event& event);
    /// `lastTick`: the last that has been computed by now.
    bool IsRepeated(const SimKit::Event& event, int lastTick);

private:
    int _lastTick = 0, _lastTickBefore = 0;
    std::map<std::pair<int, int32_t>, int> _shown;  // id and contents to the tick
};

}  // namespace Ostrels
