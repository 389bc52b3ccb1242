/*
 * Runs content documents through CheckContent and compares what it reports, then looks at how the
 * shipped content uses the rules. Check gathers the reported problems into one text, which must be
 * empty for the shipped file and name the planted flaws of a broken one in a temporary folder. The
 * last test walks from items to ability slots to type names and compares those with the registered
 * item classes.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <set>

#include "simulation/data/ContentData.h"
#include "simulation/data/RulesData.h"
#include "simulation/rules/setup/BattleContent.h"
#include "simulation/rules/setup/ContentCheck.h"

namespace Ostrels {
namespace {

// Returns the problems one to a line. Along the way it holds CheckContent to its own answer: true
// exactly when nothing was reported.
std::string Check(const std::string& path) {
    DataTypeClasses classes;
    EXPECT_TRUE(classes.Initialize());
    std::string problems;
    const bool sound =
        CheckContent(path, [&](const ContentProblem& problem) { problems += problem.ToString() + "\n"; });
    EXPECT_EQ(sound, problems.empty());
    return problems;
}

TEST(ContentTests, ShippedContentHasNoProblem) {
    EXPECT_EQ(Check(CONTENT_DIR "/gamedata.json"), "");
}

TEST(ContentTests, TellsWhereAProblemIs) {
    const std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / "ostrels_content_check";
    std::filesystem::create_directories(folder);
    const std::string path = folder / "broken.json";
    // The unnamed stream is destroyed at the end of the statement, which closes the file before
    // Check reads it.
    std::ofstream(path) << R"({
        "Skills": [
            {"id": "zap", "element": "plasma", "category": "damage", "rarity": "b", "numberOfHits": "1",
             "target": "monster", "spCost": 1, "cooldown": 0, "priority": 0, "colour": "red",
             "ab": [{"id": "hurt", "trigger": "on_end_of_turn"}]},
            {"id": "zap"}],
        "Accessories": [{"id": "hat", "ab": [{"id": "brave"}]},
                        {"id": "cap", "ab": [{"id": "hurt", "trigger": "on_end_of_turn", "context": "zapped"}]}],
        "Conditionals": [{"id": "zapped", "type": "SkillIsCategory", "arg1": "equal", "arg2": "damage"}],
        "Abilities": [{"id": "hurt", "type": "DealDamage", "abilityKey": "hurt", "arg2": "luck", "arg3": "value", "arg4": 5},
                      {"id": "brave", "type": "MonsterStat", "abilityKey": "brave", "arg1": "attack", "arg2": "value", "arg3": 1}],
        "Emotes": {}})";
    const std::string problems = Check(path);
    // The lines may come in any order and among others, so each is searched for alone. Some flaws
    // lie in what the document leaves out, such as a rarity for hat or the Monsters fragment.
    for (const char* expected :
         {"Skills / zap / element: there is no plasma in Elements",
          "Skills / zap / numberOfHits: the value \"1\" is of a wrong kind",
          "Skills / zap / colour: nobody reads this key", "Skills / zap / id: occurs twice",
          "Skills / zap / ab: hurt does nothing without targets", "Skills / card_rest: the game needs this item",
          "Accessories / hat / rarity: The field rarity of type string not found in hat",
          "Accessories / hat / ab: brave speaks for every creature",
          "Accessories / cap / ab: zapped asks about a skill, but on_end_of_turn has none", "Emotes: is not an array",
          "Abilities / hurt / arg2: The field arg2 of type AbilityBaseValue with value luck can't be parsed",
          "Monsters: the document has no such fragment", "timelines.json: can't be read"})
        EXPECT_NE(problems.find(expected), std::string::npos) << expected << "\nin\n" << problems;

    std::ofstream(path) << "{\n  \"Skills\": [}";
    // The new text replaces the old file and breaks on its second line, where a brace follows the
    // open bracket. Position 0 means that the report begins with the path and that line.
    EXPECT_EQ(Check(path).find(path + ": line 2"), 0u);
    EXPECT_EQ(Check("/nowhere.json"), "/nowhere.json: can't be read\n");
    // The checks above are not fatal, so the folder is removed even after a failed one.
    std::filesystem::remove_all(folder);
}

// Playing the content exercises the rules: every kind of ability and condition is used by something that can be played.
TEST(ContentTests, UsesEveryKindOfAbilityAndCondition) {
    BattleContent content;
    std::string problem;
    ASSERT_TRUE(content.TryLoad(CONTENT_DIR "/gamedata.json", problem)) << problem;
    const GameData& data = content.GameData();

    std::set<std::string> abilities, conditionals;
    const auto collect = [&](const auto& fragment) {
        for (const auto& item : fragment.Items()) {
            for (const AbilityContainerData& slot : item->Abilities()) {
                abilities.insert(slot.Id());
                // Conditionals hang on the slot in three lists; being used in one of them is
                // enough.
                for (const auto* ids :
                     {&slot.InvokerConditionals(), &slot.ContainerConditionals(), &slot.ContextConditionals()})
                    conditionals.insert(ids->begin(), ids->end());
            }
        }
    };
    collect(*data.GetDataFragment<SkillsData>());
    collect(*data.GetDataFragment<AccessoriesData>());
    collect(*data.GetDataFragment<StatusesData>());
    collect(*data.GetDataFragment<StagesData>());
    collect(*data.GetDataFragment<TamerSkillsData>());

    // Ids become kinds here: an ability or condition counts under the type text of its data, so
    // several ids may stand for one kind.
    std::set<std::string> used;
    for (const std::string& id : abilities) used.insert(data.FindItem<AbilitiesData>(id)->Data()->GetText("type"));
    for (const std::string& id : conditionals)
        used.insert(data.FindItem<ConditionalsData>(id)->Data()->GetText("type"));
    DataTypeClasses classes;
    classes.Initialize();
    for (const std::string_view name : DataTypeClasses::Instance()->ItemClassNames()) {
        const auto item = DataTypeClasses::Instance()->CreateItem(name);
        // An object of each class is made just to ask for its base; classes that are neither
        // abilities nor conditionals pass without being used.
        const bool rule = dynamic_cast<AbilityData*>(item.get()) || dynamic_cast<ConditionalData*>(item.get());
        EXPECT_TRUE(!rule || used.contains(std::string(name))) << name;
    }
}

}  // namespace
}  // namespace Ostrels
