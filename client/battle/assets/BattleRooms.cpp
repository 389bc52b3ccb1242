/*
 * Turns battle configurations into BattleSetup objects with stages and teams. Rooms draw their
 * stages at random by category and find monsters by id in the monsters configuration, while the
 * debug setup brings its own stages, monster entries and overrides. Both end in the MakeTeam
 * overloads, which take base values from game data, and log and leave out a monster that is not
 * found there. The first of the given users goes to the first team and the second to the other.
 */
#include "client/battle/assets/BattleRooms.h"

#include <algorithm>
#include <random>

#include "client/state/gamedata/GameDataModule.h"
#include "common/RandomId.h"
#include "framework/services/ConfigurationsManager.h"
#include "framework/services/Logger.h"

namespace Ostrels {

namespace {

using Monster = BattleMonstersScriptable::Monster;

constexpr const char* DefaultRules = "default";

// Gives an index from 0 to count - 1. count must be above zero, as 0 - 1 would wrap to the largest
// size_t; both callers rule out an empty list first. The generator is seeded on the first call and
// shared by later ones.
size_t Draw(size_t count) {
    static std::mt19937 generator{std::random_device{}()};
    return std::uniform_int_distribution<size_t>(0, count - 1)(generator);
}

/// 8-4-4-4-12 digits.
std::string NewPresetId() {
    std::string id = Common::RandomId();
    // Each place counts the dashes already put in, so they must go upwards: the dashes land after
    // 8, 12, 16 and 20 digits.
    for (const size_t place : {8, 13, 18, 23}) id.insert(place, "-");
    return id;
}

std::shared_ptr<const BattleMonstersScriptable> FindMonsters() {
    std::shared_ptr<const BattleMonstersScriptable> monsters;
    if (!Core::Configurations() || !Core::Configurations()->TryGetConfiguration(monsters))
        Logger::LogError("Configuration file not found");
    return monsters;
}

BattleSetup::SimUser MakeUser(const BattleSetup::UserInfo& info) {
    BattleSetup::SimUser user;
    user.Id = info.Id;
    user.Nickname = info.Nickname;
    user.IsBot = info.IsBot;
    user.MonsterOrder = {0, 1, 2, 3};
    user.NumberOfMonsters = 4;
    return user;
}

BattleSetup::SimMonster MakeMonster(const Monster& entry, const MonsterData& data) {
    BattleSetup::SimMonster monster;
    monster.Id = entry.Key;
    monster.PresetId = NewPresetId();
    monster.Accessories = entry.Accessories;
    monster.Skills = entry.Skills;
    monster.Elements = data.Elements;
    monster.HP = data.Hp;
    monster.SP = data.Sp;
    monster.Attack = data.Attack;
    monster.Defense = data.Defense;
    monster.Speed = data.Speed;
    return monster;
}

void Override(BattleSetup::SimMonster& monster, const Monster& entry) {
    // Zero means no override, so an entry cannot set a value to 0. With 120 HP in the data, an
    // override of 0 leaves 120 and one of 90 gives 90.
    const auto replace = [](int32_t& value, int32_t other) {
        if (other != 0) value = other;
    };
    if (!entry.OverrideElements.empty()) monster.Elements = entry.OverrideElements;
    replace(monster.HP, entry.OverrideHP);
    replace(monster.SP, entry.OverrideSP);
    replace(monster.Attack, entry.OverrideAttack);
    replace(monster.Defense, entry.OverrideDefense);
    replace(monster.Speed, entry.OverrideSpeed);
}

BattleSetup::SimTeam MakeTeam(BattleSetup::SimUser user) {
    BattleSetup::SimTeam team;
    team.BattleSlotsCount = 2;
    team.Users.push_back(std::move(user));
    return team;
}

BattleSetup::SimTeam MakeTeam(const BattleRoomScriptable::User& roomUser, const BattleSetup::UserInfo& info) {
    BattleSetup::SimUser user = MakeUser(info);
    const auto monsters = FindMonsters();
    // Without the configuration the list is empty and the team gets no monsters. monsters must
    // live through the loop, because entry points into it.
    for (const std::string& id : monsters ? roomUser.Monsters : std::vector<std::string>()) {
        const Monster* entry = monsters->FindMonster(id);
        const MonsterData* data = entry ? GameDataModule::FindItem<MonstersData>(entry->Key) : nullptr;
        if (data) {
            user.Monsters.push_back(MakeMonster(*entry, *data));
        } else {
            Logger::LogError("Monster " + (entry ? entry->Key : id) + " not found");
        }
    }
    return MakeTeam(std::move(user));
}

BattleSetup::SimTeam MakeTeam(const BattleDebugScriptable::User& debugUser, const BattleSetup::UserInfo& info) {
    BattleSetup::SimUser user = MakeUser(info);
    user.Nickname = debugUser.Nickname;
    user.SkillId = debugUser.TamerSkill;
    user.Tamer.Id = debugUser.Tamer;
    if (!FindMonsters()) return MakeTeam(std::move(user));
    for (const Monster& entry : debugUser.Monsters) {
        if (const MonsterData* data = GameDataModule::FindItem<MonstersData>(entry.Key)) {
            // emplace_back returns the stored monster, so the overrides change it in place after
            // its base values are set.
            Override(user.Monsters.emplace_back(MakeMonster(entry, *data)), entry);
        } else {
            Logger::LogError("Monster " + entry.Key + " not found in game data");
        }
    }
    return MakeTeam(std::move(user));
}

}  // namespace

// Gives the first match or null. The pointer leads into _monsters and must not outlive the
// configuration.
const Monster* BattleMonstersScriptable::FindMonster(std::string_view id) const {
    const auto found = std::ranges::find(_monsters, id, &Monster::Id);
    return found == _monsters.end() ? nullptr : &*found;
}

// Draws up to five stages, and each entry at most once. A category with too few gives what it has:
// three aggressive, one defensive and no chaotic stage make 2 + 1 + 0 = 3 names.
std::vector<std::string> BattleRoomScriptable::CalculateStages(const Configuration& room) {
    std::vector<std::string> picked;
    const auto pick = [&](StageCategory category, int count) {
        std::vector<std::string> left;
        for (const Stage& stage : room.Stages)
            if (stage.Category == category) left.push_back(stage.Name);
        for (; count > 0 && !left.empty(); --count) {
            const auto stage = left.begin() + static_cast<std::ptrdiff_t>(Draw(left.size()));
            picked.push_back(*stage);
            left.erase(stage);
        }
    };
    pick(StageCategory::Aggressive, 2);
    pick(StageCategory::Defensive, 2);
    pick(StageCategory::Chaotic, 1);
    return picked;
}

std::vector<std::shared_ptr<BattleSetup>> BattleRoomScriptable::GetBattleRooms(
    BattleUsers users, const std::function<int32_t(int32_t room)>& wonBattles) const {
    std::vector<const User*> opponents;
    for (const Configuration& room : _configurations)
        for (size_t i = 1; i < room.Users.size(); ++i) opponents.push_back(&room.Users[i]);
    std::vector<std::shared_ptr<BattleSetup>> setups;
    for (size_t i = 0; i < _configurations.size(); ++i) {
        const Configuration& room = _configurations[i];
        // A room with only its first user can still be played if another room has opponents. A
        // skipped room leaves no gap, so later setups sit at lower indexes than their rooms.
        if (room.Users.empty() || opponents.empty()) {
            Logger::LogError("Nobody plays in the battle room " + std::to_string(i));
            continue;
        }
        // Negative counts become 0. In a room of three users, 0 wins gives Users[1] and 1 win
        // gives Users[2]. With 2 wins, 2 + 1 is not below 3, so the opponent is drawn from those
        // of all rooms.
        const auto wins = static_cast<size_t>(std::max(wonBattles(static_cast<int32_t>(i)), 0));
        const User& opponent = wins + 1 < room.Users.size() ? room.Users[wins + 1] : *opponents[Draw(opponents.size())];
        const auto setup = std::make_shared<BattleSetup>();
        setup->MatchType = DefaultRules;
        setup->Stages = CalculateStages(room);
        setup->Teams = {MakeTeam(room.Users.front(), users[0]), MakeTeam(opponent, users[1])};
        setups.push_back(setup);
    }
    return setups;
}

std::shared_ptr<BattleSetup> BattleRoomScriptable::GetBattleSetup(bool rotate, BattleUsers users) const {
    if (_configurations.empty()) return nullptr;
    // With three full rooms and rotate set, the calls give rooms 0, 1, 2 and then 0 again. A call
    // without rotate gives room 0 and leaves room 1 for the next rotating call.
    if (!rotate || _iteration >= _configurations.size()) _iteration = 0;
    const Configuration& room = _configurations[_iteration];
    if (room.Users.size() < 2) return nullptr;
    ++_iteration;
    auto setup = std::make_shared<BattleSetup>();
    setup->Stages = CalculateStages(room);
    setup->Teams = {MakeTeam(room.Users[0], users[0]), MakeTeam(room.Users[1], users[1])};
    return setup;
}

std::shared_ptr<BattleSetup> BattleDebugScriptable::GetBattleSetup(BattleUsers users) const {
    if (_configuration.Users.size() < 2) return nullptr;
    auto setup = std::make_shared<BattleSetup>();
    setup->MatchType = _configuration.MatchType.empty() ? DefaultRules : _configuration.MatchType;
    setup->Stages = _configuration.Stages;
    setup->Scene = _configuration.Scene;
    // Indexes both lists by side, so the check for two configured users relies on BattleUsers
    // holding two.
    for (size_t side = 0; side < users.size(); ++side)
        setup->Teams.push_back(MakeTeam(_configuration.Users[side], users[side]));
    return setup;
}

}  // namespace Ostrels
