/*
 * Reads, indexes, searches and writes the navigation graph. Load fills the layers from JSON, and
 * GenerateLinks then builds the lookup tables on which the Find methods depend, so a graph made in
 * code answers nothing useful before that call. The tables hold pointers into the layers' node
 * vectors, which therefore must not grow or shrink afterwards. FindNextNode is where a link, an
 * Exit node and an Any node come together to give the next screen. Save writes the layers alone,
 * since the tables and ParentId can be derived again.
 */
#include "framework/ui/navigation/UIGraphData.h"

#include <algorithm>
#include <stdexcept>
#include <unordered_set>

#include "framework/core/values/JSONObjectExt.h"
#include "framework/services/Logger.h"

namespace Ostrels {

using namespace JSONObjectExt;

// AssetType is not in the JSON of a reference; UINodeData::Load hands down the node's own.
void UINodeData::AssetReference::Load(const JsonNode& json) {
    Key = json.GetText("Key");
    EditorAssetGUID = json.GetText("AssetGUID");
    EditorAssetName = json.GetText("EditorAssetName");
    AssetId = json.GetText("AssetId");
}

// The three asset fields are written together or not at all, and EditorAssetGUID decides: whoever
// fills AssetId in code must fill that as well.
void UINodeData::AssetReference::Save(JsonNode& json) const {
    if (!Key.empty()) json.Set("Key", Key);
    if (EditorAssetGUID.empty()) return;
    json.Set("AssetGUID", EditorAssetGUID);
    json.Set("EditorAssetName", EditorAssetName);
    json.Set("AssetId", AssetId);
}

void UINodeData::Load(const JsonNode& json) {
    Id = json.GetInt("Id");
    Text = json.GetText("Text");
    GetField(json, "Position", Position);
    EditorAssetGUID = json.GetText("AssetGUID");
    EditorAssetName = json.GetText("EditorAssetName");
    AssetId = json.GetText("AssetId");
    std::vector<int32_t> tags;
    // A node without tags has no value here, which differs from an empty list; Save keeps the two
    // apart.
    Tags.reset();
    if (GetArray(json, "Tags", tags)) Tags = std::move(tags);
    GetField(json, "AssetType", AssetType, NodeAssetType::Content);
    GetField(json, "Type", Type);
    GetField(json, "ContentMode", ContentMode);
    GetField(json, "AssetLoadingMode", AssetLoadingMode);
    CanGoBack = json.GetBool("CanGoBack");
    GetCollection(json, "AssetReferences", AssetReferences);
    for (AssetReference& reference : AssetReferences) reference.AssetType = AssetType;
}

void UINodeData::Save(JsonNode& json) const {
    json.Set("Id", Id);
    json.Set("Text", Text);
    json.Set("Position", JsonNode(JsonNode::Kind::Object));
    SetField(json, "Position", Position);
    json.Set("AssetGUID", EditorAssetGUID);
    json.Set("EditorAssetName", EditorAssetName);
    json.Set("AssetId", AssetId);
    if (Tags) {
        JsonNode tags(JsonNode::Kind::Array);
        for (const int32_t tag : *Tags) tags.Append(tag);
        json.Set("Tags", std::move(tags));
    }
    SetEnumField(json, "AssetType", AssetType);
    SetEnumField(json, "Type", Type);
    SetEnumField(json, "ContentMode", ContentMode);
    SetEnumField(json, "AssetLoadingMode", AssetLoadingMode);
    json.Set("CanGoBack", CanGoBack);
    // An entry with neither key nor address can pick nothing, so it is dropped, and the whole
    // array with it when no other is left.
    std::vector<AssetReference> references;
    std::ranges::copy_if(AssetReferences, std::back_inserter(references), [](const AssetReference& reference) {
        return !reference.AssetId.empty() || !reference.Key.empty();
    });
    if (!references.empty()) SetCollection(json, "AssetReferences", references);
}

// The cast gives null for empty data or data of another type, and an unknown key finds nothing;
// both end at the node's own AssetId. Among equal keys the first one counts. The result refers
// into the node and lives no longer than it.
const std::string& UINodeData::GetAssetIdToLoad(const std::any& customData) const {
    if (const auto* loader = std::any_cast<AssetIdLoader>(&customData)) {
        const auto found = std::ranges::find(AssetReferences, loader->Key, &AssetReference::Key);
        if (found != AssetReferences.end()) return found->AssetId;
    }
    return AssetId;
}

JsonNode UIPortData::Save() const {
    JsonNode json;
    json.Set("Tag", Tag);
    return json;
}

void UILinkData::Load(const JsonNode& json) {
    SourceNodeId = json.GetInt("SourceNodeId");
    const JsonNode* port = json.Find("PortData");
    if (!port || !port->IsObject()) {
        throw std::invalid_argument("A link from the node " + std::to_string(SourceNodeId) + " has no PortData");
    }
    PortData.Tag = port->GetInt("Tag");
    TargetNodeId = json.GetInt("TargetNodeId");
}

void UILinkData::Save(JsonNode& json) const {
    json.Set("SourceNodeId", SourceNodeId);
    json.Set("PortData", PortData.Save());
    json.Set("TargetNodeId", TargetNodeId);
}

void UIGraphLayer::Load(const JsonNode& json) {
    Id = json.GetInt("Id");
    GetCollection(json, "Links", Links);
    GetCollection(json, "Nodes", Nodes);
    FindSpecialNodes();
}

// Sets pointers but does not clear them. It must run again after a change to Nodes that moves the
// elements.
void UIGraphLayer::FindSpecialNodes() {
    for (const UINodeData& node : Nodes) {
        if (node.Type == NodeType::Entry) EntryNode = &node;
        if (node.Type == NodeType::Any) AnyNode = &node;
    }
}

// The old graph goes before anything is read, so node pointers taken from it end here, even when
// reading throws.
void UIGraphData::Load(const JsonNode& json) {
    *this = {};
    const JsonNode* layers = json.Find("Layers");
    if (layers && layers->Count() == 0) return;
    if (layers) {
        for (const JsonNode& element : layers->Children()) {
            UIGraphLayer layer;
            layer.Load(element);
            AddLayer(std::move(layer));
        }
    }
    GenerateLinks();
}

void UIGraphData::AddLayer(UIGraphLayer layer) {
    if (FindLayer(layer.Id)) {
        throw std::invalid_argument("The layer " + std::to_string(layer.Id) + " exists already");
    }
    // Moving the layer hands over the buffer of its vector, so EntryNode and AnyNode stay right.
    // The unique_ptr keeps the layer in place when _layers grows.
    _layers.push_back(std::make_unique<UIGraphLayer>(std::move(layer)));
}

// Works in two passes, because a link may start in a layer that comes later, and the node that
// owns a layer lies in another one. All nodes must be known before the first AddLink. The tables
// are cleared first, so it can be called again.
void UIGraphData::GenerateLinks() {
    _sceneNodes.clear();
    _nodeLinks.clear();
    _nodesById.clear();
    for (const auto& layer : _layers) {
        for (UINodeData& node : layer->Nodes) {
            node.ParentId = layer->Id;
            if (node.AssetType == NodeAssetType::Scene) {
                // The first node to claim an address keeps it. A scene node is found by its own
                // address and by those of its references.
                _sceneNodes.emplace(node.AssetId, &node);
                for (const auto& reference : node.AssetReferences) _sceneNodes.emplace(reference.AssetId, &node);
            }
            if (!_nodesById.emplace(node.Id, &node).second) {
                throw std::invalid_argument("The node " + std::to_string(node.Id) + " exists twice");
            }
        }
    }
    for (const auto& layer : _layers) {
        // Entering a container means going on to its entry node: a layer 7 with the entry node 9
        // gives the link from 7 to 9 under DefaultTag. State machines are left out, as
        // FindNextNode follows no default link from them.
        const UINodeData* owner = layer->Id != 0 ? FindNode(layer->Id) : nullptr;
        if (owner && layer->EntryNode && owner->AssetType != NodeAssetType::StateMachine) {
            AddLink({layer->Id, {UILinkData::DefaultTag}, layer->EntryNode->Id}, layer->Id);
        }
        for (const UILinkData& link : layer->Links) AddLink(link, layer->Id);
    }
}

// Only the source has to exist. A link to an unknown target is kept, and FindNextNode gives null
// for it.
void UIGraphData::AddLink(const UILinkData& link, int32_t layerId) {
    if (!FindNode(link.SourceNodeId)) {
        throw std::invalid_argument("A link starts at the node " + std::to_string(link.SourceNodeId) +
                                    ", which does not exist");
    }
    // One target for each source and tag: the first stays, a later one is only logged.
    if (!_nodeLinks[link.SourceNodeId].emplace(link.PortData.Tag, link.TargetNodeId).second) {
        Logger::LogError("The node " + std::to_string(link.SourceNodeId) + " in the layer " + std::to_string(layerId) +
                         " have duplicated tag outputs links");
    }
}

const UIGraphLayer* UIGraphData::FindLayer(int32_t id) const {
    const auto found = std::ranges::find_if(_layers, [id](const auto& layer) { return layer->Id == id; });
    return found == _layers.end() ? nullptr : found->get();
}

const UINodeData* UIGraphData::FindNode(int32_t id) const {
    const auto found = _nodesById.find(id);
    return found == _nodesById.end() ? nullptr : found->second;
}

const UINodeData* UIGraphData::FindSceneNode(const std::string& assetId) const {
    const auto found = _sceneNodes.find(assetId);
    return found == _sceneNodes.end() ? nullptr : found->second;
}

const UINodeData* UIGraphData::FindFirstEntryNode() const {
    const UIGraphLayer* root = FindLayer(0);
    return root ? root->EntryNode : nullptr;
}

// Looks for the node's own link first, then for one of its layer's Any node. An own link wins even
// if its target is missing.
const UINodeData* UIGraphData::FindNextNode(const UINodeData& node, int32_t tag) const {
    if (tag == UILinkData::DefaultTag && node.AssetType == NodeAssetType::StateMachine) return nullptr;
    const auto links = _nodeLinks.find(node.Id);
    const auto link = links == _nodeLinks.end() ? decltype(links->second.end())() : links->second.find(tag);
    if (links != _nodeLinks.end() && link != links->second.end()) {
        const UINodeData* next = FindNode(link->second);
        const UINodeData* parent = FindNode(node.ParentId);
        // An Exit node is not a place to stay. If node 5 inside node 3 leads to an exit by tag 8,
        // the answer is where node 3 leads by tag 8, and so on outwards. Without a node around it
        // the exit itself is returned.
        return next && next->Type == NodeType::Exit && parent ? FindNextNode(*parent, tag) : next;
    }
    const UIGraphLayer* layer = FindLayer(node.ParentId);
    // The test for Any ends the recursion when the Any node has no such link either.
    return node.Type != NodeType::Any && layer && layer->AnyNode ? FindNextNode(*layer->AnyNode, tag) : nullptr;
}

// A parent that shows nothing itself always overlays its children and a state machine always
// replaces them, whatever their ContentMode says. Nodes of the root layer get None.
NodeContentMode UIGraphData::GetParentContentType(const UINodeData& node) const {
    const UINodeData* parent = FindNode(node.ParentId);
    if (!parent) return NodeContentMode::None;
    switch (parent->AssetType) {
        case NodeAssetType::None:
            return NodeContentMode::Overlay;
        case NodeAssetType::StateMachine:
            return NodeContentMode::Replace;
        default:
            return parent->ContentMode;
    }
}

// Climbs until no node has the parent's id: from a node in layer 12, itself in layer 4 of the
// root, it returns node 4. This needs the id 0 to stay free, and no layer to lie inside itself.
const UINodeData& UIGraphData::GetMaxParentNode(const UINodeData& node) const {
    const UINodeData* outermost = &node;
    while (const UINodeData* parent = FindNode(outermost->ParentId)) outermost = parent;
    return *outermost;
}

void UIGraphData::Save(JsonNode& json) const {
    std::vector<const UIGraphLayer*> live;
    for (const auto& layer : _layers) {
        const auto holds = [&layer](const auto& other) {
            return std::ranges::find(other->Nodes, layer->Id, &UINodeData::Id) != other->Nodes.end();
        };
        // The root layer has no node of its own, so it is kept by its id.
        if (layer->Id == 0 || std::ranges::any_of(_layers, holds)) live.push_back(layer.get());
    }
    std::ranges::sort(live, {}, &UIGraphLayer::Id);

    JsonNode layers(JsonNode::Kind::Array);
    for (const UIGraphLayer* layer : live) {
        std::vector<UILinkData> links = layer->Links;
        // Sorting gives the same text for the same graph. It must be stable for links, since the
        // first of two with the same source and tag wins when they are read. Links and nodes are
        // sorted as copies, because the tables point into the originals.
        std::ranges::stable_sort(links, {}, &UILinkData::SourceNodeId);
        std::vector<UINodeData> nodes = layer->Nodes;
        std::ranges::sort(nodes, {}, &UINodeData::Id);
        JsonNode element;
        element.Set("Id", layer->Id);
        SetCollection(element, "Links", links);
        SetCollection(element, "Nodes", nodes);
        layers.Append(std::move(element));
    }
    json.Set("Layers", std::move(layers));
}

}  // namespace Ostrels
