#pragma once
#include "simulation/rules/battlefield/SimFrame.h"

namespace Ostrels {

// Lists of creatures as effects and rules need them. Every list returned is new and is the caller's to free.
namespace TargetMonsterUtils {

enum class FlagFilter : int32_t { None = 0, Alive = 2 };

constexpr bool ContainsFlag(int bitmask, int flag) {
    return bitmask != 0 && (bitmask & flag) == flag;
}

// An empty reference sets no condition. The default passes the creatures in battle, fainted or not.
struct Filter {
    FlagFilter Flags = FlagFilter::None;
    EntityRef OnlyBattleTeamRef;
    EntityRef ExcludeBattleTeamRef;
    EntityRef OnlyBattlePlayerRef;
    EntityRef ExcludeBattlePlayerRef;
    bool IncludeBenched = false;
    bool ExcludeOnBattle = false;
    EntityRef ExcludeEntityRef;

    bool IsValid(SimFrame& f, const BattleMonster& monster) const;
};
inline constexpr Filter AliveFilter{FlagFilter::Alive, {}, {}, {}, {}, false, false, {}};

ListPtr<EntityRef> GetMonsterTargetList(SimFrame& f, const Filter& filter);  // of all creatures
ListPtr<EntityRef> GetMonsterTargetList(SimFrame& f, EntityRef entityRef, const Filter& filter);
ListPtr<EntityRef> GetMonsterTargetList(SimFrame& f, ListPtr<uint8_t> slotIds, const Filter& filter);
ListPtr<EntityRef> GetMonsterTargetList(SimFrame& f, ListPtr<EntityRef> targets, const Filter& filter);

// Appends the entity when it is a creature that passes the filter.
void AddIfValid(SimFrame& f, ListPtr<EntityRef> list, EntityRef entityRef, const Filter& filter);

// The keys of a dictionary.
template <class T>
ListPtr<EntityRef> GetMonsterTargetList(SimFrame& f, DictPtr<EntityRef, T> targets, const Filter& filter) {
    const ListPtr<EntityRef> list = f.AllocateList<EntityRef>();
    for (const auto& entry : f.Resolve(targets)) AddIfValid(f, list, entry.Key, filter);
    return list;
}

void Shuffle(SimFrame& f, ListPtr<EntityRef> list);

}  // namespace TargetMonsterUtils

namespace EntityUtils {

bool IsValidMonster(SimFrame& f, EntityRef entityRef);  // a creature that has not fainted
// Of a creature or a tamer.
EntityRef GetTeamRef(SimFrame& f, EntityRef entityRef);
EntityRef GetPlayerRef(SimFrame& f, EntityRef entityRef);

}  // namespace EntityUtils

namespace RandomUtils {

// A chance in percent. Draws one number whatever the chance.
bool Probability(SimFrame& f, FP chance);

}  // namespace RandomUtils

namespace IdUtils {

// An id that no instance of the list has, from 1 to 253; 0 when all are taken.
template <class T>
uint8_t GetUniqueId(SimFrame& f, List<T> instances) {
    bool taken[256] = {};
    int free = 253;
    for (const T& instance : instances) {
        free -= instance.Id >= 1 && instance.Id <= 253 && !taken[instance.Id];
        taken[instance.Id] = true;
    }
    if (free == 0) return 0;
    for (;;) {
        const int id = f.RNG().Next(1, 254);
        if (!taken[id]) return static_cast<uint8_t>(id);
    }
}

}  // namespace IdUtils
}  // namespace Ostrels
