/*
 * Turns the navigation file that people write, with names and nested nodes, into a UIGraphData
 * with numeric ids and flat layers. Reader does the work and gathers problems as text instead of
 * stopping at the first, so one run reports many. Check returns these problems together with
 * missing templates. AddTo registers the file and a text asset made from it: a request for that
 * asset reads the graph, logs its problems and saves it in the form that UIGraphData::Load takes.
 */
#include "framework/ui/navigation/UIGraphSource.h"

#include <algorithm>
#include <set>

#include "engine/world/AssetCatalogue.h"
#include "engine/world/Files.h"
#include "engine/world/Log.h"
#include "engine/world/Template.h"
#include "framework/core/values/IntUtils.h"

namespace Ostrels {
namespace {

using Common::JsonNode;

// The address under which both Check and the text asset look for the parsed file.
constexpr const char* FileAddress = "graph";
/// The first screen of the menu has a button for every node with this tag.
constexpr const char* DoorTag = "door";

/// The text of the file, before it is a graph.
struct GraphFile {
    JsonNode Text;
};

// What a node shows is told by which of these keys it has. If it has several, the last in this
// order stays and a problem is reported.
constexpr std::pair<const char*, NodeAssetType> AssetKeys[] = {{"screen", NodeAssetType::Content},
                                                               {"scene", NodeAssetType::Scene},
                                                               {"machines", NodeAssetType::StateMachine},
                                                               {"reference", NodeAssetType::Reference}};
constexpr std::pair<const char*, NodeContentMode> ContentModes[] = {{"Overlay", NodeContentMode::Overlay},
                                                                    {"Replace", NodeContentMode::Replace}};
constexpr std::pair<const char*, NodeAssetLoadingMode> LoadingModes[] = {
    {"Always", NodeAssetLoadingMode::PreloadKeepAlways}, {"OnScene", NodeAssetLoadingMode::PreloadOnScene}};
// The keys of a node that are read besides those in AssetKeys. A new key must be added here too,
// or ReadNode reports it as one that nobody reads.
constexpr std::string_view OtherKeys[] = {"assets", "children", "preload", "tags",   "links",
                                          "nodes",  "anywhere", "entry",   "goBack", "opened"};

// Serves a single Read: the layers are moved out at its end, while names and links stay behind. It
// keeps references to the catalogue and the problem list, so both must outlive it.
class Reader {
public:
    Reader(const Engine::AssetCatalogue& assets, std::vector<std::string>& problems)
        : _assets(assets), _problems(problems) {}

    // Links are checked only after all layers are read, because a link may name a node further
    // down or in another container.
    UIGraphData Read(const JsonNode& source) {
        ReadLayer("", 0, source);
        for (const auto& [id, name] : _links) {
            if (!_names.contains(id)) _problems.push_back(name + ": there is no such node");
        }
        UIGraphData graph;
        for (UIGraphLayer& layer : _layers) {
            // Links to unknown nodes were reported above. Left in, they would lead nowhere in
            // CheckReachable and be reported again.
            std::erase_if(layer.Links, [this](const UILinkData& link) { return !_names.contains(link.TargetNodeId); });
            layer.FindSpecialNodes();
            graph.AddLayer(std::move(layer));
        }
        graph.GenerateLinks();
        CheckReachable(graph);
        return graph;
    }

private:
    // A number given in the catalogue under "node:name" or "tag:name" comes first, else the hash
    // of the bare name. The same name thus gives the same id at each call, which lets links be
    // made before their targets are read. Two names may share a hash; Add catches that for nodes.
    int32_t IdOf(const char* kind, const std::string& name) {
        JsonNode value;
        if (_assets.ReadSymbol(std::string(kind) + ":" + name, value) == Engine::AssetCatalogue::SymbolResult::Found) {
            return value.Int();
        }
        return IntUtils::GetDeterministicHashCode(name);
    }

    // A missing key gives the enum's zero value, None or Default. An unknown word does the same,
    // but is reported.
    template <class Value, size_t Count>
    Value Choose(const std::string& node, const JsonNode& source, const char* key,
                 const std::pair<const char*, Value> (&choices)[Count]) {
        const JsonNode* const word = source.Find(key);
        if (!word) return {};
        for (const auto& [name, value] : choices) {
            if (word->Text() == name) return value;
        }
        _problems.push_back(node + ": \"" + key + "\" cannot be \"" + word->Text() + "\"");
        return {};
    }

