#pragma once
#include <gtest/gtest.h>

#include "common/json/JsonFile.h"
#include "common/json/JsonNode.h"
#include "simulation/kit/Random.h"

namespace Ostrels {

inline constexpr const char* UsualTriggers[] = {"on_monster_take_skill", "on_end_of_turn"};
inline constexpr const char* AllTriggers[] = {"on_first_turn",
                                              "on_end_of_turn",
                                              "on_monster_before_use_skill",
                                              "on_monster_after_use_skill",
                                              "on_monster_cause_skill_damage",
                                              "on_monster_take_skill_damage",
                                              "on_monster_lands_skill",
                                              "on_monster_take_skill",
                                              "on_monster_starts_on_battle",
                                              "on_monster_enter_battle",
                                              "on_monster_leaves_battle",
                                              "on_monster_faint",
                                              "on_monster_faint_by_skill",

                                              "on_stage_start",
                                              "on_stage_end",

                                              "on_monster_boost_taken",
                                              "on_monster_status_taken",
                                              "on_monster_prevent_take_skill"};

// The shipped content with its abilities dealt out anew: any ability under any conditions, on anything that carries
// them.
inline std::string ShuffledContent(int seed, std::span<const char* const> triggers = UsualTriggers) {
    Common::JsonNode data;
    std::string problem;
    EXPECT_TRUE(Common::TryReadJsonFile(CONTENT_DIR "/gamedata.json", data, problem)) << problem;
    RandomGenerator random{static_cast<uint32_t>(seed)};
    const auto oneOf = [&](const char* fragment) {
        const auto& items = data.Find(fragment)->Children();
        return items[random.Next(0, static_cast<int>(items.size()))].GetText("id");
    };
    for (const char* stat : {"attack", "defense", "speed", "hp", "sp"})
        for (const char* type : {"MonsterStat", "MonsterBaseStat"})
            for (const int percentage : {60, 130}) {
                Common::JsonNode& ability = data.Find("Abilities")->Append({});
                ability.Set("id", type + std::string(stat) + std::to_string(percentage));
                ability.Set("type", type);
                ability.Set("abilityKey", "");
                ability.Set("arg1", stat);
                ability.Set("arg2", "percentage");
                ability.Set("arg3", percentage);
            }
    for (const char* fragment : {"Status", "Accessories", "Traits", "TamerSkills", "Stages", "Skills"})
        for (Common::JsonNode& item : data.Find(fragment)->Children()) {
            if (item.GetText("id").starts_with("card_")) continue;
            Common::JsonNode& slots = item.Set("ab", Common::JsonNode(Common::JsonNode::Kind::Array));
            for (int i = random.Next(0, 4); i > 0; --i) {
                Common::JsonNode& slot = slots.Append({});
                slot.Set("id", oneOf("Abilities"));
                slot.Set("targets", oneOf("AbilityTargets"));
                slot.Set("trigger", triggers[random.Next(0, static_cast<int>(triggers.size()))]);
                for (const char* tested : {"invoker", "container"})
                    if (random.Next(0, 2)) slot.Set(tested, oneOf("Conditionals"));
            }
        }
    return data.ToText();
}

}  // namespace Ostrels
