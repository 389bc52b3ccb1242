/*
 * Tests the graph that leads from one screen to the next. Graphs are loaded from JSON as layers of
 * nodes and tagged links, then asked for the next node, for parents and for asset ids; saving and
 * loading again must lose nothing. Broken data is refused with an exception, while the form that
 * authors write is read by UIGraphSource, which collects problems as text.
 */
#include <gtest/gtest.h>

#include "engine/world/AssetCatalogue.h"
#include "engine/world/World.h"
#include "framework/core/objects/Tags.h"
#include "framework/ui/navigation/UIGraphSource.h"
#include "tests/framework/core/TestApplication.h"

namespace Ostrels {
namespace {

using Common::JsonNode;

// A syntax error is reported but does not stop the test, which goes on with whatever json holds
// then.
JsonNode Parse(std::string_view text) {
    JsonNode json;
    Common::JsonError error;
    EXPECT_TRUE(JsonNode::TryParse(text, json, &error)) << error.ToString();
    return json;
}

// Two scenes; 10 holds the container 20 and a layer-wide link with tag 7 to 13.
constexpr const char* Sample = R"({"Layers": [
    {"Id": 0, "Nodes": [{"Id": 10, "AssetType": 2, "AssetId": "menu", "AssetReferences": [
                            {"Key": "snow", "AssetGUID": "g", "AssetId": "menu snow"}, {"Key": ""}]},
                        {"Id": 50, "AssetType": 3, "AssetId": "machines"}],
     "Links": [{"SourceNodeId": 50, "PortData": {"Tag": -1}, "TargetNodeId": 10}]},
    {"Id": 10, "Nodes": [{"Id": 11, "Type": 1, "AssetId": "hub"}, {"Id": 12, "Type": 3}, {"Id": 13, "Tags": [3, 1]},
                         {"Id": 20, "ContentMode": 1, "CanGoBack": true}],
     "Links": [{"SourceNodeId": 12, "PortData": {"Tag": 7}, "TargetNodeId": 13},
               {"SourceNodeId": 20, "PortData": {"Tag": 8}, "TargetNodeId": 11}]},
    {"Id": 20, "Nodes": [{"Id": 21, "Type": 1}, {"Id": 22, "Type": 2}],
     "Links": [{"SourceNodeId": 21, "PortData": {"Tag": 8}, "TargetNodeId": 22},
               {"SourceNodeId": 21, "PortData": {"Tag": 9}, "TargetNodeId": 22}]},
    {"Id": 99, "Nodes": []}]})";

TEST(GraphTest, LinksLeadThroughContainersAndLayers) {
    UIGraphData graph;
    graph.Load(Parse(Sample));
    struct Case {
        // No node of the sample has the id 0, so it can stand for a null result.
        int32_t From, Tag, To;  // 0: nowhere
    };
    // A layer bears the id of the node whose inside it is: layer 20 is the inside of node 20. So
    // 21 by 8 reaches 22, leaves the container, and follows 20's own link with tag 8 to 11. By 9
    // it also reaches 22, but 20 has no link with that tag. 11 has no link with tag 7 itself and
    // uses the one of 12, the layer-wide node beside it.
    const Case cases[] = {
        {10, -1, 11},               // to the entry inside
        {11, 7, 13},                // from anywhere in the layer
        {12, 8, 0},                 // the layer-wide node itself looks no further
        {21, 8, 11},                // out of the container, along the container's own link
        {21, 9, 0},                 // out of the container, which leads nowhere
        {20, 7, 13},  {50, -1, 0},  // a screen with machines enters its layer by itself
    };
    for (const Case& test : cases) {
        const UINodeData* next = graph.FindNextNode(*graph.FindNode(test.From), test.Tag);
        EXPECT_EQ(next ? next->Id : 0, test.To) << test.From << " by " << test.Tag;
    }
    // From 21 up through its container 20 to 10, which lies in the outermost layer.
    EXPECT_EQ(graph.GetMaxParentNode(*graph.FindNode(21)).Id, 10);
    EXPECT_EQ(graph.GetParentContentType(*graph.FindNode(21)), NodeContentMode::Replace);
    // A scene is found by the asset id of one of its variants as well as by its main one.
    EXPECT_EQ(graph.FindSceneNode("menu snow"), graph.FindNode(10));
    EXPECT_EQ(graph.FindNode(10)->GetAssetIdToLoad(AssetIdLoader{"snow"}), "menu snow");
    // No variant has this key, so the main asset id is used.
    EXPECT_EQ(graph.FindNode(10)->GetAssetIdToLoad(AssetIdLoader{"rain"}), "menu");

    // Two saves are compared, not a save with the sample, because loading leaves things out: the
    // empty layer 99 and the reference with an empty key are gone in the copy.
    JsonNode once, twice;
    graph.Save(once);
    UIGraphData copy;
    copy.Load(once);
    copy.Save(twice);
    EXPECT_EQ(once, twice);
    EXPECT_EQ(copy.FindLayer(99), nullptr);
    EXPECT_EQ(copy.FindNode(10)->AssetReferences.size(), 1u);
    EXPECT_EQ(copy.FindNode(13)->Tags, (std::vector<int32_t>{3, 1}));
    EXPECT_TRUE(copy.FindNode(20)->CanGoBack);
}