    /// Adds the node, unless its id is taken.
    void Add(UIGraphLayer& layer, UINodeData node) {
        // _names covers all layers, not just this one, as ids must be unique in the whole graph.
        // The node that came first stays.
        if (!_names.emplace(node.Id, node.Text).second) {
            _problems.push_back(node.Text + ": another node has the same id, " + std::to_string(node.Id));
            return;
        }
        layer.Nodes.push_back(std::move(node));
    }

    // Adds a node that the file does not spell out. It shows nothing, and its name comes from its
    // container, such as "shop.any" or "shop.exit", so each container has its own.
    void AddSpecial(UIGraphLayer& layer, const std::string& name, NodeType type) {
        UINodeData node;
        node.Text = name;
        node.Id = IdOf("node", name);
        node.Type = type;
        Add(layer, std::move(node));
    }

    // The keys of links are tags and the values are names of nodes. Null links add nothing. In the
    // container "shop", the link "done" to "exit" becomes a link with the tag "done" to the node
    // "shop.exit".
    void AddLinks(UIGraphLayer& layer, const std::string& container, const std::string& from, const JsonNode* links) {
        for (size_t i = 0; links && i < links->Keys().size(); i++) {
            const std::string& target = links->Children()[i].Text();
            const std::string exit = container + ".exit";
            const bool isExit = target == "exit";
            // The Exit node is made at the first link that needs it; later links of the layer find
            // it by its name.
            if (isExit && std::ranges::find(layer.Nodes, exit, &UINodeData::Text) == layer.Nodes.end()) {
                AddSpecial(layer, exit, NodeType::Exit);
            }
            const int32_t targetId = IdOf("node", isExit ? exit : target);
            _links.emplace_back(targetId, from + ", " + links->Keys()[i] + ", " + target);
            layer.Links.push_back({IdOf("node", from), {IdOf("tag", links->Keys()[i])}, targetId});
        }
    }

    // Stores the layer of one container and then goes into its nodes, so outer layers come before
    // inner ones. A node without "nodes" gets no layer. The parameter anywhere is a copy: what a
    // container adds reaches the layers inside it, but not its siblings.
    void ReadLayer(const std::string& container, int32_t id, const JsonNode& source, bool canGoBack = false,
                   JsonNode anywhere = {}) {
        const JsonNode* const nodes = source.Find("nodes");
        if (!nodes) return;
        UIGraphLayer layer;
        layer.Id = id;
        for (size_t i = 0; i < nodes->Keys().size(); i++) {
            const JsonNode& node = nodes->Children()[i];
            Add(layer, ReadNode(nodes->Keys()[i], node, canGoBack));
            const bool isDoor =
                node.Find("tags") && std::ranges::any_of(node.Find("tags")->Children(),
                                                         [](const auto& tag) { return tag.Text() == DoorTag; });
            // These nodes are opened without a link, so CheckReachable starts from them too. For
            // "opened" its presence is enough, even with the value false.
            if (isDoor || node.Find("opened")) _opened.insert(IdOf("node", nodes->Keys()[i]));
        }
        // What can be opened from everywhere around the container can be from within.
        if (const JsonNode* const own = source.Find("anywhere")) {
            for (size_t i = 0; i < own->Keys().size(); i++) anywhere.Set(own->Keys()[i], own->Children()[i]);
        }
        if (anywhere.Count() > 0) {
            // The links of "anywhere" start at an Any node, which FindNextNode asks when a node
            // has no link of its own for the tag. Each layer inside gets such a node, because that
            // search looks only at the node's own layer.
            AddSpecial(layer, container + ".any", NodeType::Any);
            AddLinks(layer, container, container + ".any", &anywhere);
        }
        for (size_t i = 0; i < nodes->Keys().size(); i++) {
            AddLinks(layer, container, nodes->Keys()[i], nodes->Children()[i].Find("links"));
        }
        _layers.push_back(std::move(layer));
        for (size_t i = 0; i < nodes->Keys().size(); i++) {
            const JsonNode& node = nodes->Children()[i];
            // A node's "goBack" is also the default for what it holds. If a container says true
            // and a node in it says false, the nodes inside that one start from false.
            ReadLayer(nodes->Keys()[i], IdOf("node", nodes->Keys()[i]), node, node.GetBool("goBack", canGoBack),
                      anywhere);
        }
    }

