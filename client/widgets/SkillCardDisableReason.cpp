/*
 * Switches the parts of a card that tell whether its skill can be used. SetState either falls back
 * to SetDefault or greys the card and shows one of three reasons: cooldown, SP or a generic one.
 * For the generic one DescribeCause turns the battle's reason into a translated sentence, with the
 * name of the status, accessory, stage or trait filled in.
 */
#include "client/widgets/SkillCardDisableReason.h"

#include "client/LocalizationKeys.h"
#include "simulation/rules/abilities/AbilityAssets.h"
#include "simulation/rules/battlefield/SimFrame.h"
#include "simulation/rules/effects/StatusUtils.h"

namespace Ostrels {
namespace {

void SetActive(const Engine::Ref<Engine::SceneObject>& part, bool active) {
    if (part) part->SetActive(active);
}

/// What an ability or a creature's state forbids the skill with, in words; empty for a cause without words.
std::string DescribeCause(SimFrame& frame, const SkillAsset& skill, const BattleStepSourceData& reason) {
    namespace Keys = LocalizationKeys;
    const auto say = [](const char* key, const char* placeholder, const std::string& name) {
        return Keys::GetBattleMessageTranslation(key, Keys::LocKeyValue{placeholder, name});
    };
    // Field() tells which member the reason holds, so each case may dereference the Try of that
    // same member without a check.
    switch (reason.Field()) {
        case BattleStepSourceData::STATUS: {
            const StatusInstance& status = *reason.Try<BattleStepSourceData::STATUS>();
            IStatusDefinition* definition = nullptr;
            // A status without a definition has no name to fill in, so it counts as a cause
            // without words.
            if (!StatusUtils::TryGetStatusDefinition(frame, status.StatusAsset, definition)) return {};
            const bool isCondition = definition->GetCategory() == StatusCategory::Condition;
            return say(isCondition ? "skill_disabled_condition" : "skill_disabled_volatile", "STATUS",
                       Keys::GetStatusTranslation(definition->Id()));
        }
        case BattleStepSourceData::ACCESSORY: {
            const auto* definition = reason.Try<BattleStepSourceData::ACCESSORY>()->GetDefinition(frame);
            return definition
                       ? say("skill_disabled_accessory", "ACCESSORY", Keys::GetAccessoryTranslation(definition->Id()))
                       : "";
        }
        case BattleStepSourceData::SKILL:
            // Only a skill that switches creatures has words for this cause; other categories give
            // an empty text.
            return skill.Category() == SkillCategory::Switch
                       ? Keys::GetBattleMessageTranslation("skill_disabled_bench_faint")
                       : "";
        case BattleStepSourceData::STAGE: {
            const auto* definition = reason.Try<BattleStepSourceData::STAGE>()->GetDefinition(frame);
            return definition ? say("skill_disabled_stage", "STAGE", Keys::GetStageTranslation(definition->Id())) : "";
        }
        case BattleStepSourceData::TRAIT: {
            const auto* definition = reason.Try<BattleStepSourceData::TRAIT>()->GetDefinition(frame);
            return definition ? say("skill_disabled_trait", "TRAIT", Keys::GetTraitTranslation(definition->Id())) : "";
        }
        default:
            return {};
    }
}

}  // namespace

void SkillCardDisableReason::SetDefault(int32_t cooldown) {
    for (const Part& part : {_disableGradient, _disableReasonSp, _disableReasonCooldown, _disableReasonGeneric})
        SetActive(part, false);
    SetActive(_spContainer, true);
    SetActive(_basePower, true);
    // A skill without a cooldown shows neither the container nor its number, rather than a 0.
    SetActive(_cooldownContainer, cooldown > 0);
    SetActive(_cooldownNumber, cooldown > 0);
}

void SkillCardDisableReason::SetState(SimFrame& frame, State state, const SkillAsset& skill,
                                      const SkillInstance& skillInstance, const BattleStepSourceData& reason) {
    // The default look takes the cooldown from the asset, while the cooldown reason below takes
    // its number from the skill instance.
    if (state == State::Default) return SetDefault(skill.CooldownTurns());
    SetActive(_basePower, false);
    SetActive(_disableGradient, true);
    const auto say = [](const Part& part, const Engine::Ref<Engine::Text>& label, const std::string& text) {
        SetActive(part, true);
        // An empty text leaves the label as it is, but the part around it is shown all the same.
        if (label && !text.empty()) label->SetText(text);
    };
    if (state == State::DisabledByCooldown) {
        say(_disableReasonCooldown, _disableReasonCooldownText1,
            LocalizationKeys::GetBattleMessageTranslation("skill_disabled_cooldown"));
        if (_disableReasonCooldownNumberText)
            _disableReasonCooldownNumberText->SetText(std::to_string(skillInstance.CooldownTurns));
    } else if (state == State::DisabledBySP) {
        say(_disableReasonSp, _disableReasonSpText1,
            LocalizationKeys::GetBattleMessageTranslation("skill_disabled_sp"));
    } else {
        // Each state not named above ends here, and only here are the frame and the reason read.
        say(_disableReasonGeneric, _disableReasonGenericText1, DescribeCause(frame, skill, reason));
    }
}

}  // namespace Ostrels
