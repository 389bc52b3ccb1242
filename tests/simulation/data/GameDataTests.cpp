/*
 * Checks how game data gets from JSON text into typed items, and what is logged on the way. The
 * first tests read single fields through ExpectRead; the GameDataTests fixture loads small
 * documents into a GameData and compares the remaining items and the log lines. Loading needs an
 * initialized DataTypeClasses, which the fixture provides and the registry test withholds on
 * purpose. The rest covers ranges, percentages and random draws.
 */
#include "simulation/data/GameData.h"

#include <gtest/gtest.h>

#include "simulation/data/ContentData.h"
#include "simulation/data/RulesData.h"
#include "tests/simulation/LogCapture.h"

namespace Ostrels {
namespace {

using Common::JsonNode;
using Lines = std::vector<std::string>;
constexpr auto LogError = JSONFieldNotFound::LogError;

// Text that does not parse fails the test but does not stop it; the node is returned all the same.
JsonNode Parse(std::string_view text) {
    JsonNode node;
    Common::JsonError error;
    EXPECT_TRUE(JsonNode::TryParse(text, node, &error)) << error.ToString();
    return node;
}

// What a reader makes of the key "k", what it answers, and what it says about it.
template <class T>
void ExpectRead(std::string_view object, const T& expected, bool found, const Lines& lines) {
    SCOPED_TRACE(object);
    LogCapture log;
    // Starts at the type's default, which is therefore what a test expects where nothing could be
    // read.
    T value{};
    EXPECT_EQ(JSONUtils::GetField(Parse(object), value, "k", LogError), found);
    EXPECT_EQ(value, expected);
    EXPECT_EQ(log.Take(), lines);
}

TEST(JSONUtilsTests, ReadsNumbersIntoWhatTheFieldHolds) {
    // Numbers beyond the type end at its nearest limit: 70000 becomes 65535 and -5 becomes 0. Text
    // in place of a number gives 0 but counts as found, without a message. A missing key is
    // reported with the object's id if it has one.
    ExpectRead<uint16_t>(R"({"k":70000})", 65535, true, {});
    ExpectRead<uint16_t>(R"({"k":-5})", 0, true, {});
    ExpectRead<int16_t>(R"({"k":40000})", 32767, true, {});
    ExpectRead<uint8_t>(R"({"k":256})", 255, true, {});
    ExpectRead<int32_t>(R"({"k":"7"})", 0, true, {});
    ExpectRead<int32_t>(R"({"id":"x"})", 0, false, {"error: The field k of type int not found in x"});
    ExpectRead<int32_t>("{}", 0, false, {"error: The field k of type int not found"});
}

TEST(JSONUtilsTests, ReadsWordsAndReportsBadOnesByTheirRule) {
    ExpectRead(R"({"k":"less"})", ComparisonOperator::Less, true, {});
    // A bad word counts as not found. How much is logged depends on the type: two lines for
    // ComparisonOperator, one for NumericValueMode.
    ExpectRead(R"({"k":"lesser"})", ComparisonOperator::None, false,
               {"error: The field k of type ComparisonOperator with value lesser can't be parsed",
                "error: The field k of type ComparisonOperator not found"});
    ExpectRead(R"({"k":"half"})", NumericValueMode::None, false,
               {"error: The field k of type NumericValueMode with value half can't be parsed"});
    ExpectRead(R"({"k":"luck"})", StatType::Attack, true, {});
    // Case does not matter and an underscore may be missing, but a doubled one is not accepted.
    ExpectRead(R"({"k":"on_end_of_turn"})", AbilityTrigger::OnEndOfTurn, true, {});
    ExpectRead(R"({"k":"ON_ENDOF_TURN"})", AbilityTrigger::OnEndOfTurn, true, {});
    ExpectRead(R"({"k":"on__end_of_turn"})", AbilityTrigger::None, false,
               {"error: The field k of type AbilityTrigger with value on__end_of_turn can't be parsed"});
}

TEST(JSONUtilsTests, ReadsListsAndLeavesOutBadElements) {
    // The 1 is left out and the list still counts as found; the message quotes the whole list. An
    // object gives its values in order, and a single number gives an empty list without a message.
    ExpectRead(R"({"k":["a",1,"b"]})", Lines{"a", "b"}, true,
               {R"(error: The field k of type List<string> with value ["a",1,"b"] can't be parsed)"});
    ExpectRead(R"({"k":{"x":1,"y":2}})", std::vector<int32_t>{1, 2}, true, {});
    ExpectRead(R"({"k":5})", std::vector<int32_t>{}, true, {});
}

TEST(EnumWordsTests, GiveTheKeysOfValues) {
    // SP stays one word, while MonsterAlly is split at its capital.
    EXPECT_EQ(GetKey(StatType::SP), "sp");
    EXPECT_EQ(GetKey(StatType::None), "none");
    EXPECT_EQ(GetKey(SkillTarget::MonsterAlly), "monster_ally");
}

// Sets up the class registry before each test and lets it go afterwards, since only one can be in
// use at a time.
class GameDataTests : public testing::Test {
protected:
    void SetUp() override { ASSERT_TRUE(_classes.Initialize()); }

