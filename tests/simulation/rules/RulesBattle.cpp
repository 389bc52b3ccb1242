/*
 * Makes the three inputs of a small battle: the game data as JSON text, the setup of two teams,
 * and the timelines. They are tied together by ids, so a change in one often needs a change in
 * another: the creatures' skills and element must exist in the base document, and the timeline
 * names have to fit the skills and effects that run. The items of a test are merged into a newly
 * parsed copy of the base document, so battles don't influence each other.
 */
#include "tests/simulation/rules/RulesBattle.h"

namespace Ostrels {
namespace {

using Common::JsonNode;

// Throws with the offending text, so a slip in the JSON of a test item shows at once and no
// half-built document is used.
JsonNode Parse(std::string_view text) {
    JsonNode node;
    Common::JsonError error;
    if (!JsonNode::TryParse(text, node, &error)) throw std::runtime_error(error.ToString() + ": " + std::string(text));
    return node;
}

// Sections stay listed even when empty, because MakeDocument appends to the array it finds under
// the fragment's name; a fragment that tests want to use must be here. Accessories is the
// exception, since MakeDocument adds that section itself. The configurations refer to each other
// by id: "rules" names "table", "levels" and the stage "last". No affinity mentions "plain", the
// element of the creatures, so fire skills have neither an advantage nor a disadvantage against
// them.
constexpr std::string_view BaseDocument = R"({
"Monsters": [], "MonstersLearnSet": [], "OstrelsLocked": [], "Traits": [], "Tamers": [], "TamerSkills": [],
"Elements": [{"id":"fire"}, {"id":"water"}, {"id":"earth"}, {"id":"plain"}],
"ElementalAffinities": [{"id":"fire", "earth":"effective", "water":"ineffective"}],
"SkillTargets": [{"id":"monster", "numberOfTargets":"single", "team":"any"}, {"id":"team_other", "numberOfTargets":"team", "team":"other"}],
"Skills": [
  {"id":"card_switch", "element":"", "category":"switch", "rarity":"b", "numberOfHits":1, "target":"monster_self", "spCost":5, "cooldown":0, "priority":0},
  {"id":"card_rest", "element":"", "category":"rest", "rarity":"b", "numberOfHits":1, "target":"monster_self", "spCost":5, "cooldown":0, "priority":0},
  {"id":"strike", "element":"fire", "category":"damage", "rarity":"b", "numberOfHits":1, "target":"monster", "basePower":20, "spCost":2, "cooldown":2, "priority":1},
  {"id":"flurry", "element":"fire", "category":"damage", "rarity":"b", "numberOfHits":3, "target":"monster", "basePower":10, "spCost":2, "cooldown":0, "priority":0},
  {"id":"stare", "element":"water", "category":"status", "rarity":"b", "numberOfHits":1, "target":"monster", "spCost":1, "cooldown":0, "priority":0}],
"Status": [
  {"id":"burn", "type":"Condition", "counterElement":"water"}, {"id":"chill", "type":"Condition"},
  {"id":"dizzy", "type":"Volatile"}, {"id":"sleepy", "type":"Volatile"}, {"id":"brave", "type":"Volatile"}],
"Abilities": [],
"AbilityTargets": [
  {"id":"holder", "type":"MonsterTarget", "arg1":"container", "arg2":0, "arg3":"self", "arg4":"on_battle", "arg5":"only_reference"},
  {"id":"enemies", "type":"MonsterTarget", "arg1":"container", "arg2":0, "arg3":"other", "arg4":"on_battle"},
  {"id":"context", "type":"MonsterTriggerContextTarget"}],
"Conditionals": [],
"Stages": [{"id":"last", "useAtEndOfBattle":true}], "Scenarios": [], "Emotes": [],
"BattleConfigurations": [{"id":"rules", "turnDuration":30, "turnMinDuration":1, "turnSpRecovery":1, "selectSwitchDuration":20,
  "selectSwitchMinDuration":1, "stageTurnDuration":3, "damageConfig":"table", "boostConfig":"levels", "stageAggressive":0,
  "stageChaotic":0, "stageDefensive":0, "stageEndBattle":"last"}],
"DamageConfigurations": [{"id":"table", "baseDamage":10, "elementalModifierNeutral":0, "elementalModifierSuperEffective":50,
  "elementalModifierNotVeryEffective":-55, "elementalModifierSuperNeutral":25, "elementalModifierNeutralNotVery":-25,
  "elementalModifierSuperNotVery":5, "stabModifier":20, "criticalModifier":50, "stageModifierMin":-50, "stageModifierMax":50,
  "traitModifierMin":-50, "traitModifierMax":50, "accessoryModifierMin":-50, "accessoryModifierMax":50, "combatModifierMin":-50,
  "combatModifierMax":50, "statusModifierMin":-50, "statusModifierMax":50, "globalModifierMin":-90, "globalModifierMax":200,
  "tamerSkillModifierMin":-50, "tamerSkillModifierMax":50}],
"BoostConfigurations": [{"id":"levels", "boostMin":-3, "boostMax":3, "positiveLevels":[10,20,30], "negativeLevels":[-33,-50,-66]}],
"QueueConfigurations": [], "PracticeBattleBots": [], "PracticeBattleBotsPresets": []})";

}  // namespace