TEST(GraphTest, ABrokenGraphIsRefused) {
    // In turn: two nodes with one id, two layers with one id, a link without a target, and a link
    // from node 5, which does not exist.
    const char* const broken[] = {
        R"({"Layers": [{"Nodes": [{"Id": 1}, {"Id": 1}]}]})",
        R"({"Layers": [{"Id": 2}, {"Id": 2}]})",
        R"({"Layers": [{"Nodes": [{"Id": 1}], "Links": [{"SourceNodeId": 1}]}]})",
        R"({"Layers": [{"Nodes": [{"Id": 1}], "Links": [{"SourceNodeId": 5, "PortData": {}, "TargetNodeId": 1}]}]})",
    };
    for (const char* text : broken) {
        UIGraphData graph;
        EXPECT_THROW(graph.Load(Parse(text)), std::invalid_argument) << text;
    }
    // A graph without layers is valid; it has no entry to offer.
    UIGraphData empty;
    empty.Load(Parse(R"({"Layers": []})"));
    EXPECT_EQ(empty.FindFirstEntryNode(), nullptr);
}

TEST(GraphTest, TheAuthorHearsOfEveryMistake) {
    struct Case {
        const char* Text;
        const char* Problem;  // empty: all is well
    };
    // Each faulty text contains a single mistake, since exactly one problem is expected. The
    // second and third differ in how a node may be reached: "menu" has nothing leading to it and
    // is reported, while "shop" has a tag and passes.
    const Case cases[] = {
        {R"({"nodes": {"menu": {"scene": "Menu", "opened": "first", "anywhere": {"say": "message"},
              "nodes": {"hub": {"entry": true, "screen": "hub"}, "message": {"screen": "m"}}}}})",
         ""},
        {R"({"nodes": {"menu": {"scene": "Menu"}}})", "menu: nothing leads there"},
        {R"({"nodes": {"shop": {"screen": "shop", "tags": ["door"]}}})", ""},
        {R"({"nodes": {"menu": {"scene": "Menu", "opened": "first", "links": {"shop": "shopp"}}}})",
         "menu, shop, shopp: there is no such node"},
        {R"({"nodes": {"a": {"opened": "x", "nodes": {"b": {"entry": true}}}, "b": {"opened": "x"}}})",
         "b: another node has the same id"},
        {R"({"nodes": {"a": {"opened": "x", "nodes": {"b": {"entry": true, "links": {"out": "exit"}}}}}})",
         "b: a link leads out of its container, and from there nowhere"},
        {R"({"nodes": {"a": {"opened": "x", "screeen": "s"}}})", "a: nobody reads \"screeen\""},
        {R"({"nodes": {"a": {"opened": "x", "children": "Both"}}})", "a: \"children\" cannot be \"Both\""},
    };
    Engine::World world;
    // Done before any Read, as the reader gets this catalogue to look names up in.
    TagExt::AddSymbols(world.Assets());
    for (const Case& test : cases) {
        std::vector<std::string> problems;
        UIGraphSource::Read(Parse(test.Text), world.Assets(), problems);
        if (*test.Problem == 0) {
            EXPECT_EQ(problems, std::vector<std::string>()) << test.Text;
        } else {
            // Fatal, because problems[0] is read next. Only the beginning of the message is
            // compared, so its ending may change freely.
            ASSERT_EQ(problems.size(), 1u) << test.Text;
            EXPECT_TRUE(problems[0].starts_with(test.Problem)) << problems[0];
        }
    }
}

}  // namespace
}  // namespace Ostrels
