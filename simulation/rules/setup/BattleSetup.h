#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "common/DateTime.h"
#include "simulation/kit/BitStream.h"
#include "simulation/kit/Random.h"
#include "simulation/kit/References.h"

namespace Common {
class JsonNode;
}

namespace Ostrels {

class GameData;
class SimFrame;

// The description of a match: who fights whom, with what, where. Built before the match, then the same for every peer;
// the simulation never changes it.
class BattleSetup {
public:
    struct SimMonster {
        std::string Id;  // in MonstersData
        std::string Nickname;
        std::string PresetId;
        std::string Skin;
        std::vector<std::string> Accessories;
        std::vector<std::string> Elements;  // primary first
        int32_t HP = 0;
        int32_t SP = 0;
        int32_t CurrentSp = 0;  // carried along; battles start by their own rule
        int32_t Attack = 0;
        int32_t Defense = 0;
        int32_t Speed = 0;
        std::vector<std::string> Skills;  // in slot order

        void Deserialize(const Common::JsonNode& data);
        void Serialize(SimKit::BitStream& stream);
        bool operator==(const SimMonster&) const = default;
    };

    struct SimTamer {
        std::string Id;  // empty: the default tamer

        void Deserialize(const Common::JsonNode& data);
        void Serialize(SimKit::BitStream& stream);
        bool operator==(const SimTamer&) const = default;
    };

    struct SimUser {
        std::string Id;
        std::string Nickname;
        std::string Avatar;
        std::string TeamName;
        std::string SkillId;  // the tamer's skill; empty: the default one
        int32_t NumberOfMonsters = 0;
        int32_t MMR = 0;
        std::string Rank;
        bool IsBot = false;
        std::vector<int32_t> MonsterOrder;  // the order that the user prefers, as indexes into Monsters
        SimTamer Tamer;
        std::vector<SimMonster> Monsters;

        // In the preferred order; entries that name no creature are left out.
        std::vector<SimMonster> OrderedMonsters() const;
        void Deserialize(const Common::JsonNode& data);
        void Serialize(SimKit::BitStream& stream);
        bool operator==(const SimUser&) const = default;
    };

    struct SimTeam {
        int32_t BattleSlotsCount = 0;  // how many of its creatures stand in battle at once
        std::vector<SimUser> Users;

        void Deserialize(const Common::JsonNode& data);
        void Serialize(SimKit::BitStream& stream);
        bool operator==(const SimTeam&) const = default;
    };

    struct UserInfo {
        std::string Id;
        std::string Nickname;
        bool IsBot = false;
    };

    std::string RoomId;
    std::string MatchStatus;
    std::string Region;
    std::string GameVersion;
    std::string GameDataVersion;
    std::string MatchType;  // the id of the battle's rules in BattleConfigurationsData
    Common::DateTime StartTime;
    Common::DateTime EndTime;
    std::vector<SimTeam> Teams;
    std::string Scene;
    std::vector<std::string> Stages;

    // From the answer of the matchmaking service, which carries no stages.
    void Deserialize(const Common::JsonNode& data);
    void Serialize(SimKit::BitStream& stream);
    bool operator==(const BattleSetup&) const = default;

    // Why no battle can be started from this; empty when one can.
    std::string FindProblem(const GameData& gameData) const;

    bool CanCreateOrJoinToBattle() const;
    // In ticks of DateTime; negative once the match is 30 seconds old.
    int64_t GetTimeLeft(Common::DateTime now) const;

    // Null when there is none. The index counts the users of all teams.
    const SimTeam* FindUserTeam(std::string_view userId) const;
    const SimUser* FindUser(std::string_view userId, int* index = nullptr) const;
    const SimUser* FindUserByIndex(int index) const;
    // The nickname that the player of a creature gave it, maybe an empty one. False for creatures of bots.
    bool TryGetMonsterName(SimFrame& f, SimKit::EntityRef monsterRef, std::string& name) const;

    // --- Battles made on this machine. Without a generator each call draws from a new one. ---
    void SetStages(const GameData& gameData, SimKit::RandomGenerator* random = nullptr);
    void SetRandomScene(const GameData& gameData, SimKit::RandomGenerator* random = nullptr);
    // A team of random creatures for each user, and stages and a scene.
    void PopulateWithRandomPlayers(const GameData& gameData, const std::vector<UserInfo>& users,
                                   SimKit::RandomGenerator* random = nullptr);
    // Turns the bot users into opponents of the game data's practice battles.
    void PopulateBotsPlayers(const GameData& gameData, const std::function<void(SimUser&)>& onBotSetData = {},
                             SimKit::RandomGenerator* random = nullptr);
    static SimMonster GetRandomMonster(const GameData& gameData, SimKit::RandomGenerator& random);
};

}  // namespace Ostrels
