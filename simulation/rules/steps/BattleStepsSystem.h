#pragma once
#include "simulation/rules/battlefield/SimFrame.h"

namespace Ostrels {

// Gives each root step its turn.
class BattleStepsSystem final : public SimSystem, public ISignalOnTimelineEvent {
public:
    void Update(SimFrame& f) override;
    void OnTimelineEvent(SimFrame& f, EntityRef timelineRef, const FixedString64& eventName) override;
};

}  // namespace Ostrels
