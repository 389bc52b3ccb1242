/*
 * Enters the component classes of the battle scene and of creatures in the engine's class table,
 * one Add for each class. The includes bring in the classes, a small variadic helper turns each
 * list into single calls, and the public function passes it the lists in turn.
 */
#include "client/battle/view/ViewClasses.h"

#include "client/battle/creatures/MonsterBoosts.h"
#include "client/battle/creatures/MonsterHighlights.h"
#include "client/battle/creatures/MonsterModel.h"
#include "client/battle/creatures/MonsterQueuedSkillCards.h"
#include "client/battle/creatures/MonsterStatuses.h"
#include "client/battle/creatures/MonsterView.h"
#include "client/battle/creatures/TargetingController.h"
#include "client/battle/view/BattleMusic.h"
#include "client/battle/view/BattleScenario.h"
#include "client/battle/view/BattleViewController.h"
#include "client/battle/view/CustomEntityViewUpdater.h"
#include "client/battle/view/EntityViewModule.h"
#include "client/battle/view/GameplayAnalytics.h"
#include "client/battle/view/SmallComponents.h"
#include "client/widgets/TamerModelUI.h"
#include "engine/world/ClassTable.h"

namespace Ostrels {

namespace {

// The fold over the comma operator calls Add once for each class, from left to right. AddAll<A, B>
// is Add<A>() and then Add<B>().
template <class... Classes>
void AddAll(Engine::ClassTable& classes) {
    (classes.Add<Classes>(), ...);
}

}  // namespace

// A component that templates are to use needs its place in one of these lists. The division into
// calls is for reading only; one long list would make the same calls in the same order.
void AddBattleViewComponents(Engine::ClassTable& classes) {
    AddAll<BattleViewController, Client::BattleSlot, BattleScenario, BattleMusic, TouchMonsterUIBlocker,
           GameplayAnalytics>(classes);
    AddAll<EntityViewModule, CustomEntityViewUpdater, MonsterView, SimSkeletonAnimator>(classes);
    AddAll<MonsterModel, MonsterCameraBounds, MonsterMaterial, TamerModelUI>(classes);
    AddAll<MonsterHighlight, MonsterSelect, MonsterTeamMark, MonsterTargetHighlight, MonsterDefeated>(classes);
    AddAll<MonsterBoost, MonsterBoostsController>(classes);
    AddAll<MonsterConditionView, MonsterConditionIcon, MonsterConditionController>(classes);
    AddAll<MonsterVolatileView, MonsterVolatileController>(classes);
    AddAll<MonsterQueuedSkillCard, MonsterQueuedSkillCardsController>(classes);
    AddAll<TargetPreviewView, TargetingController>(classes);
    AddAll<Billboard, KeepRotation, FloatingUIElement>(classes);
}

}  // namespace Ostrels
