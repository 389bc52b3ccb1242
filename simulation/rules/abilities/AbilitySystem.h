#pragma once
#include "simulation/rules/battlefield/SimFrame.h"

namespace Ostrels {

// Keeps the index of abilities, and frees what is known about their uses when their holders go.
class AbilitySystem final : public SimSystem,
                            public ReactsToRemoved<AbilitiesCache>,
                            public ReactsToRemoved<Accessories>,
                            public ReactsToRemoved<BattleMonster>,
                            public ReactsToRemoved<BattleStage>,
                            public ReactsToRemoved<BattleTamer>,
                            public ReactsToRemoved<ConditionStatus>,
                            public ReactsToRemoved<Trait>,
                            public ReactsToRemoved<VolatileStatuses> {
public:
    void Update(SimFrame& f) override;

    void OnRemoved(Frame& frame, EntityRef entity, AbilitiesCache& cache) override;
    void OnRemoved(Frame& frame, EntityRef entity, Accessories& accessories) override;
    void OnRemoved(Frame& frame, EntityRef entity, BattleMonster& monster) override;
    void OnRemoved(Frame& frame, EntityRef entity, BattleStage& stage) override;
    void OnRemoved(Frame& frame, EntityRef entity, BattleTamer& tamer) override;
    void OnRemoved(Frame& frame, EntityRef entity, ConditionStatus& condition) override;
    void OnRemoved(Frame& frame, EntityRef entity, Trait& trait) override;
    void OnRemoved(Frame& frame, EntityRef entity, VolatileStatuses& statuses) override;
};

}  // namespace Ostrels
