#pragma once
#include "simulation/rules/battlefield/SimFrame.h"

// What abilities do to one creature at once. The steps do the same when their timeline says so.
namespace Ostrels {

// Amounts of HP and SP. Each kind also names its steps' state and timeline suffix.
struct DamageAmount {
    using State = BattleStepDealDamageState;
    static constexpr std::string_view Suffix = "damage";
    static void Give(SimFrame& f, EntityRef stepRef, EntityRef target, uint16_t amount,
                     const BattleStepSourceData& source);
};
struct RecoverHpAmount {
    using State = BattleStepHealState;
    static constexpr std::string_view Suffix = "recover_hp";
    // The target's abilities may change the amount. A fainted creature isn't healed.
    static void Give(SimFrame& f, EntityRef stepRef, EntityRef target, uint16_t amount,
                     const BattleStepSourceData& source);
};
struct RecoverSpAmount {
    using State = BattleStepRecoverSp;
    static constexpr std::string_view Suffix = "recover_sp";
    // Up to what the turn allows.
    static void Give(SimFrame& f, EntityRef stepRef, EntityRef target, uint16_t amount,
                     const BattleStepSourceData& source);
};
struct RemoveHpAmount {
    using State = BattleStepRemoveHpState;
    static constexpr std::string_view Suffix = "remove_hp";
    static void Give(SimFrame& f, EntityRef stepRef, EntityRef target, uint16_t amount,
                     const BattleStepSourceData& source);
};
struct RemoveSpAmount {
    using State = BattleStepRemoveSpState;
    static constexpr std::string_view Suffix = "remove_sp";
    static void Give(SimFrame& f, EntityRef stepRef, EntityRef target, uint16_t amount,
                     const BattleStepSourceData& source);
};

namespace Effects {

// Of all skills of the creature, by that many turns.
void ModifySkillsCooldowns(SimFrame& f, EntityRef target, int turns);

// False when the creature is immune or there is no such status. Reactions add their steps under stepRef.
bool AddStatus(SimFrame& f, EntityRef stepRef, EntityRef target, BaseDataAssetRef statusType, uint8_t turnDuration,
               const BattleStepSourceData& source);
void RemoveStatus(SimFrame& f, EntityRef target, BaseDataAssetRef statusType, uint8_t statusId,
                  const BattleStepSourceData& source);
void RemoveBoosts(SimFrame& f, EntityRef target, const BattleStepSourceData& source);
void DisableAccessory(SimFrame& f, EntityRef target, const AccessoryInstance& accessory);

}  // namespace Effects

// The step classes, by the kind of effect.
struct StepClass;
std::span<const StepClass> AmountSteps();
std::span<const StepClass> OutcomeSteps();
std::span<const StepClass> StatusSteps();
std::span<const StepClass> BoostSteps();
std::span<const StepClass> AccessorySteps();
std::span<const StepClass> TamerSteps();
std::span<const StepClass> SkillSteps();

}  // namespace Ostrels
