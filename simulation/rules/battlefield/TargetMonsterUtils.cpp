/*
 * Builds lists of creatures that pass a filter, shuffles them, and answers small questions about
 * entities and chance. The list functions differ in where their candidates come from, and test
 * them with Filter::IsValid. The lists live in the frame and are handled as references that must
 * be resolved before use. The random functions draw from the frame's generator, so a changed
 * number or order of draws changes the later ones too.
 */
#include "simulation/rules/battlefield/TargetMonsterUtils.h"

#include "simulation/rules/battlefield/BattleSlotsUtils.h"

namespace Ostrels {

bool TargetMonsterUtils::Filter::IsValid(SimFrame& f, const BattleMonster& monster) const {
    const bool onBattle = f.Has<OnBattle>(monster.EntityRef);
    // An empty reference passes both tests, which is how an unset field of the filter drops out.
    const auto only = [](EntityRef wanted, EntityRef actual) { return !wanted || wanted == actual; };
    const auto exclude = [](EntityRef unwanted, EntityRef actual) { return !unwanted || unwanted != actual; };
    // The two flags act on separate groups: IncludeBenched lets in creatures off the field,
    // ExcludeOnBattle shuts out those on it. Setting both leaves just the benched ones.
    return !(Flags == FlagFilter::Alive && monster.Faint()) && (onBattle ? !ExcludeOnBattle : IncludeBenched) &&
           only(OnlyBattlePlayerRef, monster.BattlePlayerRef) && only(OnlyBattleTeamRef, monster.BattleTeamRef) &&
           exclude(ExcludeBattlePlayerRef, monster.BattlePlayerRef) &&
           exclude(ExcludeBattleTeamRef, monster.BattleTeamRef) && exclude(ExcludeEntityRef, monster.EntityRef);
}

void TargetMonsterUtils::AddIfValid(SimFrame& f, ListPtr<EntityRef> list, EntityRef entityRef, const Filter& filter) {
    const BattleMonster* monster = f.Get<BattleMonster>(entityRef);
    // An entity that is no creature is skipped silently, so mixed lists can be passed in.
    if (monster && filter.IsValid(f, *monster)) f.Resolve(list).Add(entityRef);
}

ListPtr<EntityRef> TargetMonsterUtils::GetMonsterTargetList(SimFrame& f, const Filter& filter) {
    const ListPtr<EntityRef> list = f.AllocateList<EntityRef>();
    for (auto [monsterRef, monster] : f.Each<BattleMonster>())
        if (filter.IsValid(f, *monster)) f.Resolve(list).Add(monsterRef);
    return list;
}

// The result holds one entry or none.
ListPtr<EntityRef> TargetMonsterUtils::GetMonsterTargetList(SimFrame& f, EntityRef entityRef, const Filter& filter) {
    const ListPtr<EntityRef> list = f.AllocateList<EntityRef>();
    AddIfValid(f, list, entityRef, filter);
    return list;
}

ListPtr<EntityRef> TargetMonsterUtils::GetMonsterTargetList(SimFrame& f, ListPtr<uint8_t> slotIds,
                                                            const Filter& filter) {
    const ListPtr<EntityRef> list = f.AllocateList<EntityRef>();
    EntityRef monsterRef;
    // Slots without a creature are skipped. The order of the slots is kept, and a slot named twice
    // adds its creature twice.
    for (const uint8_t slotId : f.Resolve(slotIds))
        if (BattleSlotsUtils::TryGetMonsterRef(f, slotId, monsterRef)) AddIfValid(f, list, monsterRef, filter);
    return list;
}

ListPtr<EntityRef> TargetMonsterUtils::GetMonsterTargetList(SimFrame& f, ListPtr<EntityRef> targets,
                                                            const Filter& filter) {
    const ListPtr<EntityRef> list = f.AllocateList<EntityRef>();
    for (const EntityRef target : f.Resolve(targets)) AddIfValid(f, list, target, filter);
    return list;
}

void TargetMonsterUtils::Shuffle(SimFrame& f, ListPtr<EntityRef> reference) {
    const List<EntityRef> list = f.Resolve(reference);
    // Swaps each place from the end with a random one at or before it. Three entries draw from 0
    // to 2, then from 0 to 1; a list of none or one draws nothing. The upper bound is exclusive,
    // hence i + 1, which lets an entry stay where it is.
    for (int i = list.Count() - 1; i > 0; --i) std::swap(list[i], list[f.RNG().Next(0, i + 1)]);
}

bool EntityUtils::IsValidMonster(SimFrame& f, EntityRef entityRef) {
    const BattleMonster* monster = f.Get<BattleMonster>(entityRef);
    return monster && !monster->Faint();
}

// The creature is looked for before the tamer, and anything else gives an empty reference. Put
// into a filter, an empty reference lifts the condition instead of matching nothing, so check it
// first.
EntityRef EntityUtils::GetTeamRef(SimFrame& f, EntityRef entityRef) {
    if (const BattleMonster* monster = f.Get<BattleMonster>(entityRef)) return monster->BattleTeamRef;
    const BattleTamer* tamer = f.Get<BattleTamer>(entityRef);
    return tamer ? tamer->BattleTeamRef : EntityRef{};
}

EntityRef EntityUtils::GetPlayerRef(SimFrame& f, EntityRef entityRef) {
    if (const BattleMonster* monster = f.Get<BattleMonster>(entityRef)) return monster->BattlePlayerRef;
    const BattleTamer* tamer = f.Get<BattleTamer>(entityRef);
    return tamer ? tamer->BattlePlayerRef : EntityRef{};
}

bool RandomUtils::Probability(SimFrame& f, FP chance) {
    // The draw lies between 1 and 100, both included. A chance of 0 therefore always fails, and
    // one of 100 or more always succeeds.
    return f.RNG().NextInclusive(FP(1), FP(100)) <= Clamp(chance, FP(0), FP(100));
}

}  // namespace Ostrels
