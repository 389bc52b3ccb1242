/*
 * Pins down how loosely typed JSON is turned into C++ values and back. The reading helpers tell a
 * missing member, which yields the fallback and false, from a member of the wrong kind, which
 * mostly yields a zero value. Template helpers repeat that check over many types, first for single
 * values and then for lists. The writing case compares the complete text, so the order of members,
 * repeated keys and the treatment of empty input are all part of the expected result.
 */
#include "framework/core/values/JSONObjectExt.h"

#include <gtest/gtest.h>

using namespace Ostrels;
using namespace Ostrels::JSONObjectExt;

namespace {

JsonNode Parse(std::string_view text) {
    JsonNode node;
    // ASSERT_TRUE can't be used in a function that returns a value, so a bad text is reported here
    // and the test goes on with whatever the node holds.
    EXPECT_TRUE(JsonNode::TryParse(text, node)) << text;
    return node;
}

struct Record {
    int32_t A = 0;
    void Deserialize(const JsonNode& json) { A = json.GetInt("a"); }
    void Load(const JsonNode& json) { Deserialize(json); }
    void Save(JsonNode& json) const { json.Set("a", A); }
    bool operator==(const Record&) const = default;
};
enum class Colour { Red, Green };

// The fallback should differ from the zero value where the two outcomes are to be told apart:
// {"k":"5"} read as a number gives true and 0, while {} gives false and 9.
template <class T>
void ExpectField(const char* json, bool exists, T value, T fallback) {
    T read{};
    EXPECT_EQ(GetField(Parse(json), "k", read, fallback), exists) << json;
    EXPECT_EQ(read, value) << json;
}

TEST(JSONObjectExt, ReadsMembersWithAFallbackForMissingOnesOnly) {
    ExpectField<int32_t>(R"({"k":"5"})", true, 0, 9);
    ExpectField<int32_t>(R"({"k":2.5})", true, 0, 9);
    ExpectField<int32_t>(R"({"k":null})", true, 0, 9);
    ExpectField<int32_t>(R"({})", false, 9, 9);
    ExpectField<uint32_t>(R"({"k":4294967295})", true, 4294967295u, 9);
    // This is 2^32 + 1, which would shrink to 1 if it passed through 32 bits.
    ExpectField<int64_t>(R"({"k":4294967297})", true, 4294967297, 9);
    ExpectField<float>(R"({"k":3})", true, 3, 9);
    // A number read as a string keeps its spelling, including the trailing zero.
    ExpectField<std::string>(R"({"k":1.50})", true, "1.50", "x");
    ExpectField<bool>(R"({"k":1})", true, false, true);
    // Enum values aren't checked against the declared names, so 99 comes through unchanged.
    ExpectField<Colour>(R"({"k":99})", true, Colour(99), Colour::Green);
    ExpectField<Colour>(R"({})", false, Colour::Green, Colour::Green);
    // The missing Y becomes 0 and not 7, because the fallback replaces a whole vector and never a
    // single part of it.
    ExpectField<glm::vec2>(R"({"k":{"X":1}})", true, {1, 0}, {7, 7});
    ExpectField<glm::vec3>(R"({"k":{"Z":1.5,"X":2}})", true, {2, 0, 1.5f}, {7, 7, 7});
    ExpectField<Record>(R"({"k":{"a":4}})", true, {4}, {7});
    ExpectField<Record>(R"({})", false, {7}, {7});
}

template <class T>
void ExpectList(const char* json, bool exists, const std::vector<T>& expected) {
    // Starts with one stale element, so the comparison fails if the reader appends instead of
    // replacing, or leaves the list alone when the member is missing.
    std::vector<T> read{T{}};
    EXPECT_EQ(GetList(Parse(json), "k", read), exists) << json;
    EXPECT_EQ(read, expected) << json;
}

TEST(JSONObjectExt, ReadsAnythingAsAList) {
    ExpectList<int32_t>(R"({"k":7})", true, {7});
    ExpectList<int32_t>(R"({"k":null})", true, {0});
    ExpectList<int32_t>(R"({"k":{"x":1,"y":2}})", true, {1, 2});
    // An element of the wrong kind turns into a zero value but keeps its place, so positions still
    // match the source.
    ExpectList<int32_t>(R"({"k":["1",2]})", true, {0, 2});
    ExpectList<int32_t>(R"({})", false, {});
    ExpectList<std::string>(R"({"k":["a",5,null]})", true, {"a", "", ""});
    ExpectList<bool>(R"({"k":[true,1]})", true, {true, false});
    ExpectList<double>(R"({"k":["1.5",1.5]})", true, {0, 1.5});
    ExpectList<Record>(R"({"k":[{"a":1},{"a":2}]})", true, {{1}, {2}});
    ExpectList<Record>(R"({"k":"x"})", true, {{0}});

    std::vector<Record> records;
    // A bare string read without a key is refused as a list of records, although the same string
    // under a key gave one default record above.
    EXPECT_FALSE(GetList(Parse(R"("x")"), records));
    std::vector<std::string> texts;
    EXPECT_TRUE(GetList(Parse(R"("x")"), texts));
    EXPECT_EQ(texts, std::vector<std::string>{"x"});

    std::vector<int32_t> numbers;
    // Unlike GetList, these two insist on a real array: the single 7 isn't wrapped, and the
    // fallback is used.
    EXPECT_FALSE(GetArray(Parse(R"({"k":7})"), "k", numbers, {1}));
    EXPECT_EQ(numbers, std::vector<int32_t>{1});
    EXPECT_FALSE(GetCollection(Parse(R"({"k":7})"), "k", records, {{3}}));
    EXPECT_EQ(records, std::vector<Record>{{3}});
}

TEST(JSONObjectExt, ReadsDecimalsAndDatesAlikeInEveryCountry) {
    struct Case {
        const char* Text;
        bool Parsed;
        double Value;
    };
    for (const Case& c : std::initializer_list<Case>{{"1.5", true, 1.5},
                                                     {" -1,234.5 ", true, -1234.5},
                                                     {"+7", true, 7},
                                                     {"1e5", false, 0},
                                                     {"abc", false, 0},
                                                     {"", false, 0},
                                                     {"inf", false, 0},
                                                     {"1.5x", false, 0}}) {
        JsonNode json;
        json.Add("k", c.Text);
        // Starts at 9 so that a failed parse is seen to write 0. The fallback of 3 is kept for a
        // missing member, as checked after the loop.
        double value = 9;
        EXPECT_EQ(GetDecimal(json, "k", value, 3), c.Parsed) << c.Text;
        EXPECT_EQ(value, c.Value) << c.Text;
    }
    double value = 0;
    EXPECT_FALSE(GetDecimal(Parse("{}"), "k", value, 3));
    EXPECT_EQ(value, 3);

    DateTime date;
    EXPECT_TRUE(GetDate(Parse(R"({"k":"0001-01-01T00:00:01"})"), "k", date));
    // One second after the first moment of year 1, so ticks count from there.
    EXPECT_EQ(date.Ticks, DateTime::TicksPerSecond);
    EXPECT_FALSE(GetDate(Parse(R"({"k":"soon"})"), "k", date, {5}));
    EXPECT_EQ(date.Ticks, 0);
    EXPECT_FALSE(GetDate(Parse("{}"), "k", date, {5}));
    EXPECT_EQ(date.Ticks, 5);
}

TEST(JSONObjectExt, WritesIntoWhatIsThere) {
    JsonNode json = Parse(R"({"v":{"X":5,"other":1},"n":0})");
    SetField(json, "v", glm::vec2(1, 2.5f));
    // Only X and Y are replaced: "other" survives, and X moves behind it because it is taken out
    // and added anew.
    EXPECT_EQ(json.ToText(), R"({"v":{"other":1,"X":1,"Y":2.5},"n":0})");

    json.Clear();
    const std::vector<int32_t> numbers{1, 2};
    SetField(json, "a", numbers);
    // Setting an array that exists extends it, so the two calls leave 1, 2, 1, 2.
    SetField(json, "a", numbers);
    SetField(json, "none", std::span<const int32_t>());
    // AddField doesn't look for an existing key, which is why "t" appears twice in the text. An
    // empty list of strings is written as [], but an empty list of floats as null.
    AddField(json, "t", std::vector<std::string>());
    AddField(json, "t", std::vector<std::string>{"x"});
    AddField(json, "f", std::vector<float>());
    SetEnumField(json, "e", Colour::Green);
    SetField(json, "r", Record{3});
    SetCollection(json, "c", std::vector<Record>{{1}, {2}});
    SetCollection(json, "empty", std::vector<Record>());
    EXPECT_EQ(json.ToText(), R"({"a":[1,2,1,2],"none":null,"t":[],"t":["x"],"f":null,"e":1,"r":{"a":3},)"
                             R"("c":[{"a":1},{"a":2}],"empty":null})");
    // The result refers to the node inside the tree, so the member set through it is found again
    // by the next line.
    CreateAndGetField(json, "new").Set("x", 1);
    EXPECT_EQ(GetNode(json, "new").GetInt("x"), 1);
    EXPECT_TRUE(GetNode(json, "missing").IsObject());
}

}  // namespace
