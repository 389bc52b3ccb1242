#include "simulation/rules/battlefield/SimFrame.h"

// Questions about players and teams.
namespace Ostrels {

namespace {

template <class Matches>
int CountMonsters(SimFrame& f, const BattlePlayer& player, Matches&& matches) {
    int count = 0;
    for (const EntityRef monsterRef : f.Resolve(player.Monsters))
        if (const BattleMonster* monster = f.Get<BattleMonster>(monsterRef)) count += matches(*monster);
    return count;
}

template <class Visit>
void ForEachPlayerOfTeam(SimFrame& f, EntityRef teamRef, Visit&& visit) {
    for (auto [playerRef, player] : f.Each<BattlePlayer>())
        if (player->TeamRef == teamRef) visit(playerRef, *player);
}

}  // namespace

bool BattlePlayer::HasValidMonsterInBench(SimFrame& f, int& count) const {
    count = CountMonsters(f, *this, [&](const BattleMonster& monster) {
        return !monster.Faint() && !f.Has<OnBattle>(monster.EntityRef);
    });
    return count > 0;
}

bool BattlePlayer::TryGetMonsterInBenchIndex(SimFrame& f, int benchIndex, EntityRef& monsterRef) const {
    for (const EntityRef candidateRef : f.Resolve(Monsters)) {
        const BattleMonster* monster = f.Get<BattleMonster>(candidateRef);
        if (monster && monster->BenchIndex == benchIndex) return monsterRef = candidateRef, true;
    }
    monsterRef = {};
    return false;
}

bool BattlePlayer::HasAliveMonsters(SimFrame& f) const {
    return CountMonsters(f, *this, [](const BattleMonster& monster) { return !monster.Faint(); }) > 0;
}

bool BattleTeam::HasValidMonsterInBench(SimFrame& f, EntityRef battleTeamRef, int& count) {
    count = 0;
    ForEachPlayerOfTeam(f, battleTeamRef, [&](EntityRef, const BattlePlayer& player) {
        int ofPlayer;
        player.HasValidMonsterInBench(f, ofPlayer);
        count += ofPlayer;
    });
    return count > 0;
}

bool BattleTeam::HasAliveMonsters(SimFrame& f, EntityRef battleTeamRef) {
    bool alive = false;
    ForEachPlayerOfTeam(f, battleTeamRef,
                        [&](EntityRef, const BattlePlayer& player) { alive = alive || player.HasAliveMonsters(f); });
    return alive;
}

int BattleTeam::GetFaintMonstersCount(SimFrame& f, EntityRef teamRef) {
    int count = 0;
    ForEachPlayerOfTeam(f, teamRef, [&](EntityRef, const BattlePlayer& player) {
        count += CountMonsters(f, player, [](const BattleMonster& monster) { return monster.Faint(); });
    });
    return count;
}

bool BattleTeam::TryGetRandomPlayerInTeam(SimFrame& f, EntityRef battleTeamRef, EntityRef& playerRef) {
    const ListPtr<EntityRef> players = f.AllocateList<EntityRef>();
    ForEachPlayerOfTeam(f, battleTeamRef, [&](EntityRef ref, const BattlePlayer&) { f.Resolve(players).Add(ref); });
    const int count = f.Resolve(players).Count();
    playerRef = count > 0 ? f.Resolve(players)[f.RNG().Next(0, count)] : EntityRef{};
    f.Free(players);
    return count > 0;
}

}  // namespace Ostrels
