/*
 * Holds the parts and labels with which a card shows that its skill is usable or why it isn't. The
 * owner calls SetDefault when it has only the skill's data, and SetState when a battle supplies a
 * state and a reason.
 */
#pragma once
#include <string>

#include "engine/ui/Text.h"
#include "engine/world/SceneObject.h"

namespace Ostrels {

class SimFrame;
class SkillAsset;
struct BattleStepSourceData;
struct SkillInstance;

/// Says on a card why the skill can't be used.
class SkillCardDisableReason {
    ENGINE_RECORD(SkillCardDisableReason) {
        FIELD(_spContainer);
        FIELD(_cooldownContainer);
        FIELD(_cooldownNumber);
        FIELD(_disableGradient);
        FIELD(_basePower);
        FIELD(_disableReasonSp);
        FIELD(_disableReasonSpText1);
        FIELD(_disableReasonCooldown);
        FIELD(_disableReasonCooldownText1);
        FIELD(_disableReasonCooldownNumberText);
        FIELD(_disableReasonGeneric);
        FIELD(_disableReasonGenericText1);
    }

public:
    enum class State : int32_t { Default = 0, DisabledByCooldown = 1, DisabledBySP = 2, DisabledByGeneric = 3 };

    // `reason` matters only for DisabledByGeneric; the other states find their words or numbers
    // without it.
    void SetState(SimFrame& frame, State state, const SkillAsset& skill, const SkillInstance& skillInstance,
                  const BattleStepSourceData& reason);
    /// Nothing is in the way. `cooldown`: what the skill has, in turns.
    void SetDefault(int32_t cooldown);

private:
    using Part = Engine::Ref<Engine::SceneObject>;
    // Each may be unset: a missing part is skipped and the rest still change.
    Part _spContainer, _cooldownContainer, _cooldownNumber, _disableGradient, _basePower;
    Part _disableReasonSp, _disableReasonCooldown, _disableReasonGeneric;
    Engine::Ref<Engine::Text> _disableReasonSpText1, _disableReasonCooldownText1, _disableReasonCooldownNumberText;
    Engine::Ref<Engine::Text> _disableReasonGenericText1;
};

}  // namespace Ostrels
