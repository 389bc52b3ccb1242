#include "client/battle/timeline/RepeatedEvents.h"

#include <cstdlib>

#include "simulation/kit/Session.h"

namespace Ostrels {

bool RepeatedEvents::IsRepeated(const SimKit::Event& event, int lastTick) {
    // By no more than this does a prediction go wrong; the same thing may well happen again later.
    constexpr int furthest = 30;
    if (lastTick < _lastTick - furthest) *this = {};  // another match
    if (lastTick != _lastTick) _lastTickBefore = std::exchange(_lastTick, lastTick);
    std::erase_if(_shown, [&](const auto& entry) { return entry.second < event.Tick - furthest; });
    const auto [shown, isNew] = _shown.try_emplace({event.Id, event.GetHashCode()}, event.Tick);
    if (isNew) return false;
    const bool isFromTickComputedAgain = event.Tick <= _lastTickBefore;
    shown->second = event.Tick;
    return isFromTickComputedAgain;
}

bool RepeatedEvents::IsRepeated(const SimKit::Event& event) {
    const SimKit::Frame* const frame = event.Game ? event.Game->FindFrame(false) : nullptr;
    return frame && IsRepeated(event, frame->Number());
}

}  // namespace Ostrels
