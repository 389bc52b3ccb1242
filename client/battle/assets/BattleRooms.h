// Battles that are made on the device: prepared creatures, rooms with opponents to beat one after the other, and one
// battle for trying things out. All of it is authored as configurations.
#pragma once
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "engine/world/ClassInfo.h"
#include "simulation/rules/setup/BattleSetup.h"
#include "simulation/schema/DataEnums.h"

namespace Ostrels {

constexpr std::pair<const char*, StageCategory> StageCategoryNames[] = {{"None", StageCategory::None},
                                                                        {"Aggressive", StageCategory::Aggressive},
                                                                        {"Defensive", StageCategory::Defensive},
                                                                        {"Chaotic", StageCategory::Chaotic}};
constexpr auto& NamesOf(StageCategory) {
    return StageCategoryNames;
}

/// Who fights: the player's side, then the other one.
using BattleUsers = std::span<const BattleSetup::UserInfo, 2>;

/// Creatures by id, for rooms to name.
class BattleMonstersScriptable {
    ENGINE_RECORD(BattleMonstersScriptable) { FIELD(_monsters); }

public:
    struct Monster {
        ENGINE_RECORD(Monster) {
            FIELD(Id);
            FIELD(Key);
            FIELD(Skills);
            FIELD(Accessories);
            FIELD(OverrideElements);
            FIELD(OverrideHP);
            FIELD(OverrideSP);
            FIELD(OverrideAttack);
            FIELD(OverrideDefense);
            FIELD(OverrideSpeed);
        }
        std::string Id;
        std::string Key;  // of the creature in the game data
        std::vector<std::string> Skills;
        std::vector<std::string> Accessories;
        // Only the battle for trying things out heeds these. Empty and 0: the creature's own.
        std::vector<std::string> OverrideElements;
        int32_t OverrideHP = 0, OverrideSP = 0, OverrideAttack = 0, OverrideDefense = 0, OverrideSpeed = 0;
    };

    /// Null when there is none.
    const Monster* FindMonster(std::string_view id) const;

private:
    std::vector<Monster> _monsters;
};

class BattleRoomScriptable {
    ENGINE_RECORD(BattleRoomScriptable) { FIELD(_configurations); }

public:
    struct User {
        ENGINE_RECORD(User) { FIELD(Monsters); }
        std::vector<std::string> Monsters;  // ids of BattleMonstersScriptable
    };
    struct Stage {
        ENGINE_RECORD(Stage) {
            FIELD(Category);
            FIELD(Name);
        }
        StageCategory Category = StageCategory::None;
        std::string Name;
    };
    struct Configuration {
        ENGINE_RECORD(Configuration) {
            FIELD(Users);
            FIELD(Stages);
        }
        std::vector<User> Users;  // the player's side, then the opponents in order
        std::vector<Stage> Stages;
    };

    size_t RoomCount() const { return _configurations.size(); }
    /// The battle that waits in each room: the first opponent whom the player has not beaten, and after the last one
    /// anybody from any room. `wonBattles` tells how many the player has won in a room.
    std::vector<std::shared_ptr<BattleSetup>> GetBattleRooms(
        BattleUsers users, const std::function<int32_t(int32_t room)>& wonBattles) const;
    /// The first opponent of one room: of the next room each time when `rotate`, else of the first. Null when that room
    /// has no opponent.
    std::shared_ptr<BattleSetup> GetBattleSetup(bool rotate, BattleUsers users) const;
    /// Drawn anew each time: two that are aggressive, two defensive, one chaotic.
    static std::vector<std::string> CalculateStages(const Configuration& room);

private:
    std::vector<Configuration> _configurations;
    mutable size_t _iteration = 0;
};

class BattleDebugScriptable {
    ENGINE_RECORD(BattleDebugScriptable) { FIELD(_configuration); }

public:
    struct User {
        ENGINE_RECORD(User) {
            FIELD(Tamer);
            FIELD(TamerSkill);
            FIELD(Nickname);
            FIELD(Monsters);
        }
        std::string Tamer, TamerSkill, Nickname;
        std::vector<BattleMonstersScriptable::Monster> Monsters;
    };
    struct Configuration {
        ENGINE_RECORD(Configuration) {
            FIELD(MatchType);
            FIELD(Users);
            FIELD(Stages);
            FIELD(Scene);
        }
        std::string MatchType;  // empty: "default"
        std::vector<User> Users;
        std::vector<std::string> Stages;
        std::string Scene;
    };

    /// Null unless it has two sides.
    std::shared_ptr<BattleSetup> GetBattleSetup(BattleUsers users) const;

private:
    Configuration _configuration;
};

}  // namespace Ostrels
