// A screen or an object as authored, read once and never changed. World::Instantiate makes live copies.
#pragma once
#include <glm/gtc/quaternion.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <memory>
#include <string>
#include <vector>

#include "engine/world/FieldCompiler.h"
#include "engine/world/Object.h"

namespace Engine {

class SceneObject;

class Template {
public:
    struct Part {
        const ClassInfo* Class;
        std::vector<BoundField> Fields;
        bool IsEnabled = true;
    };
    struct Node {
        std::string Name;
        std::string Tag;
        uint32_t Parent = 0;
        uint32_t End = 0;  // one past its last descendant
        bool IsActive = true;
        /// Only there to be copied through a Prototype field; not made with the rest.
        bool IsPrototype = false;
        bool IsRect = false;
        glm::vec3 Position{0};  // of a rectangle: the anchored position and z
        glm::quat Rotation{1, 0, 0, 0};
        glm::vec3 Scale{1};
        glm::vec2 AnchorMin{0.5f}, AnchorMax{0.5f}, Pivot{0.5f}, SizeDelta{100};
        std::vector<Part> Parts;
    };

    /// Its address in the catalogue.
    const std::string& Name() const { return _name; }
    /// Parents stand before their children.
    const std::vector<Node>& Nodes() const { return _nodes; }

private:
    friend class TemplateCompiler;
    std::string _name;
    std::vector<Node> _nodes;
};

/// One live copy: leads from the nodes of the template to what was made from them.
struct TemplateInstance : std::enable_shared_from_this<TemplateInstance> {
    std::shared_ptr<const Template> Source;
    std::vector<Ref<SceneObject>> Objects;  // by node

    /// Null when the object or its component is gone.
    Component* ComponentAt(uint32_t node, uint32_t part) const;
};

}  // namespace Engine
