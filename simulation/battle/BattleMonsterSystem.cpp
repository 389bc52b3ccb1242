#include "simulation/battle/BattleSystems.h"
#include "simulation/battle/FlowSteps.h"
#include "simulation/battle/abilities/AbilityAssets.h"

namespace Ostrels {

namespace {

// Whether anything came out otherwise than before.
bool UpdateCache(SimFrame& f, BattleMonster& monster, BattleMonsterCache& cache) {
    const List<BaseDataAssetRef> elements = f.Resolve(cache.Elements);
    elements.Clear();
    for (const BaseDataAssetRef element : f.Resolve(monster.Elements)) elements.Add(element);

    const auto stat = [&](StatType type, int lowest = 0) {
        return static_cast<uint16_t>(
            Clamp(monster.GetStatsFiltered(f, type, false, AbilityFilter::All), lowest, int{UINT16_MAX}));
    };
    const BattleMonsterCache previous = cache;
    cache.HpMax = stat(StatType::HP, 1);
    cache.SpMax = stat(StatType::SP);
    cache.SpCurrent = stat(StatType::SP);  // asked twice: each time counts as a use
    cache.AttackCurrent = stat(StatType::Attack);
    cache.DefenseCurrent = stat(StatType::Defense);
    cache.SpeedCurrent = stat(StatType::Speed);
    cache.FirstTimeCalculated = true;
    cache.SpCurrent = std::min(cache.SpCurrent, static_cast<uint16_t>(monster.GetSpLimit(f)));

    // A maximum that grows takes the current value along, but wakes nobody up.
    const bool standing = !monster.Faint();
    if (standing && cache.HpMax > previous.HpMax)
        monster.ModifyHealth(f, cache.HpMax - previous.HpMax, {}, !previous.FirstTimeCalculated);
    if (standing && cache.SpMax > previous.SpMax) monster.ModifySP(f, cache.SpMax - previous.SpMax);
    cache.HpSeen = monster.HP.InternalValue;
    cache.SpSeen = monster.CurrentSP.InternalValue;

    const auto values = [](const BattleMonsterCache& c) {
        return std::tuple(c.HpMax, c.SpMax, c.SpCurrent, c.AttackCurrent, c.DefenseCurrent, c.SpeedCurrent,
                          bool(c.FirstTimeCalculated));
    };
    return values(cache) != values(previous);
}

// Stats follow from the abilities in force, whose conditions may look at the turn and at the HP, SP and stats of
// creatures. While all of these stay as they are, asking again would give the same, and uses of stat abilities aren't
// counted.
void UpdateStats(SimFrame& f) {
    const int turn = f.GetOrAddSingleton<BattleState>()->Turn;
    auto* index = f.GetSingleton<AbilitiesCache>();
    bool settled = index && index->StatsSettled && index->StatsTurn == turn;
    if (settled)
        for (auto [monsterRef, cache, monster] : f.Each<BattleMonsterCache, BattleMonster>())
            settled = settled && cache->HpSeen == monster->HP.InternalValue &&
                      cache->SpSeen == monster->CurrentSP.InternalValue;
    if (settled) return;

    bool changed = false;
    for (auto [monsterRef, cache, monster] : f.Each<BattleMonsterCache, BattleMonster>())
        changed |= UpdateCache(f, *monster, *cache);
    if (!index) return;
    index->StatsSettled = !changed && !index->StatsUnsteady;
    index->StatsTurn = turn;
}

}  // namespace

void BattleMonsterSystem::Update(SimFrame& f) {
    UpdateStats(f);

    const ListPtr<TurnAction> order = f.AllocateList<TurnAction>();
    StepCalculateAndProcessSkillOrder::ReOrderList(f, order);
    f.Free(order);
}

void BattleMonsterSystem::OnEndOfTurn(SimFrame& f, EntityRef) {
    for (auto [monsterRef, monster] : f.Each<BattleMonster>()) {
        for (SkillInstance& skill : f.Resolve(monster->Skills))
            if (SkillAsset* definition = skill.GetSkillDefinition(f)) definition->OnEndOfTurn(f, skill);
        f.Remove<AttackTaken>(monsterRef);
    }
}

}  // namespace Ostrels
