// The graph of everything that the game can show: screens, pop-ups and scenes, and how one leads to the next.
#pragma once
#include <any>
#include <cstdint>
#include <glm/vec2.hpp>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "common/json/JsonNode.h"

namespace Ostrels {

enum class NodeType : int32_t {
    None = 0,
    /// Where its layer starts.
    Entry = 1,
    /// A link to it goes on from the containing node, with the same tag.
    Exit = 2,
    /// Its links count for every node of its layer that has none of its own for the tag.
    Any = 3,
};
enum class NodeAssetType : int32_t {
    None = 0,
    /// A template that is the screen.
    Content = 1,
    Scene = 2,
    /// A template that runs machines of its own over the node's layer.
    StateMachine = 3,
    /// An object that is there already.
    Reference = 4,
};
/// How the children of a node share it: one at a time, or one over the other.
enum class NodeContentMode : int32_t { None = 0, Replace = 1, Overlay = 2 };
enum class NodeAssetLoadingMode : int32_t { Default = 0, PreloadKeepAlways = 1, PreloadOnScene = 2 };

/// Custom data that picks one of a node's assets, such as the scene of a stage.
struct AssetIdLoader {
    std::string Key;
};

class UINodeData {
public:
    struct AssetReference {
        std::string Key;
        std::string EditorAssetGUID;
        std::string EditorAssetName;
        std::string AssetId;
        NodeAssetType AssetType = NodeAssetType::None;

        void Load(const Common::JsonNode& json);
        void Save(Common::JsonNode& json) const;
    };

    int32_t Id = 0;
    /// The layer that holds the node, which is the node around it; 0 for the root layer.
    int32_t ParentId = 0;
    std::optional<std::vector<int32_t>> Tags;
    std::string Text;
    glm::vec2 Position{0};
    NodeType Type = NodeType::None;
    NodeAssetType AssetType = NodeAssetType::None;
    NodeContentMode ContentMode = NodeContentMode::None;
    NodeAssetLoadingMode AssetLoadingMode = NodeAssetLoadingMode::Default;
    /// The player may leave the node by going back.
    bool CanGoBack = false;
    std::vector<AssetReference> AssetReferences;
    std::string EditorAssetGUID;
    std::string EditorAssetName;
    /// The address of what is shown.
    std::string AssetId;

    void Load(const Common::JsonNode& json);
    void Save(Common::JsonNode& json) const;
    /// The asset that an AssetIdLoader picks, else the node's own.
    const std::string& GetAssetIdToLoad(const std::any& customData) const;
};

struct UIPortData {
    int32_t Tag = 0;

    Common::JsonNode Save() const;
};

struct UILinkData {
    /// Followed when a node is entered, to what it shows first.
    static constexpr int32_t DefaultTag = -1;

    int32_t SourceNodeId = 0;
    UIPortData PortData;
    int32_t TargetNodeId = 0;

    /// Throws std::invalid_argument without a port.
    void Load(const Common::JsonNode& json);
    void Save(Common::JsonNode& json) const;
};

/// The nodes inside one node.
struct UIGraphLayer {
    int32_t Id = 0;
    std::vector<UILinkData> Links;
    std::vector<UINodeData> Nodes;
    // Both point into Nodes, or are null. Set them once the nodes are complete.
    const UINodeData* EntryNode = nullptr;
    const UINodeData* AnyNode = nullptr;

    UIGraphLayer() = default;
    UIGraphLayer(UIGraphLayer&&) = default;
    UIGraphLayer& operator=(UIGraphLayer&&) = default;

    void Load(const Common::JsonNode& json);
    /// The last node of type Entry and the last of type Any.
    void FindSpecialNodes();
};

/// Nodes stay where they are, so others may hold pointers to them as long as the graph lives.
class UIGraphData {
public:
    /// Throws std::invalid_argument when ids occur twice or a link starts nowhere.
    void Load(const Common::JsonNode& json);
    /// Leaves out layers whose node is gone.
    void Save(Common::JsonNode& json) const;

    /// For graphs that are made in code; GenerateLinks comes after the last one. Throws as Load does.
    void AddLayer(UIGraphLayer layer);
    void GenerateLinks();

    const std::vector<std::unique_ptr<UIGraphLayer>>& Layers() const { return _layers; }

    // Null when there is none.
    const UIGraphLayer* FindLayer(int32_t id) const;
    const UINodeData* FindNode(int32_t id) const;
    const UINodeData* FindSceneNode(const std::string& assetId) const;
    /// The application's first node.
    const UINodeData* FindFirstEntryNode() const;
    const UINodeData* FindNextNode(const UINodeData& node, int32_t tag) const;

    /// How the node shares its parent with its siblings.
    NodeContentMode GetParentContentType(const UINodeData& node) const;
    /// The outermost node around it, or the node itself.
    const UINodeData& GetMaxParentNode(const UINodeData& node) const;

private:
    void AddLink(const UILinkData& link, int32_t layerId);

    std::vector<std::unique_ptr<UIGraphLayer>> _layers;
    std::unordered_map<std::string, const UINodeData*> _sceneNodes;
    std::unordered_map<int32_t, std::unordered_map<int32_t, int32_t>> _nodeLinks;  // source, tag, target
    std::unordered_map<int32_t, const UINodeData*> _nodesById;
};

}  // namespace Ostrels