// An ability yields two entries. {"id":"x", "type":"Stagger", "slot":{"k":1}} adds x without its
// slot to Abilities, and an accessory {"id":"x", "rarity":"b", "ab":[{"k":1, "id":"x"}]}. Without
// a slot, the entry in "ab" holds just the id.
std::string RulesBattle::MakeDocument(const Items& items) {
    JsonNode document = Parse(BaseDocument);
    JsonNode accessories(JsonNode::Kind::Array);
    for (const auto& [fragment, text] : items) {
        JsonNode item = Parse(text);
        // "slot" tells how the accessory that carries the ability says when and on whom.
        JsonNode slot = item.Find("slot") ? *item.Find("slot") : JsonNode(JsonNode::Kind::Object);
        // The slot was taken into a node of its own above, because the pointer from Find would not
        // outlast this removal. The game data should not see the field.
        item.Remove("slot");
        if (fragment == "Abilities") {
            item.Set("abilityKey", "");
            slot.Set("id", item.GetText("id"));
            JsonNode accessory(JsonNode::Kind::Object);
            accessory.Set("id", item.GetText("id"));
            accessory.Set("rarity", "b");
            accessory.Set("ab", JsonNode(JsonNode::Kind::Array)).Append(slot);
            accessories.Append(accessory);
        }
        // Accessories written by a test join the generated ones, so their ids must differ from
        // those of the abilities.
        if (fragment == "Accessories")
            accessories.Append(item);
        else
            document.Find(fragment)->Append(item);
    }
    // Set even when no item made an accessory, so the section exists as an empty array.
    document.Set("Accessories", accessories);
    return document.ToText();
}

// The constructor of RulesBattle relies on this shape: two teams of three make the indices 0 to 5,
// and two slots a team leave 2 and 5 on the bench.
BattleSetup RulesBattle::MakeSetup() {
    BattleSetup setup;
    setup.MatchType = "rules";
    for (const char* user : {"a", "b"}) {
        BattleSetup::SimMonster monster;
        monster.Id = "creature";
        monster.Elements = {"plain"};
        // With 100 as the base, a percentage equals its points: 30 percent of HP is 30.
        monster.HP = monster.Attack = monster.Defense = 100;
        monster.SP = 10;
        monster.Speed = 50;
        monster.Skills = {"strike", "flurry", "stare"};
        BattleSetup::SimTeam team;
        team.BattleSlotsCount = 2;
        team.Users.emplace_back();
        team.Users[0].Id = user;
        team.Users[0].Monsters.assign(3, monster);
        setup.Teams.push_back(team);
    }
    return setup;
}

// Every timeline that the rules ask for, 50 milliseconds long.
std::shared_ptr<AssetDatabase> RulesBattle::MakeTimelines() {
    JsonNode timelines(JsonNode::Kind::Array);
    // The events of a timeline share time 20 of 50, so their place in the list is all that tells
    // their order.
    const auto add = [&](std::string name, std::initializer_list<const char*> events) {
        JsonNode timeline = Parse(R"({"frameRate":60, "length":50})");
        timeline.Set("name", name);
        JsonNode& list = timeline.Set("events", JsonNode(JsonNode::Kind::Array));
        for (const char* event : events) {
            JsonNode& node = list.Append(JsonNode(JsonNode::Kind::Object));
            node.Set("name", event);
            node.Set("time", 20);
        }
        // Appended after its events are filled in, so the result is the same whether Append copies
        // the node or not.
        timelines.Append(timeline);
    };
    // Each name gets the prefix "effect_", as in "effect_damage". An effect that plays another
    // timeline needs its name here.
    for (const char* name : {"damage",
                             "reflect_damage",
                             "miss_attack",
                             "prevent_skill_hit",
                             "prevent_faint",
                             "prevent_use_skill",
                             "intercept_skill",
                             "recover_hp",
                             "recover_sp",
                             "remove_sp",
                             "defeat_monster",
                             "modify_skills_cooldown",
                             "remove_status",
                             "add_boost_attack_positive",
                             "add_boost_attack_negative",
                             "add_boost_defense_positive",
                             "add_boost_defense_negative",
                             "ignores_boost",
                             "remove_boosts",
                             "disable_accessory",
                             "mimic_tamer",
                             "switch_in",
                             "switch_out",
                             "faint"})
        add(std::string("effect_") + name, {"step_start", "step_apply", "step_end"});
    for (const char* name : {"status_add", "status_counter"}) add(name, {"step_apply"});
    // The parts of the second name match the category, element and rarity of strike and flurry;
    // stare is of category status.
    for (const char* name : {"default_status", "default_damage_fire_b"}) add(name, {"skill_start", "skill_hit"});

    auto asset = std::make_shared<TimelinesAsset>();
    JsonNode data(JsonNode::Kind::Object);
    data.Set("timelines", timelines);
    std::string problem;
    // ASSERT_ macros need a function that returns void, so a failure here is reported and the
    // function goes on.
    EXPECT_TRUE(asset->TryRead(data, problem)) << problem;
    // This database holds just the timelines; the assets made from the game data are in a second
    // one, and the constructor hands both to the context.
    auto assets = std::make_shared<AssetDatabase>();
    assets->Add(asset);
    return assets;
}

}  // namespace Ostrels
