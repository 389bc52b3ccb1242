#include "simulation/battle/BattleSystems.h"
#include "simulation/battle/FlowSteps.h"
#include "simulation/battle/abilities/AbilityAssets.h"

namespace Ostrels {

namespace {

void UpdateCache(SimFrame& f, BattleMonster& monster, BattleMonsterCache& cache) {
    const List<BaseDataAssetRef> elements = f.Resolve(cache.Elements);
    elements.Clear();
    for (const BaseDataAssetRef element : f.Resolve(monster.Elements)) elements.Add(element);

    const auto stat = [&](StatType type) {
        return static_cast<uint16_t>(monster.GetStatsFiltered(f, type, false, AbilityFilter::All));
    };
    const BattleMonsterCache previous = cache;
    cache.HpMax = stat(StatType::HP);
    cache.SpMax = stat(StatType::SP);
    cache.SpCurrent = stat(StatType::SP);  // asked twice: each time counts as a use
    cache.AttackCurrent = stat(StatType::Attack);
    cache.DefenseCurrent = stat(StatType::Defense);
    cache.SpeedCurrent = stat(StatType::Speed);
    cache.FirstTimeCalculated = true;
    cache.SpCurrent = std::min(cache.SpCurrent, static_cast<uint16_t>(monster.GetSpLimit(f)));

    // A maximum that grows takes the current value along.
    if (cache.HpMax > previous.HpMax)
        monster.ModifyHealth(f, cache.HpMax - previous.HpMax, {}, !previous.FirstTimeCalculated);
    if (cache.SpMax > previous.SpMax) monster.ModifySP(f, cache.SpMax - previous.SpMax);
}

}  // namespace

void BattleMonsterSystem::Update(SimFrame& f) {
    f.GetOrAddSingleton<BattleState>();  // its entity also counts the uses of abilities in the whole battle
    for (auto [monsterRef, cache, monster] : f.Each<BattleMonsterCache, BattleMonster>()) UpdateCache(f, *monster, *cache);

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
