/*
 * Describes a battle before it starts: its match type, scene, stages and the teams with their
 * users and monsters. The description is read from JSON, passed through a byte stream or filled
 * with random players and practice bots from the game data. FindProblem checks it against the
 * rules and the number ranges of the simulation. The lookups number users through all teams in
 * order, and the running battle depends on that numbering to match players with their records.
 * Drawing methods take a generator from the caller or seed one of their own.
 */
#include "simulation/rules/setup/BattleSetup.h"

#include <algorithm>
#include <random>

#include "simulation/data/ContentData.h"
#include "simulation/data/GameData.h"
#include "simulation/data/ListUtils.h"
#include "simulation/data/RulesData.h"
#include "simulation/kit/Log.h"
#include "simulation/rules/battlefield/SimFrame.h"
#include "simulation/schema/BitStreamExtensions.h"

namespace Ostrels {

using Common::JsonNode;
using SimKit::BitStream;
using SimKit::Log;
using SimKit::RandomGenerator;

// --- JSON ---

namespace {

// Asks for no report on a missing key, so all keys read through it are optional.
template <class T>
void Read(const JsonNode& data, T& field, std::string_view key) {
    JSONUtils::GetField(data, field, key, JSONFieldNotFound::None);
}

}  // namespace

// Stages is not among the keys; SetStages or the byte stream has to supply it.
void BattleSetup::Deserialize(const JsonNode& data) {
    Read(data, RoomId, "room_id");
    Read(data, MatchStatus, "match_status");
    Read(data, Region, "region");
    Read(data, GameVersion, "game_version");
    Read(data, GameDataVersion, "gamedata_version");
    Read(data, MatchType, "match_type");
    Read(data, StartTime, "start_time");
    Read(data, EndTime, "end_time");
    // The teams lie one level deeper, under "battle"; without that node Teams stays as it is.
    if (const JsonNode* battle = data.Find("battle")) Read(*battle, Teams, "teams");
    Read(data, Scene, "scene");
}

void BattleSetup::SimTeam::Deserialize(const JsonNode& data) {
    Read(data, BattleSlotsCount, "monster_slots");
    Read(data, Users, "users");
}

// The keys don't always follow the field names: Rank, for one, comes from "current_rank".
void BattleSetup::SimUser::Deserialize(const JsonNode& data) {
    Read(data, Id, "id");
    Read(data, Nickname, "nickname");
    Read(data, Avatar, "avatar");
    Read(data, TeamName, "team_name");
    Read(data, NumberOfMonsters, "number_of_monsters");
    Read(data, MMR, "mmr");
    Read(data, IsBot, "is_bot");
    Read(data, MonsterOrder, "monster_order");
    // Without a "tamer" node the tamer keeps its present values.
    if (const JsonNode* tamer = data.Find("tamer")) Tamer.Deserialize(*tamer);
    Read(data, Monsters, "monsters");
    Read(data, SkillId, "skill_id");
    Read(data, Rank, "current_rank");
}

void BattleSetup::SimTamer::Deserialize(const JsonNode& data) {
    Read(data, Id, "id");
}

void BattleSetup::SimMonster::Deserialize(const JsonNode& data) {
    Read(data, Id, "id");
    Read(data, Nickname, "nickname");
    // This key is in camel case, unlike its neighbours, and has to match the JSON exactly.
    Read(data, PresetId, "presetId");
    Read(data, Skin, "skin");
    Read(data, Accessories, "accessories");
    Read(data, Elements, "elements");
    Read(data, HP, "hp");
    Read(data, SP, "sp");
    Read(data, CurrentSp, "currentsp");
    Read(data, Attack, "attack");
    Read(data, Defense, "defense");
    Read(data, Speed, "speed");
    Read(data, Skills, "skills");
}

// --- Bytes ---

namespace {

using BitStreamExtensions::SerializeList;

// The comma fold handles the values from left to right, so the order of the arguments is their
// order in the stream.
void SerializeAll(BitStream& stream, auto&... values) {
    (stream.Serialize(values), ...);
}

}  // namespace

// The stream is given values without names. Adding, removing or moving a field changes the format,
// and both ends have to agree on it.
void BattleSetup::Serialize(BitStream& stream) {
    SerializeAll(stream, RoomId, MatchStatus, Region, GameVersion, GameDataVersion, MatchType);
    BitStreamExtensions::SerializeDateTime(stream, StartTime);
    BitStreamExtensions::SerializeDateTime(stream, EndTime);
    stream.Serialize(Scene);
    SerializeList(stream, Teams);
    SerializeList(stream, Stages);
}

void BattleSetup::SimTeam::Serialize(BitStream& stream) {
    stream.Serialize(BattleSlotsCount);
    SerializeList(stream, Users);
}

void BattleSetup::SimUser::Serialize(BitStream& stream) {
    // The order differs from that of the JSON keys: SkillId and Rank come before the lists here.
    SerializeAll(stream, Id, Nickname, Avatar, TeamName, SkillId, NumberOfMonsters, MMR, Rank, IsBot);
    SerializeList(stream, MonsterOrder);
    Tamer.Serialize(stream);
    SerializeList(stream, Monsters);
}

void BattleSetup::SimTamer::Serialize(BitStream& stream) {
    stream.Serialize(Id);
}

void BattleSetup::SimMonster::Serialize(BitStream& stream) {
    // The lists need SerializeList, which splits the plain values into two groups; the order of
    // the groups is part of the format.
    SerializeAll(stream, Id, Nickname, PresetId, Skin);
    SerializeList(stream, Accessories);
    SerializeList(stream, Elements);
    SerializeAll(stream, HP, SP, CurrentSp, Attack, Defense, Speed);
    SerializeList(stream, Skills);
}

// --- Questions ---

std::string BattleSetup::FindProblem(const GameData& gameData) const {
    // Gives the first problem found as text, or an empty string when there is none. The battle
    // rules come first because they name the damage and boost rules to look for.
    const auto* rules = gameData.FindItem<BattleConfigurationsData>(MatchType);
    if (!rules) return "there are no battle rules for the match type \"" + MatchType + "\"";
    if (!gameData.FindItem<DamageConfigurationsData>(rules->DamageConfig))
        return "the damage rules \"" + rules->DamageConfig + "\" are missing";
    if (!gameData.FindItem<BoostConfigurationsData>(rules->BoostConfig))
        return "the boost rules \"" + rules->BoostConfig + "\" are missing";

    // Battles number teams, users and skills in a byte, where 255 stands for none, and hear six players, whose inputs
    // name slots and creatures by 16 bits.
    static constexpr size_t maximum = 255, maximumNamed = 16, maximumPlayers = 6, longestName = 62;
    // A 64-bit sum, so that large slot counts can't overflow before they are compared below.
    int64_t slots = 0;
    size_t users = 0, players = 0;
    if (Teams.size() < 2) return "there are fewer than two teams";
    for (const SimTeam& team : Teams) {
        if (team.BattleSlotsCount <= 0) return "a team has no battle slots";
        // One creature with HP above 0 is enough for the whole team, whichever user it belongs to.
        // A team without users or creatures fails here too.
        bool alive = false;
        slots += team.BattleSlotsCount;
        users += team.Users.size();
        for (const SimUser& user : team.Users) {
            // Adds 1 for a user who is no bot and 0 for a bot.
            players += !user.IsBot;
            if (user.Monsters.size() > maximumNamed) return "the user " + user.Id + " has too many creatures";
            // With the two added cards, 253 skills just pass, as 253 + 2 is 255, and 254 don't.
            for (const SimMonster& monster : user.Monsters) {
                alive = alive || monster.HP > 0;
                if (monster.Id.size() > longestName || monster.Skin.size() > longestName)
                    return "the name or skin of the creature " + monster.Id + " is too long";
                // The switch and rest cards come on top.
                if (monster.Skills.size() + 2 > maximum || monster.Accessories.size() > maximum)
                    return "the creature " + monster.Id + " has too many skills or accessories";
                // The battle keeps these in 16 bits: 65535 passes, while 65536 would turn into 0
                // there.
                for (const int32_t stat : {monster.HP, monster.SP, monster.Attack, monster.Defense, monster.Speed})
                    if (stat < 0 || stat > UINT16_MAX)
                        return "the creature " + monster.Id + " has a statistic of " + std::to_string(stat);
            }
        }
        if (!alive) return "a team has no living creature";
    }
    // The slots are summed because their ids run on through the teams: two teams of 8 pass, 8 and
    // 9 don't. With at most 255 users the highest number is 254, which keeps 255 free.
    if (Teams.size() > maximum || slots > static_cast<int64_t>(maximumNamed) || users > maximum)
        return "there are too many teams, battle slots or users";
    if (players > maximumPlayers) return "more than six users are no bots";
    return {};
}

bool BattleSetup::CanCreateOrJoinToBattle() const {
    return MatchStatus == "started" || MatchStatus == "matchmaking";
}

// The result is in ticks and counts down to 30 seconds after the start: ten seconds after it, 20
// seconds are left. It turns negative later.
int64_t BattleSetup::GetTimeLeft(Common::DateTime now) const {
    return StartTime.Ticks - now.Ticks + 30 * Common::DateTime::TicksPerSecond;
}

// The pointer leads into Teams and is valid only until Teams changes.
const BattleSetup::SimTeam* BattleSetup::FindUserTeam(std::string_view userId) const {
    for (const SimTeam& team : Teams)
        for (const SimUser& user : team.Users)
            if (user.Id == userId) return &team;
    return nullptr;
}

// The index counts through all teams: after a first team of two users, the first user of the
// second has index 2. On a miss the index is 0, the same as for the first user, so callers must
// check the returned pointer. Passing no index is allowed.
const BattleSetup::SimUser* BattleSetup::FindUser(std::string_view userId, int* index) const {
    int count = 0;
    if (index) *index = 0;
    for (const SimTeam& team : Teams) {
        for (const SimUser& user : team.Users) {
            if (user.Id == userId) {
                if (index) *index = count;
                return &user;
            }
            ++count;
        }
    }
    return nullptr;
}

// The reverse of FindUser's numbering. With teams of two and one users, index 2 is not below 2,
// becomes 0 and picks the only user of the second team.
const BattleSetup::SimUser* BattleSetup::FindUserByIndex(int index) const {
    for (const SimTeam& team : Teams) {
        const int count = static_cast<int>(team.Users.size());
        // A negative index is below any count, so it ends here with null at the first team.
        if (index < count) return index < 0 ? nullptr : &team.Users[index];
        index -= count;
    }
    return nullptr;
}

// Goes from the monster to its player, from the player's data to the user id and from there to the
// record. It gives false with an empty name when a link is missing, for example when no player is
// bound.
bool BattleSetup::TryGetMonsterName(SimFrame& f, SimKit::EntityRef monsterRef, std::string& name) const {
    name.clear();
    const BattleMonster* monster = f.Get<BattleMonster>(monsterRef);
    const SimKit::PlayerRef player = monster ? monster->GetSimPlayer(f) : SimKit::PlayerRef();
    if (!player) return false;
    const auto record = RuntimePlayer::FromByteArray(f.GetPlayerData(player.Slot()));
    const SimUser* user = record ? FindUser(record->Id) : nullptr;
    if (!user) return false;
    // Index is the position in Monsters that the monster was created from, not one in
    // MonsterOrder.
    if (monster->Index >= user->Monsters.size()) {
        Log::Error("Fail on get monster data for monster {0}, the monster index {1} is out of range",
                   std::to_string(monsterRef.Index) + "." + std::to_string(monsterRef.Version), monster->Index);
        return false;
    }
    // The nickname may be empty, and the result is still true.
    name = user->Monsters[monster->Index].Nickname;
    return true;
}

// Without an order the list comes back unchanged. Otherwise the order decides alone: with three
// monsters, {2, 0, 9} gives the third and the first. 9 is skipped, and the second is left out
// because it isn't named.
std::vector<BattleSetup::SimMonster> BattleSetup::SimUser::OrderedMonsters() const {
    if (MonsterOrder.empty()) return Monsters;
    std::vector<SimMonster> ordered;
    for (const int32_t index : MonsterOrder)
        if (index >= 0 && index < static_cast<int32_t>(Monsters.size())) ordered.push_back(Monsters[index]);
    return ordered;
}

// --- Battles made on this machine ---

namespace {

// The generator that the caller gave, or a new one.
class DrawSource {
public:
    // The given generator is not owned and has to outlive this object. Only without one is a new
    // state drawn from the random device.
    explicit DrawSource(RandomGenerator* given) : _given(given) {
        if (given) return;
        std::random_device device;
        // Two 32-bit draws make the 64-bit state. The first must be widened before the shift, as
        // shifting a 32-bit value by 32 is undefined.
        _own.State = uint64_t{device()} << 32 | device();
    }
    // Hands out a reference, so draws advance the caller's generator and a known state repeats the
    // same results.
    operator RandomGenerator&() { return _given ? *_given : _own; }

private:
    RandomGenerator* _given;
    RandomGenerator _own;
};

// Has the form of a version 4 UUID: the 4 marks the version and the 8 the variant, and each x
// becomes a random hex digit. That takes 30 draws from the generator.
std::string NewId(RandomGenerator& random) {
    std::string text = "xxxxxxxx-xxxx-4xxx-8xxx-xxxxxxxxxxxx";
    for (char& c : text)
        if (c == 'x') c = "0123456789abcdef"[random.Next(0, 16)];
    return text;
}

// Copies only what the species decides. Skills, accessories and skin are left to the caller.
BattleSetup::SimMonster MakeMonster(const MonsterData& data) {
    BattleSetup::SimMonster monster;
    monster.Id = data.Id();
    monster.HP = data.Hp;
    monster.SP = data.Sp;
    monster.Attack = data.Attack;
    monster.Defense = data.Defense;
    monster.Speed = data.Speed;
    monster.Elements = data.Elements;
    return monster;
}

// An attack of the creature's own element, a skill that changes a status, and one or two more, as far as it has them.
std::vector<std::string> DrawSkills(const GameData& gameData, const MonsterData& monster, RandomGenerator& random) {
    const auto* learnSets = gameData.GetDataFragment<MonstersLearnSetData>();
    const auto* skills = gameData.GetDataFragment<SkillsData>();
    const MonsterLearnSetData* learnSet = learnSets ? learnSets->Find(monster.Id()) : nullptr;
    // Without a learn set or skill data the monster gets no skills.
    if (!learnSet || !skills) return {};
    if (learnSet->Skills.empty())
        Log::Error("The monster " + monster.Id() + " does not have any skill on its skill set, using all skills");

    std::vector<std::pair<int, const SkillData*>> candidates;
    // An empty learn set lets every skill in; otherwise only those that the monster can learn.
    for (const auto& skill : skills->Items())
        if (learnSet->Skills.empty() || learnSets->MonsterCanLearnSkill(monster.Id(), skill->Id(), gameData))
            candidates.emplace_back(0, skill.get());
    // Shuffles by sorting on random keys. All keys are drawn before the sort, since a comparison
    // that drew numbers would not be consistent. The stable sort keeps equal keys in their order,
    // so the same generator state gives the same result.
    for (auto& candidate : candidates) candidate.first = random.Next(0, INT32_MAX);
    std::ranges::stable_sort(candidates, {}, &std::pair<int, const SkillData*>::first);

    // The candidates are shuffled, so the first that fits is a random choice among those that fit.
    const auto first = [&](auto&& fits) -> const SkillData* {
        for (const auto& [order, skill] : candidates)
            if (fits(*skill)) return skill;
        return nullptr;
    };
    const SkillData* ownAttack = first([&](const SkillData& skill) {
        // Only the first element counts as the monster's own, and a base power of 0 is no attack.
        return !monster.Elements.empty() && skill.Element == monster.Elements[0] && skill.BasePower != 0;
    });
    const SkillData* status = first([](const SkillData& skill) { return skill.Category == SkillCategory::Status; });

    std::vector<std::string> drawn;
    // Ignores null, which means that nothing fitted. A skill that was taken leaves the candidates,
    // so the loop below can't draw it again.
    const auto take = [&](const SkillData* skill) {
        if (!skill) return;
        drawn.push_back(skill->Id());
        std::erase_if(candidates, [&](const auto& candidate) { return candidate.second == skill; });
    };
    take(ownAttack);
    take(status);
    // Gives 3 or 4, as the upper bound is excluded. With both skills above found, one or two more
    // follow; if one was missing, the loop draws another instead. It ends early when the
    // candidates run out.
    const size_t count = static_cast<size_t>(random.Next(3, 5));
    while (drawn.size() < count && !candidates.empty())
        take(candidates[random.Next(0, static_cast<int>(candidates.size()))].second);
    return drawn;
}

}  // namespace

// MatchType must be set before, because its rules say how many stages of each category to draw.
// When data is missing, Stages stays as it was.
void BattleSetup::SetStages(const GameData& gameData, RandomGenerator* random) {
    const auto* configurations = gameData.GetDataFragment<BattleConfigurationsData>();
    if (!configurations) return Log::Error("Battle configurations not found");
    const BattleConfigurationData* rules = configurations->Find(MatchType);
    if (!rules) return Log::Error("Battle configuration " + MatchType + " not found");
    const auto* stages = gameData.GetDataFragment<StagesData>();
    if (!stages) return;
    DrawSource draws(random);
    Stages = stages->GetRandomStagesList({{StageCategory::Defensive, rules->DefensiveStages},
                                          {StageCategory::Chaotic, rules->ChaoticStages},
                                          {StageCategory::Aggressive, rules->AggressiveStages}},
                                         draws);
}

// Without scenario data the scene stays as it was.
void BattleSetup::SetRandomScene(const GameData& gameData, RandomGenerator* random) {
    const auto* scenarios = gameData.GetDataFragment<ScenariosData>();
    if (!scenarios) return Log::Error("Scenarios data not found");
    DrawSource draws(random);
    Scene = scenarios->GetRandomScenario(draws);
}

// Replaces all teams: each user gets a team of their own with two battle slots and six random
// monsters.
void BattleSetup::PopulateWithRandomPlayers(const GameData& gameData, const std::vector<UserInfo>& users,
                                            RandomGenerator* random) {
    DrawSource source(random);
    // One generator serves all the draws below. Passing it on keeps the callees from seeding new
    // ones, so a given generator decides the whole battle.
    RandomGenerator& draws = source;
    Teams.clear();
    SetStages(gameData, &draws);
    SetRandomScene(gameData, &draws);
    for (const UserInfo& info : users) {
        SimUser user;
        user.Id = info.Id;
        user.Nickname = info.Nickname;
        user.IsBot = info.IsBot;
        user.NumberOfMonsters = 4;
        for (int i = 0; i < 6; ++i) user.Monsters.push_back(GetRandomMonster(gameData, draws));
        Teams.push_back({2, {std::move(user)}});
    }
}

// Without monster data it logs an error and gives an empty monster, so callers always get a
// record.
BattleSetup::SimMonster BattleSetup::GetRandomMonster(const GameData& gameData, RandomGenerator& random) {
    const auto* monsters = gameData.GetDataFragment<MonstersData>();
    if (!monsters || monsters->Items().empty()) {
        Log::Error("Can't draw a random monster, monsters data not found");
        return {};
    }
    // The items are held by pointer. The list must not be empty, which is checked before both
    // uses.
    const auto pick = [&](const auto& items) -> const auto& {
        return *items[random.Next(0, static_cast<int>(items.size()))];
    };
    const MonsterData& data = pick(monsters->Items());
    SimMonster monster = MakeMonster(data);
    monster.Skills = DrawSkills(gameData, data, random);
    const auto* accessories = gameData.GetDataFragment<AccessoriesData>();
    // The count is drawn once and is 1 or 2. Each pick is independent, so the same accessory can
    // come up twice.
    if (accessories && !accessories->Items().empty())
        for (int i = random.Next(1, 3); i > 0; --i) monster.Accessories.push_back(pick(accessories->Items()).Id());
    monster.PresetId = NewId(random);
    return monster;
}

// Only fills users already marked as bots; the teams and the other users stay as they are.
void BattleSetup::PopulateBotsPlayers(const GameData& gameData, const std::function<void(SimUser&)>& onBotSetData,
                                      RandomGenerator* random) {
    const auto* bots = gameData.GetDataFragment<PracticeBattleBotsData>();
    if (!bots) return Log::Error("Can't populate bots, practice battle bots data not found");
    const auto* presets = gameData.GetDataFragment<PracticeBattleBotsPresetsData>();
    if (!presets) return Log::Error("Can't populate bots, practice battle bots presets data not found");
    const auto* monsters = gameData.GetDataFragment<MonstersData>();

    DrawSource source(random);
    RandomGenerator& draws = source;
    for (SimTeam& team : Teams) {
        for (SimUser& user : team.Users) {
            if (!user.IsBot) continue;
            // The list is built and shuffled anew for each user, so two users may get the same
            // bot.
            std::vector<const PracticeBattleBotData*> candidates;
            for (const auto& bot : bots->Items()) candidates.push_back(bot.get());
            ListUtils::Shuffle(candidates, draws);
            if (candidates.empty()) {
                Log::Error("Can't populate bots, no bots available");
                continue;
            }
            const PracticeBattleBotData& bot = *candidates.front();
            // The former id is replaced, so lookups by it no longer find this user.
            user.Id = NewId(draws);
            user.Nickname = bot.Id();
            user.SkillId = bot.TamerSkill;
            user.Tamer = {bot.Tamer};
            user.Monsters.clear();
            // A preset that is missing, or whose monster is, is logged and skipped; the bot then
            // has fewer monsters than presets.
            for (const std::string& presetId : bot.Presets) {
                const PracticeBattleBotsPresetData* preset = presets->Find(presetId);
                if (!preset) {
                    Log::Error("Can't populate bots, preset " + presetId + " not found");
                    continue;
                }
                if (!monsters) {
                    Log::Error("Can't populate bots, monsters data not found");
                    continue;
                }
                const MonsterData* data = monsters->Find(preset->Monster);
                if (!data) {
                    Log::Error("Can't populate bots, monster " + preset->Monster + " not found");
                    continue;
                }
                // Statistics and elements come from the monster's data; the preset supplies
                // accessories, skills and skin.
                SimMonster monster = MakeMonster(*data);
                monster.Accessories = preset->Accessories;
                monster.Skills = preset->Skills;
                monster.Skin = preset->Skin;
                user.Monsters.push_back(std::move(monster));
            }
            // Called once the user is complete, so the callback can still change what was set. An
            // empty function is allowed.
            if (onBotSetData) onBotSetData(user);
        }
    }
}

}  // namespace Ostrels
