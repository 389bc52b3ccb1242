#include "common/json/JsonNode.h"

#include <gtest/gtest.h>

using Common::JsonError;
using Common::JsonNode;

namespace {

JsonNode Parse(std::string_view text) {
    JsonNode node;
    JsonError error;
    EXPECT_TRUE(JsonNode::TryParse(text, node, &error)) << text << "\n" << error.ToString();
    return node;
}

TEST(JsonNode, WritesBackWhatItRead) {
    for (const char* text : {
             R"({"b":1,"a":[1.50,-0,1e3,"x"],"b":{"":null},"c":true,"d":false})",
             R"([])",
             R"({})",
             R"([[],{}])",
             R"(7)",
             R"("top")",
             R"(null)",
             R"(true)",
             R"("\"\\\n\t\u0001é日本")",
             R"([123456789012345678901234567890])",
         }) {
        EXPECT_EQ(Parse(text).ToText(), text);
        EXPECT_EQ(Parse(Parse(text).ToText(true)), Parse(text));
    }
    EXPECT_EQ(Parse("\xEF\xBB\xBF {\"k\" : \"\\u00e9\\ud83d\\ude00\\/\" } \n").ToText(), "{\"k\":\"é😀/\"}");
}

TEST(JsonNode, KeepsTheStoredViewOfEveryKind) {
    struct Case {
        const char* Json;
        const char* Text;
        int64_t Long;
        int32_t Int;
        double Double;
        bool Bool;
    };
    for (const Case& c : std::initializer_list<Case>{
             {"1.50", "1.50", 0, 0, 1.5, false},
             {"2.0", "2.0", 0, 0, 2, false},
             {"-3", "-3", -3, -3, -3, false},
             {"4294967297", "4294967297", 4294967297, 1, 4294967297.0, false},
             {"9223372036854775807", "9223372036854775807", INT64_MAX, -1, 9223372036854775807.0, false},
             {"9223372036854775808", "9223372036854775808", 0, 0, 9223372036854775808.0, false},
             {"12e2", "12e2", 1200, 1200, 1200, false},
             {"5e-1", "5e-1", 0, 0, 0.5, false},
             {"1e300", "1e300", 0, 0, 1e300, false},
             {"\"5\"", "5", 0, 0, 0, false},
             {"true", "", 0, 0, 0, true},
             {"null", "", 0, 0, 0, false},
         }) {
        const JsonNode node = Parse(c.Json);
        EXPECT_EQ(node.Text(), c.Text) << c.Json;
        EXPECT_EQ(node.Long(), c.Long) << c.Json;
        EXPECT_EQ(node.Int(), c.Int) << c.Json;
        EXPECT_EQ(node.Double(), c.Double) << c.Json;
        EXPECT_EQ(node.Bool(), c.Bool) << c.Json;
    }
}

TEST(JsonNode, MembersKeepTheirOrderAndTheFirstOfEqualKeysWins) {
    JsonNode node = Parse(R"({"a":1,"b":2,"a":3})");
    EXPECT_EQ(node.GetInt("a"), 1);
    EXPECT_EQ(node.GetInt("missing", 9), 9);
    node.Set("a", 4);
    EXPECT_EQ(node.ToText(), R"({"b":2,"a":3,"a":4})");
    node.Add("b", "x");
    EXPECT_EQ(node.ToText(), R"({"b":2,"a":3,"a":4,"b":"x"})");
    EXPECT_EQ(Parse("[1]").Find("0"), nullptr);

    JsonNode fresh;
    fresh.Append(0.1f);
    fresh.Append(true);
    fresh.Append(std::numeric_limits<double>::infinity());
    EXPECT_EQ(fresh.ToText(), "[0.1,true,null]");
}

TEST(JsonNode, RefusesBrokenTextAndTellsWhere) {
    struct Case {
        std::string Text;
        size_t Line;
    };
    for (const Case& c : std::initializer_list<Case>{
             {"", 1},
             {" \n ", 2},
             {"{", 1},
             {"[1,2", 1},
             {"[1,]", 1},
             {"[1 2]", 1},
             {"{\"a\" 1}", 1},
             {"{\"a\":}", 1},
             {"{\"a\":1,}", 1},
             {"{a:1}", 1},
             {"[01]", 1},
             {"[1.]", 1},
             {"[+1]", 1},
             {"[-]", 1},
             {"[1e]", 1},
             {"[.5]", 1},
             {"[nul]", 1},
             {"nulll", 1},
             {"[truee]", 1},
             {"[\"\\x\"]", 1},
             {"[\"\\ud800\"]", 1},
             {"[\"open]", 1},
             {"[1] 2", 1},
             {"{} }", 1},
             {"[}", 1},
             {"{\"a\":1]", 1},
             {"[\"line\nbreak\"]", 2},
             {"[1,\n2,\n\n x]", 4},
             {"{\n\"a\": tru\n}", 2},
             {"[\n\"\xff\"]", 2},
             {"[1]]", 1},
             {"1 2", 1},
             {"[1,,2]", 1},
             {"\"a\" \"b\"", 1},
         }) {
        JsonNode node(5);
        JsonError error;
        EXPECT_FALSE(JsonNode::TryParse(c.Text, node, &error)) << c.Text;
        EXPECT_TRUE(node.IsNull()) << c.Text;
        EXPECT_EQ(error.Line, c.Line) << c.Text << " " << error.ToString();
        EXPECT_FALSE(error.Message.empty());
    }
}

TEST(JsonNode, RefusesDocumentsBeyondTheLimits) {
    const auto nested = [](size_t depth) { return std::string(depth, '[') + std::string(depth, ']'); };
    JsonNode node;
    EXPECT_TRUE(JsonNode::TryParse(nested(20), node, nullptr, {.MaxDepth = 20}));
    EXPECT_FALSE(JsonNode::TryParse(nested(21), node, nullptr, {.MaxDepth = 20}));
    EXPECT_FALSE(JsonNode::TryParse(nested(1'000'000), node));
    EXPECT_TRUE(JsonNode::TryParse("[1]", node, nullptr, {.MaxBytes = 3}));
    EXPECT_FALSE(JsonNode::TryParse("[12]", node, nullptr, {.MaxBytes = 3}));
}

}  // namespace