    UINodeData ReadNode(const std::string& name, const JsonNode& source, bool canGoBack) {
        UINodeData node;
        node.Text = name;
        node.Id = IdOf("node", name);
        node.Type = source.GetBool("entry") ? NodeType::Entry : NodeType::None;
        node.CanGoBack = source.GetBool("goBack", canGoBack);
        node.ContentMode = Choose(name, source, "children", ContentModes);
        node.AssetLoadingMode = Choose(name, source, "preload", LoadingModes);
        // Must come before the assets below, whose entries take over the node's AssetType.
        for (const auto& [key, type] : AssetKeys) {
            const JsonNode* const asset = source.Find(key);
            if (!asset) continue;
            if (node.AssetType != NodeAssetType::None) _problems.push_back(name + ": it can show only one thing");
            node.AssetType = type;
            node.AssetId = node.EditorAssetGUID = node.EditorAssetName = asset->Text();
        }
        if (const JsonNode* const assets = source.Find("assets")) {
            for (size_t i = 0; i < assets->Keys().size(); i++) {
                const std::string& address = assets->Children()[i].Text();
                // The address goes into all three fields, because AssetReference::Save leaves out
                // AssetId when EditorAssetGUID is empty.
                node.AssetReferences.push_back({assets->Keys()[i], address, address, address, node.AssetType});
            }
        }
        if (const JsonNode* const tags = source.Find("tags")) {
            // An empty "tags" still gives a list, while a missing one leaves Tags without a value.
            node.Tags.emplace();
            for (const JsonNode& tag : tags->Children()) node.Tags->push_back(IdOf("tag", tag.Text()));
        }
        // A misspelt key would otherwise be ignored silently.
        for (const std::string& key : source.Keys()) {
            const bool isAsset =
                std::ranges::any_of(AssetKeys, [&key](const auto& known) { return key == known.first; });
            if (!isAsset && std::ranges::find(OtherKeys, key) == std::end(OtherKeys)) {
                _problems.push_back(name + ": nobody reads \"" + key + "\"");
            }
        }
        return node;
    }

    // Walks the graph from the first entry node and the opened ones, then reports every node that
    // the walk missed. It needs the ParentId values and tables of GenerateLinks.
    void CheckReachable(const UIGraphData& graph) {
        std::set<int32_t> reached;
        std::vector<int32_t> open(_opened.begin(), _opened.end());
        if (const UINodeData* first = graph.FindFirstEntryNode()) open.push_back(first->Id);
        while (!open.empty()) {
            const int32_t id = open.back();
            open.pop_back();
            const UINodeData* const node = graph.FindNode(id);
            // Each node is handled once, which ends the walk in graphs with circles. The parent id
            // 0 of the root layer finds no node and is skipped here.
            if (!node || !reached.insert(id).second) continue;
            // Whoever is here is in the containers around as well, and may follow their links and those of the layer.
            open.push_back(node->ParentId);
            // Asked of the layer directly, since a state machine has no default link to its entry
            // node.
            if (const UIGraphLayer* const layer = graph.FindLayer(id); layer && layer->EntryNode) {
                open.push_back(layer->EntryNode->Id);
            }
            const UIGraphLayer* const layer = graph.FindLayer(node->ParentId);
            for (const UILinkData& link : layer->Links) {
                const UINodeData* const source = graph.FindNode(link.SourceNodeId);
                // From a node one can take its own links and those of the layer's Any node, but
                // not those of its siblings.
                if (source != node && source->Type != NodeType::Any) continue;
                // Resolves exits on the way, so the walk goes on at the place outside the
                // container. Null means that no container around it has a link for the tag.
                if (const UINodeData* const next = graph.FindNextNode(*source, link.PortData.Tag)) {
                    open.push_back(next->Id);
                } else if (_deadLinks.insert({source->Id, link.PortData.Tag}).second) {
                    _problems.push_back(source->Text + ": a link leads out of its container, and from there nowhere");
                }
            }
        }
        for (const auto& layer : graph.Layers()) {
            for (const UINodeData& node : layer->Nodes) {
                // Any and Exit nodes only pass links on, so nobody has to arrive at them.
                const bool isReal = node.Type == NodeType::None || node.Type == NodeType::Entry;
                if (isReal && !reached.contains(node.Id)) _problems.push_back(node.Text + ": nothing leads there");
            }
        }
    }

