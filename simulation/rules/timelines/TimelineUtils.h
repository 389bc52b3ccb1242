#pragma once
#include "simulation/rules/battlefield/SimFrame.h"

namespace Ostrels {

struct SimTimelineAsset;

namespace TimelineUtils {

// Whom a timeline is played by and on. The collections may be none; they stay the caller's.
struct InitParams {
    FixedString64 Name;
    EntityRef SourceMonster;
    ListPtr<uint8_t> SlotTargets;  // battle slots, whose creatures come before the ones named
    ListPtr<EntityRef> MonsterTargets;
    DictPtr<FixedString64, uint8_t> LoopsInfo;  // loop id to number of loops
    BattleStepSourceData SourceData;
};

bool TryGetAsset(SimFrame& f, const FixedString64& name, const SimTimelineAsset*& timeline);
// Starts a timeline on an entity of its own, which lives as long as it plays. None when no timeline has the name.
EntityRef AddTimeline(SimFrame& f, const InitParams& params);
// Starts the timeline that a step's state names, or else the fallback, and keeps it in the state.
bool AddStepTimeline(SimFrame& f, TimelineStepState& state, std::string_view fallbackName, InitParams& params);

}  // namespace TimelineUtils
}  // namespace Ostrels
