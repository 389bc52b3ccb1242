#pragma once
#include "simulation/kit/FixedPoint.h"
#include "simulation/rules/battlefield/SimFrame.h"

namespace Ostrels {

// What a step that an ability starts says about its timeline: the one of the ability's holder with that suffix.
inline TimelineStepState StepHeader(SimFrame& f, const BattleStepSourceData& container, std::string_view suffix) {
    TimelineStepState state;
    state.SourceData = container;
    if (!suffix.empty()) state.TimelineName = container.GetTimelineName(f, suffix);
    return state;
}

// The same, but a skill isn't shown as the cause of what it does itself.
inline TimelineStepState SkillStepHeader(SimFrame& f, const BattleStepSourceData& container, std::string_view suffix) {
    TimelineStepState state = StepHeader(f, container, suffix);
    state.PreventSendSource = container.Field() == BattleStepSourceData::SKILL;
    return state;
}

// An amount of HP or SP. What is out of range is cut, not wrapped: a negative heal must not become a full one.
constexpr uint16_t ToAmount(int value) {
    return static_cast<uint16_t>(Clamp(value, 0, 65535));
}

}  // namespace Ostrels