    const Engine::AssetCatalogue& _assets;
    std::vector<std::string>& _problems;
    std::vector<UIGraphLayer> _layers;
    std::map<int32_t, std::string> _names;
    // Kept apart from the layers, so that a target that does not exist can be reported as "cart,
    // done, shop".
    std::vector<std::pair<int32_t, std::string>> _links;  // target, and how people call the link
    std::set<int32_t> _opened;
    // Source and tag of links already reported. An Any node's link comes up for every reached node
    // of its layer, but is reported once.
    std::set<std::pair<int32_t, int32_t>> _deadLinks;
};

}  // namespace

UIGraphData UIGraphSource::Read(const JsonNode& source, const Engine::AssetCatalogue& assets,
                                std::vector<std::string>& problems) {
    return Reader(assets, problems).Read(source);
}

// An empty result means that nothing was found. Without the file there is just the one message, as
// nothing else can be checked.
std::vector<std::string> UIGraphSource::Check(Engine::AssetCatalogue& assets) {
    const auto file = assets.Find<GraphFile>(FileAddress);
    if (!file) return {"there is no navigation graph, or it cannot be read"};
    std::vector<std::string> problems;
    const UIGraphData graph = Read(file->Text, assets, problems);
    // Scenes and state machines are looked up as templates too, just like screens.
    const auto check = [&](const std::string& node, const std::string& address) {
        if (!assets.Has(address, typeid(Engine::Template))) {
            problems.push_back(node + ": there is no template \"" + address + "\"");
        }
    };
    for (const auto& layer : graph.Layers()) {
        for (const UINodeData& node : layer->Nodes) {
            // Nodes that show nothing or use an object already there need no template.
            if (node.AssetType == NodeAssetType::None || node.AssetType == NodeAssetType::Reference) continue;
            check(node.Text, node.AssetId);
            for (const auto& reference : node.AssetReferences) check(node.Text, reference.AssetId);
        }
    }
    return problems;
}

void UIGraphSource::AddTo(Engine::AssetCatalogue& assets) {
    constexpr const char* address = "configurations/uiData";
    assets.AddFiles<GraphFile>("navigation", "navigation", {".json"},
                               [](const std::filesystem::path& file) -> std::shared_ptr<const GraphFile> {
                                   auto graph = std::make_shared<GraphFile>();
                                   std::string text;
                                   Common::JsonError error;
                                   // Null tells that there is no usable file; a parse error is
                                   // logged first with the file's path.
                                   if (!Engine::TryReadFile(file, text)) return nullptr;
                                   if (JsonNode::TryParse(text, graph->Text, &error)) return graph;
                                   Engine::Log::Error(error.ToString(), file.string());
                                   return nullptr;
                               });
    // The text asset exists only as long as the graph file does, so a missing file shows up as a
    // missing asset.
    const auto has = [&assets](const std::string& wanted) {
        return wanted == address && assets.Has(FileAddress, typeid(GraphFile));
    };
    // Builds the graph anew at each call. Problems are logged but do not hold the asset back: it
    // carries what could be read. The lambdas refer to the catalogue they are given to, so they
    // must not outlive it.
    const auto load = [&assets](const std::string&) -> Engine::AssetValue {
        const auto file = assets.Find<GraphFile>(FileAddress);
        if (!file) return {};
        std::vector<std::string> problems;
        const UIGraphData graph = Read(file->Text, assets, problems);
        for (const std::string& problem : problems) Engine::Log::Error(problem, "The navigation graph");
        JsonNode json;
        graph.Save(json);
        return {"uiData", address, typeid(Engine::TextAsset),
                std::make_shared<Engine::TextAsset>(Engine::TextAsset{json.ToText()})};
    };
    assets.AddSource({"text", typeid(Engine::TextAsset), has,
                      [has] { return has(address) ? std::vector<std::string>{address} : std::vector<std::string>(); },
                      load});
}

}  // namespace Ostrels
