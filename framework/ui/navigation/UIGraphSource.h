// The navigation graph as people write it. The file navigation/graph.json of a content folder reads:
//
//     { "nodes": {
//         "menu": { "scene": "scenes/Menu", "children": "Overlay",
//             "anywhere": { "message_popup": "menu_message" },
//             "nodes": {
//                 "hub": { "entry": true, "screen": "menu/hub", "links": { "shop": "shop" } },
//                 "shop": { "screen": "menu/shop", "goBack": true },
//                 "menu_message": { "screen": "popups/message", "goBack": true }
//     } } } }
//
// A node shows one of "scene", "screen", "machines" (a screen with machines of its own) and "reference"; one without
// any only holds others. "assets" lists alternatives by key. "children" is "Overlay" or "Replace". "preload" is
// "Always" or "OnScene". "tags" are names. "links" lead from the node, "anywhere" from every node inside it, each tag
// to the name of a node or to "exit", which leaves it to the node around. "opened" says who opens a node that no link
// leads to; those with the tag "door" are opened by the menu. "goBack" lets the player leave a node, also from the
// nodes inside it that do not say otherwise.
//
// The ids of nodes and tags are those that templates get for "node:hub" and "tag:shop".
#pragma once
#include <string>
#include <vector>

#include "framework/ui/navigation/UIGraphData.h"

namespace Engine {
class AssetCatalogue;
}

namespace Ostrels::UIGraphSource {

/// Problems name everything that is wrong: unknown words and nodes, ids that occur twice, nodes that nothing leads to.
UIGraphData Read(const Common::JsonNode& source, const Engine::AssetCatalogue& assets,
                 std::vector<std::string>& problems);

/// Everything that is wrong with the file, also what it shows and nobody has authored.
std::vector<std::string> Check(Engine::AssetCatalogue& assets);

/// Makes the configuration text "uiData" from the file. Call it before the configurations are read.
void AddTo(Engine::AssetCatalogue& assets);

}  // namespace Ostrels::UIGraphSource
