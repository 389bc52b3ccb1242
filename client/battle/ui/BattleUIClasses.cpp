/*
 * Enters the component classes of the battle's screens in the engine's class table, through one
 * helper that takes a whole list of types. The lists are grouped by screen or purpose for the
 * reader, and all of them go into the same table. A new component needs its header included above
 * and its name in one of the lists.
 */
#include "client/battle/ui/BattleUIClasses.h"

#include "client/battle/ui/BattleButtons.h"
#include "client/battle/ui/BattleEndUI.h"
#include "client/battle/ui/BattleMessages.h"
#include "client/battle/ui/BattleProfiles.h"
#include "client/battle/ui/BattleSwitchMenuUI.h"
#include "client/battle/ui/BattleUI.h"
#include "client/battle/ui/BattleUIController.h"
#include "client/battle/ui/ConditionIconUI.h"
#include "client/battle/ui/Emotes.h"
#include "client/battle/ui/GameGlossary.h"
#include "client/battle/ui/MonsterPanels.h"
#include "client/battle/ui/Spectating.h"
#include "client/battle/ui/StageUI.h"
#include "client/battle/ui/TurnOrder.h"
#include "client/battle/ui/messages/CenterMessageUI.h"
#include "engine/world/ClassTable.h"

namespace Ostrels {
namespace {

// The fold calls Add once for each type, from left to right: AddAll<BarUI, SpBarItem> adds BarUI
// and then SpBarItem. An empty list does nothing.
template <class... Classes>
void AddAll(Engine::ClassTable& classes) {
    (classes.Add<Classes>(), ...);
}

}  // namespace

void AddBattleUIComponents(Engine::ClassTable& classes) {
    AddAll<BattleUIController, BattleUI, UserUI, ActionMenuUI, DialogueBoxUI>(classes);
    AddAll<BattleSkillCardUI, SkillCardUI, AbilityIconUI, SkillCardAbilityIconInstance, SkillCardAbilityDescription>(
        classes);
    AddAll<SkillCardCooldownController, SkillCardDescription, SkillCardFrame, SkillCardRank>(classes);
    AddAll<BattleEndOfTurnButtonUI, PreviousButtonUI, SwitchButtonUI, BagButtonUI>(classes);
    // Bars are used by several screens; the switch menu, for one, has a BarUI for its timer and
    // one in each item.
    AddAll<BarUI, BarDiscreteUI, SpBarItem, CooldownBarsUI>(classes);
    AddAll<HideSequence, ConditionIconUI, GrayScaleEffect, MonsterElementUI, MonsterPortraitFaintUI>(classes);
    AddAll<BattleTopBarUI, MonsterUI, BenchMonsterUI, BattleProfilesUI, BattleProfileUI>(classes);
    AddAll<BattleSkillMessageControllerUI, BattleSkillMessageUI>(classes);
    AddAll<BattleSourceMessageControllerUI, BattleSourceMessageUI, CenterMessageUI>(classes);
    // The menu refers to its items as components of their own, so both classes are entered.
    AddAll<BattleSwitchMenuUI, BattleSwitchMenuItemUI>(classes);
    AddAll<EmoteControllerUI, EmotePreviewUI, EmoteUI, FeedbackButton>(classes);
    AddAll<BattleEndUI, BattleEndPortraits, BattleEndPostBattle, BattleEndPillar, BattleEndRewardItem>(classes);
    AddAll<GameGlossary, GlossaryTerm, GlossaryMenuUI>(classes);
    AddAll<BattleTurnOrderControllerUI, BattleTurnOrderMonsterUI>(classes);
    AddAll<BattleStageUI, BattleStageTooltipUI, StageMessageUI>(classes);
    AddAll<PerspectiveSelectionUI, StopSpectatingButtonUI, BattleEndSpectatorUI>(classes);
    AddAll<MonsterModelUI, SoundOnEnable>(classes);
}

}  // namespace Ostrels
