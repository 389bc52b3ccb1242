#include "simulation/data/DataAssets.h"
#include "simulation/rules/abilities/AbilityAssets.h"
#include "simulation/rules/abilities/AbilityUtils.h"
#include "simulation/rules/battlefield/SimFrame.h"
#include "simulation/rules/effects/StatusUtils.h"

namespace Ostrels {

namespace {

// The creature system gives every creature a cache; one without it answers with its base values.
BattleMonsterCache CacheOf(SimFrame& f, const BattleMonster& monster) {
    if (const BattleMonsterCache* cache = f.Get<BattleMonsterCache>(monster.EntityRef)) return *cache;
    BattleMonsterCache base;
    base.AttackCurrent = monster.Attack;
    base.DefenseCurrent = monster.Defense;
    base.SpeedCurrent = monster.Speed;
    base.HpMax = monster.HP.InternalMaxValue;
    base.SpMax = monster.SP.InternalMaxValue;
    return base;
}

int PercentOf(int maximum, int percent) {
    return (FP(percent) * FP(maximum) / FP(100)).FloorToInt();
}

ElementAsset* ElementAt(SimFrame& f, ListPtr<BaseDataAssetRef> elements, int index) {
    const List<BaseDataAssetRef> list = f.Resolve(elements);
    return index < list.Count() ? f.FindAsset<ElementAsset>(list[index].Id) : nullptr;
}

bool ContainsElement(SimFrame& f, ListPtr<BaseDataAssetRef> elements, std::string_view id) {
    for (int i = 0; i < f.Resolve(elements).Count(); ++i) {
        const ElementAsset* element = ElementAt(f, elements, i);
        if (element && element->Id() == id) return true;
    }
    return false;
}

int SlotOfSkill(SimFrame& f, const BattleMonster& monster, std::string_view id) {
    const List<SkillInstance> skills = f.Resolve(monster.Skills);
    for (int slot = 0; slot < skills.Count(); ++slot) {
        const SkillAsset* skill = skills[slot].GetSkillDefinition(f);
        if (skill && skill->Id() == id) return slot;
    }
    return 255;
}

// Somebody must be left to come in when all slots of the team are taken.
bool HasMonsterToSwitch(SimFrame& f, const BattleMonster& monster) {
    int alive = 0;
    for (auto [monsterRef, other] : f.Each<BattleMonster>())
        alive += other->BattlePlayerRef == monster.BattlePlayerRef && !other->Faint();
    const BattleTeam* team = f.Get<BattleTeam>(monster.BattleTeamRef);
    return alive >= 1 + (team ? f.Resolve(team->Slots).Count() : 0);
}

}  // namespace

int BattleMonster::GetHP(SimFrame&) const {
    return HP.InternalValue;
}
int BattleMonster::GetSP(SimFrame&) const {
    return CurrentSP.InternalValue;
}
int BattleMonster::GetAttack(SimFrame& f) const {
    return CacheOf(f, *this).AttackCurrent;
}
int BattleMonster::GetDefense(SimFrame& f) const {
    return CacheOf(f, *this).DefenseCurrent;
}
int BattleMonster::GetSpeed(SimFrame& f) const {
    return CacheOf(f, *this).SpeedCurrent;
}
int BattleMonster::GetMaxHP(SimFrame& f) const {
    return CacheOf(f, *this).HpMax;
}
int BattleMonster::GetMaxSP(SimFrame& f) const {
    return CacheOf(f, *this).SpMax;
}
int BattleMonster::GetMaxHP(SimFrame& f, uint16_t percent) const {
    return PercentOf(GetMaxHP(f), percent);
}
int BattleMonster::GetMaxSP(SimFrame& f, int percent) const {
    return PercentOf(GetMaxSP(f), percent);
}

int BattleMonster::GetStatsFiltered(SimFrame& f, StatType statType, bool readOnly, AbilityFilter filter) const {
    return AbilityUtils::OnMonsterCalculateStat(f, statType, EntityRef, readOnly, filter);
}

int BattleMonster::GetSpLimit(SimFrame& f) const {
    const BattleState* state = f.GetSingleton<BattleState>();
    if (!state) return 0;
    const int maximum = GetMaxSP(f);
    return static_cast<uint16_t>(std::min(maximum, state->Turn + maximum / 2 + 1));
}

int BattleMonster::GetBoost(SimFrame& f, StatType boostType) const {
    const Boost* boost = f.Get<Boost>(EntityRef);
    return boost ? boost->GetTotalBoost(f, boostType) : 0;
}

bool BattleMonster::IsImmuneToStatus(SimFrame& f, const StatusInstance& status, bool readOnly,
                                     AbilityFilter filter) const {
    BattleStepSourceData source;
    if (AbilityUtils::OnMonsterStatusImmune(f, status, EntityRef, source, readOnly, filter)) return true;
    IStatusDefinition* definition;
    const ElementAsset* element = GetPrimaryElement(f);
    return element && StatusUtils::TryGetStatusDefinition(f, status.StatusAsset, definition) &&
           element->IsImmuneToStatus(definition->Id());
}

ElementAsset* BattleMonster::GetPrimaryElement(SimFrame& f) const {
    return ElementAt(f, Elements, 0);
}
ElementAsset* BattleMonster::GetSecondaryElement(SimFrame& f) const {
    return ElementAt(f, Elements, 1);
}
bool BattleMonster::HasElement(SimFrame& f, std::string_view elementType) const {
    return ContainsElement(f, Elements, elementType);
}
bool BattleMonsterCache::HasElement(SimFrame& f, std::string_view element) const {
    return ContainsElement(f, Elements, element);
}

bool BattleMonster::CanSwitch(SimFrame& f, bool readOnly) const {
    uint8_t slot;
    BattleStepSourceData reason;
    return !Faint() && f.Has<OnBattle>(EntityRef) && TryGetSkillSlot(f, "card_switch", slot) &&
           CanUseSkill(f, slot, readOnly, reason);
}

bool BattleMonster::CanUseSkill(SimFrame& f, int slot, bool readOnly, BattleStepSourceData& sourceData) const {
    sourceData = {};
    SkillInstance instance;
    if (!TryGetSkillInstance(f, slot, instance)) return false;
    SkillAsset* skill = instance.GetSkillDefinition(f);
    if (!skill) return false;
    if (!AbilityUtils::OnCanUseSkill(f, instance, EntityRef, sourceData, readOnly, AbilityFilter::All)) return false;
    if ((skill->Category() == SkillCategory::Switch && !HasMonsterToSwitch(f, *this)) ||
        skill->GetSPCost(f, instance, readOnly, AbilityFilter::All) > CurrentSP.InternalValue ||
        instance.IsOnCooldown(f, EntityRef)) {
        sourceData = instance.GetSourceData();
        return false;
    }
    return true;
}

bool BattleMonster::CanUseAnySkill(SimFrame& f, bool readOnly) const {
    // Every slot is asked, so that the passive abilities consulted count as used however the answers fall.
    bool any = false;
    BattleStepSourceData reason;
    for (int slot = 0; slot < f.Resolve(Skills).Count(); ++slot) any |= CanUseSkill(f, slot, readOnly, reason);
    return any;
}

bool BattleMonster::AnyActionQueued(SimFrame& f) const {
    for (auto [actionRef, action] : f.Each<ActionQueued>())
        if (action->MonsterRef == EntityRef) return true;
    return false;
}

bool BattleMonster::TryGetSkillSlot(SimFrame& f, std::string_view id, uint8_t& slotId) const {
    slotId = static_cast<uint8_t>(SlotOfSkill(f, *this, id));
    return slotId != 255;
}

bool BattleMonster::TryGetSkill(SimFrame& f, int slot, SkillAsset*& skill) const {
    SkillInstance* instance;
    const bool found = TryGetSkillInstancePtr(f, slot, instance);
    skill = found ? instance->GetSkillDefinition(f) : nullptr;
    return found;
}

bool BattleMonster::TryGetSkillInstance(SimFrame& f, int slot, SkillInstance& skill) const {
    SkillInstance* instance;
    const bool found = TryGetSkillInstancePtr(f, slot, instance);
    skill = found ? *instance : SkillInstance{};
    return found;
}

bool BattleMonster::TryGetSkillInstance(SimFrame& f, std::string_view skillId, SkillInstance& skill) const {
    return TryGetSkillInstance(f, SlotOfSkill(f, *this, skillId), skill);
}

bool BattleMonster::TryGetSkillInstancePtr(SimFrame& f, int slot, SkillInstance*& skill) const {
    const List<SkillInstance> skills = f.Resolve(Skills);
    skill = slot >= 0 && slot < skills.Count() ? &skills[slot] : nullptr;
    return skill != nullptr;
}

bool BattleMonster::IsOnSameTeam(SimFrame& f, SimKit::EntityRef target) const {
    const BattleMonster* other = f.Get<BattleMonster>(target);
    return other && other->BattleTeamRef == BattleTeamRef;
}

bool BattleMonster::IsAlly(SimFrame& f, SimKit::EntityRef target) const {
    return target != EntityRef && IsOnSameTeam(f, target);
}

bool BattleMonster::IsEnemy(SimFrame& f, SimKit::EntityRef target) const {
    const BattleMonster* other = f.Get<BattleMonster>(target);
    return other && other->BattleTeamRef != BattleTeamRef;
}

PlayerRef BattleMonster::GetSimPlayer(SimFrame& f) const {
    const BattlePlayer* player = f.Get<BattlePlayer>(BattlePlayerRef);
    return player ? player->SimPlayerRef : PlayerRef{};
}

void BattleMonster::ModifyHealth(SimFrame& f, int amount, const BattleStepSourceData& sourceData, bool sendEvent) {
    HP.InternalValue = static_cast<uint16_t>(Clamp(HP.InternalValue + amount, 0, GetMaxHP(f)));
    if (sendEvent) f.Events.OnModifyMonsterHealth(EntityRef, amount, sourceData);
    if (HP.InternalValue == 0) CurrentSP.InternalValue = 0;
}

void BattleMonster::Defeat(SimFrame&) {
    HP.InternalValue = 0;
    CurrentSP.InternalValue = 0;
}

void BattleMonster::ModifySP(SimFrame& f, int amount) {
    const int wanted = std::min(CurrentSP.InternalValue + amount, GetSpLimit(f));
    CurrentSP.InternalValue = static_cast<uint16_t>(Clamp(wanted, 0, GetMaxSP(f)));
}

void BattleMonster::RecoverFullMana(SimFrame& f) {
    ModifySP(f, GetMaxSP(f));
}

void BattleMonster::Free(SimFrame& f) {
    for (SkillInstance& skill : f.Resolve(Skills)) skill.Free(f);
}

}  // namespace Ostrels