    // Loads a document with one fragment and gives the log without the other fragments' missing keys.
    Lines Load(std::string_view text) {
        LogCapture log;
        Loaded = Data.Initialize(text);
        Lines lines = log.Take();
        // A small document lacks nearly all fragments, and each of them would add a line. A test
        // that is about such a line cannot use this function.
        std::erase_if(lines, [](const std::string& line) { return line.ends_with("of type JSONObject not found"); });
        return lines;
    }

    GameData Data;
    bool Loaded = false;

private:
    DataTypeClasses _classes;
};

TEST_F(GameDataTests, LoadsWhatIsSoundAndReportsTheRest) {
    // Only a and b remain of the six elements; being disabled does not keep b out. The element
    // without an id, the number and the empty id cause one line between them, the second a
    // another.
    EXPECT_EQ(Load(R"({"Emotes":[{"id":"a"},{},7,{"id":""},{"id":"b","enabled":false},{"id":"a"}]})"),
              (Lines{"error: Error deserializing item of class  EmoteData",
                     "exception: An item with the id a is already there"}));
    EXPECT_TRUE(Loaded);
    const auto* emotes = Data.GetDataFragment<EmotesData>();
    ASSERT_EQ(emotes->Items().size(), 2u);
    EXPECT_TRUE(emotes->Find("a")->Enabled());
    EXPECT_FALSE(emotes->Find("b")->Enabled());
    EXPECT_EQ(emotes->Find(""), nullptr);
    EXPECT_EQ(Data.GetDataFragment("Emotes"), emotes);

    // A fragment of the wrong shape is reported, but the load as a whole still succeeds.
    EXPECT_EQ(Load(R"({"Emotes":{"id":"a"}})"), (Lines{"error: Fragment data is not an array: Emotes"}));
    EXPECT_TRUE(Loaded);
}

TEST_F(GameDataTests, NamesTheClassOfAnAbstractItemByItsType) {
    // Each bad item fails differently: a has no type, c names an unknown class, and d names a
    // class that exists but is no status, which takes two lines. Only b and e are kept.
    EXPECT_EQ(
        Load(R"({"Status":[{"id":"a"},{"id":"b","type":"Condition"},{"id":"c","type":"Conditon"},
                                 {"id":"d","type":"SkillData"},{"id":"e","type":"Volatile","consumeOnUseAbility":1}]})"),
        (Lines{"error: The field type of type string not found in a", "warning: Class with type: Conditon not found",
               "error: Error deserializing item of class  SkillData", "exception: SkillData is no item of Status"}));
    const auto* statuses = Data.GetDataFragment<StatusesData>();
    ASSERT_EQ(statuses->Items().size(), 2u);
    EXPECT_EQ(statuses->Find("b")->GetCategory(), StatusCategory::Condition);
    EXPECT_EQ(statuses->Find("e")->GetCategory(), StatusCategory::Volatile);
    // The document names no asset, so the name is made from the id.
    EXPECT_EQ(statuses->Find("e")->Reference.AssetId, "status_e");
}

TEST_F(GameDataTests, ReadsAbilitySlots) {
    EXPECT_EQ(
        Load(
            R"({"Traits":[{"id":"t","ab":[{"id":"x","trigger":"on_end_of_turn","invoker":" a ,, b"},{"targets":"y"},{"id":"z"}]}],
                       "Skills":[{"id":"s","element":"fire","category":"damage","rarity":"b","target":"monster","spCost":1,
                         "cooldown":0,"priority":0,"ab":[{"id":"x","trigger":"on_end_of_turn"},{"id":"x","applyOnHit":true}]}]})"),
        (Lines{"error: Error processing list ab on data with id t: "
               "AbilityContainerData: Missing id field, ignoring data."}));
    // The slot without an id is dropped, which leaves x and z.
    const auto& slots = Data.FindItem<TraitsData>("t")->Abilities();
    ASSERT_EQ(slots.size(), 2u);
    EXPECT_EQ(slots[0].Trigger(), AbilityTrigger::OnEndOfTurn);
    // Split at the commas and trimmed; the empty part in the middle stays, so positions are kept.
    EXPECT_EQ(slots[0].InvokerConditionals(), (Lines{"a", "", "b"}));
    const auto& skillSlots = Data.FindItem<SkillsData>("s")->Abilities();
    // For skills the written trigger does not count: the first slot says on_end_of_turn and gets
    // the ability trigger all the same. applyOnHit selects the hit trigger. The same id may occur
    // twice.
    EXPECT_EQ(skillSlots[0].Trigger(), AbilityTrigger::OnMonsterUseSkillAbility);
    EXPECT_EQ(skillSlots[1].Trigger(), AbilityTrigger::OnMonsterUseSkillHit);
}

