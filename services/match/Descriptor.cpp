#include "services/match/Descriptor.h"

#include "services/game/Backend.h"
#include "simulation/rules/setup/BattleSetup.h"

namespace Ostrels::Online {

using Common::JsonNode;

namespace {

template <class T>
JsonNode ToArray(const std::vector<T>& values) {
    JsonNode array(JsonNode::Kind::Array);
    for (const T& value : values) array.Append(value);
    return array;
}

}  // namespace

JsonNode DescribeMatch(const BattleSetup& setup) {
    JsonNode teams(JsonNode::Kind::Array);
    for (const BattleSetup::SimTeam& team : setup.Teams) {
        JsonNode users(JsonNode::Kind::Array);
        for (const BattleSetup::SimUser& user : team.Users) {
            JsonNode monsters(JsonNode::Kind::Array);
            for (const BattleSetup::SimMonster& monster : user.Monsters) {
                JsonNode& node = monsters.Append({});
                node.Add("id", monster.Id);
                node.Add("nickname", monster.Nickname);
                node.Add("presetId", monster.PresetId);
                node.Add("skin", monster.Skin);
                node.Add("accessories", ToArray(monster.Accessories));
                node.Add("elements", ToArray(monster.Elements));
                node.Add("hp", monster.HP);
                node.Add("sp", monster.SP);
                node.Add("currentsp", monster.CurrentSp);
                node.Add("attack", monster.Attack);
                node.Add("defense", monster.Defense);
                node.Add("speed", monster.Speed);
                node.Add("skills", ToArray(monster.Skills));
            }
            JsonNode& node = users.Append({});
            node.Add("id", user.Id);
            node.Add("nickname", user.Nickname);
            node.Add("avatar", user.Avatar);
            node.Add("team_name", user.TeamName);
            node.Add("number_of_monsters", user.NumberOfMonsters);
            node.Add("mmr", user.MMR);
            node.Add("is_bot", user.IsBot);
            node.Add("monster_order", ToArray(user.MonsterOrder));
            node.Add("tamer", JsonNode(JsonNode::Kind::Object)).Add("id", user.Tamer.Id);
            node.Add("monsters", std::move(monsters));
            node.Add("skill_id", user.SkillId);
            node.Add("current_rank", user.Rank);
        }
        JsonNode& node = teams.Append({});
        node.Add("monster_slots", team.BattleSlotsCount);
        node.Add("users", std::move(users));
    }
    JsonNode descriptor;
    descriptor.Add("room_id", setup.RoomId);
    descriptor.Add("match_status", setup.MatchStatus.empty() ? "matchmaking" : setup.MatchStatus);
    descriptor.Add("region", setup.Region);
    descriptor.Add("game_version", setup.GameVersion);
    descriptor.Add("gamedata_version", setup.GameDataVersion);
    descriptor.Add("match_type", setup.MatchType);
    descriptor.Add("start_time", DateText(setup.StartTime));
    descriptor.Add("end_time", DateText(setup.EndTime));
    descriptor.Add("scene", setup.Scene);
    descriptor.Add("battle", JsonNode(JsonNode::Kind::Object)).Add("teams", std::move(teams));
    return descriptor;
}

}  // namespace Ostrels::Online