TEST_F(GameDataTests, SurvivesNonsense) {
    const std::string nonsense(10 << 20, '{');
    // Its brackets match, so only the depth can be the reason for refusing it.
    const std::string deep = R"({"Monsters":)" + std::string(100'000, '[') + std::string(100'000, ']') + "}";
    // Left open at the end, so it fails in the loop after a million elements; the "0]}" below
    // completes it. Then it parses, but none of its elements makes an ability.
    std::string mixed = R"({"Abilities":[)";
    for (int i = 0; i < 200'000; ++i) mixed += R"([[],{"id":{"id":[]}},"x",null,-1e999],)";
    for (const std::string& text : {std::string(), std::string("[]x"), nonsense, deep, mixed}) {
        const Lines lines = Load(text);
        EXPECT_FALSE(Loaded);
        ASSERT_EQ(lines.size(), 3u);
        EXPECT_EQ(lines[1], "error: Failed to parse game data");
        EXPECT_EQ(lines[2], "error: Error on Game Data Initialization");
    }
    Load(mixed + "0]}");
    EXPECT_EQ(Data.GetDataFragment("Abilities")->Count(), 0u);
}

TEST_F(GameDataTests, LoadsOnAWorker) {
    // Nothing may be read from Data before get has returned.
    auto loading = Data.InitializeAsync(R"({"Emotes":[{"id":"a"}]})");
    EXPECT_TRUE(loading.get());
    EXPECT_NE(Data.FindItem<EmotesData>("a"), nullptr);
}

TEST_F(GameDataTests, AFragmentThatIsDisposedMeanwhileStaysUninitialised) {
    struct Interrupted final : GameDataFragment<EmoteData> {
        std::string_view GetFragmentName() const override { return "Emotes"; }
        // Disposes of the fragment from within its own initialization. The future still gives true
        // and the item is there, but the fragment must not call itself initialized.
        void AfterInitialize() override { Dispose(); }
    } fragment;
    auto document = std::make_shared<const JsonNode>(Parse(R"({"Emotes":[{"id":"a"}]})"));
    EXPECT_TRUE(fragment.InitializeAsync(document).get());
    EXPECT_EQ(fragment.Count(), 1u);
    EXPECT_FALSE(fragment.Initialized());
}

// Does not use the fixture, whose registry would already be in place.
TEST(GameDataRegistryTests, FailsWithoutClassesAndWithTwoOfOneName) {
    LogCapture log;
    GameData data;
    EXPECT_FALSE(data.Initialize("{}"));
    EXPECT_EQ(log.Take(), (Lines{"error: DataTypeClasses instance not initialized"}));

    // The first registry fails because SkillData is added a second time, yet it keeps its place
    // while it lives. So the second is refused too, and no data can be loaded.
    DataTypeClasses twice, second;
    EXPECT_FALSE(twice.Initialize({[](DataTypeClasses& classes) { classes.Add<SkillData>(); }}));
    EXPECT_FALSE(second.Initialize()) << "another registry is in use";
    EXPECT_FALSE(data.Initialize("{}")) << "nothing can be loaded";
}

TEST(RulesDataTests, RangesBoundByPercentagesRoundedDown) {
    EXPECT_EQ((Range{10, 20}.Clamp(25)), 20);
    EXPECT_EQ((Range{10, 20}.Clamp(5)), 10);
    // With two arguments the range is a percentage of the first and bounds the second: 80 to 120
    // percent of 50 is 40 to 60, so 70 becomes 60. For -50 the bounds are -40 and -60, and the
    // upper one has the last word, so 0 becomes -60.
    EXPECT_EQ((Range{80, 120}.Clamp(50, 70)), 60);
    EXPECT_EQ((Range{80, 120}.Clamp(-50, 0)), -60);
    // Rounded down, not toward zero: -0.01 becomes -1 and 4.5 becomes 4.
    EXPECT_EQ(PercentageOf(-1, 1), -1);
    EXPECT_EQ(PercentageOf(150, 3), 4);
}

TEST_F(GameDataTests, DrawsDifferentStagesOfEachCategory) {
    Load(
        R"({"Stages":[{"id":"a1","category":"aggressive"},{"id":"a2","category":"aggressive"},{"id":"d1","category":"defensive"},
        {"id":"c1","category":"chaotic"},{"id":"a3","category":"aggressive","useAtEndOfBattle":true}],"Scenarios":[{"id":"default"}]})");
    SimKit::RandomGenerator random{7};
    // Three aggressive stages are asked for, but a3 is reserved for the end of the battle, so the
    // two others are all there is. None of the chaotic ones is wanted. The order depends on the
    // seed, hence the sorting.
    auto drawn = Data.GetDataFragment<StagesData>()->GetRandomStagesList(
        {{StageCategory::Aggressive, 3}, {StageCategory::Defensive, 1}, {StageCategory::Chaotic, 0}}, random);
    std::ranges::sort(drawn);
    EXPECT_EQ(drawn, (Lines{"a1", "a2", "d1"}));
    EXPECT_EQ(Data.GetDataFragment<ScenariosData>()->GetRandomScenario(random), "default");
}

}  // namespace
}  // namespace Ostrels
