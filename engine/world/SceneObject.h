// A node of the tree: a name, a place, components and ordered children.
#pragma once
#include <glm/gtc/quaternion.hpp>
#include <glm/mat4x4.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/drawing/Geometry.h"
#include "engine/world/Component.h"
#include "engine/world/Object.h"

namespace Engine {

struct TemplateInstance;
struct Scene;

/// Degrees: turns about z first, then x, then y.
glm::quat EulerRotation(glm::vec3 degrees);
/// The other way round: each from 0 up to 360.
glm::vec3 EulerAngles(glm::quat rotation);
/// Turns z to the direction and keeps y up; no turn for a direction without a length.
glm::quat LookRotation(glm::vec3 direction);

/// Whether re-parenting keeps the values relative to the parent or the place in the world.
enum class Keep { Local, World };

/// There is no separate transform object: a reference to a transform or a rectangle is a Ref<SceneObject>.
/// Functions hand out plain pointers, good until the end of the frame; to keep one, store it in a Ref.
/// Axes: x right, y up, z away from the viewer.
class SceneObject : public Object {
public:
    ~SceneObject() override;

    const std::string& Name() const { return _name; }
    void SetName(std::string name) { _name = std::move(name); }
    /// A free label by which the world finds active objects.
    const std::string& Tag() const { return _tag; }
    void SetTag(std::string tag) { _tag = std::move(tag); }
    World& GetWorld() const { return *_world; }
    /// The scene that it came with; null for an object that survives scene loads.
    const Scene* GetScene() const { return Root()._scene.get(); }
    /// "Shop/Offer/Buy": names from the root down. Siblings of one name are told apart as "Cell[2]", from 0.
    std::string Path() const;

    bool IsActiveSelf() const { return _activeSelf; }
    bool IsActive() const { return _activeInHierarchy; }
    void SetActive(bool active);

    /// Gone at the end of the frame, with everything below it; from now on nothing of it is drawn or touched.
    void Destroy();
    bool IsDestroying() const { return _destroying; }
    void SurviveSceneLoads();

    // --- Tree

    SceneObject* Parent() const { return _parent; }
    const SceneObject& Root() const;
    std::span<SceneObject* const> Children() const { return _children; }
    /// Null makes it a root. A move below itself is refused.
    void SetParent(SceneObject* parent, Keep keep = Keep::Local);
    size_t SiblingIndex() const;
    /// Beyond the end means last.
    void SetSiblingIndex(size_t index);
    void SetAsFirstSibling() { SetSiblingIndex(0); }
    void SetAsLastSibling() { SetSiblingIndex(SIZE_MAX); }
    bool IsChildOf(const SceneObject& ancestor) const;
    /// A descendant by names, "Frame/Title" or "Cell[2]/Icon", also inactive ones; null when there is none.
    SceneObject* Find(std::string_view path) const;

    // --- Components, by class or by interface

    template <class T>
    T* Get() const {
        for (const auto& component : _components) {
            if (component->_destroying) continue;
            if constexpr (std::is_same_v<T, Component>) {
                return component.get();
            } else if (T* match = dynamic_cast<T*>(component.get())) {
                return match;
            }
        }
        return nullptr;
    }
    template <class T>
    std::vector<T*> GetAll() const {
        std::vector<T*> found;
        Collect(found);
        return found;
    }
    /// The first on this object or its descendants, parents before children.
    template <class T>
    T* GetInChildren(bool includeInactive = false) const {
        if (!includeInactive && !_activeInHierarchy) return nullptr;
        if (T* own = Get<T>()) return own;
        for (const SceneObject* child : _children) {
            if (T* match = child->GetInChildren<T>(includeInactive)) return match;
        }
        return nullptr;
    }
    template <class T>
    std::vector<T*> GetAllInChildren(bool includeInactive = false) const {
        std::vector<T*> found;
        CollectInChildren(found, includeInactive);
        return found;
    }
    /// The nearest on this object or its ancestors.
    template <class T>
    T* GetInParents() const {
        for (const SceneObject* object = this; object; object = object->_parent) {
            if (T* match = object->Get<T>()) return match;
        }
        return nullptr;
    }
    /// Adds a component; on an active object its OnCreate and OnEnable run before this returns.
    template <class T>
    T& Add() {
        auto component = std::make_unique<T>();
        T& added = *component;
        component->_hooks = HooksOf<T>();
        Attach(std::move(component), typeid(T));
        return added;
    }
    template <class T>
    T& GetOrAdd() {
        T* existing = Get<T>();
        return existing ? *existing : Add<T>();
    }
    std::span<const std::unique_ptr<Component>> Components() const { return _components; }

    // --- Place

    glm::vec3 LocalPosition() const;
    void SetLocalPosition(glm::vec3 position);
    glm::quat LocalRotation() const { return _rotation; }
    void SetLocalRotation(glm::quat rotation);
    /// Degrees from 0 up to 360, in the order of EulerRotation.
    glm::vec3 LocalEulerAngles() const { return EulerAngles(_rotation); }
    void SetLocalEulerAngles(glm::vec3 degrees) { SetLocalRotation(EulerRotation(degrees)); }
    glm::vec3 LocalScale() const { return _scale; }
    void SetLocalScale(glm::vec3 scale);

    glm::vec3 Position() const { return glm::vec3(LocalToWorld()[3]); }
    void SetPosition(glm::vec3 position);
    glm::quat Rotation() const;
    void SetRotation(glm::quat rotation);
    /// The product of all scales up to the root.
    glm::vec3 LossyScale() const;
    glm::vec3 Forward() const { return Rotation() * glm::vec3(0, 0, 1); }
    void SetForward(glm::vec3 direction);

    const glm::mat4& LocalToWorld() const;
    glm::vec3 PointToWorld(glm::vec3 local) const { return glm::vec3(LocalToWorld() * glm::vec4(local, 1)); }
    glm::vec3 PointFromWorld(glm::vec3 world) const;

    // --- Rectangle, for objects of the user interface. Anchors are fractions of the parent's rectangle.

    bool IsRect() const { return _isRect; }
    /// Gives a plain object a rectangle of 100 by 100 in the middle of its parent.
    void MakeRect();
    glm::vec2 AnchorMin() const { return _anchorMin; }
    glm::vec2 AnchorMax() const { return _anchorMax; }
    void SetAnchors(glm::vec2 min, glm::vec2 max);
    glm::vec2 Pivot() const { return _pivot; }
    void SetPivot(glm::vec2 pivot);
    /// From the anchors' own point to the pivot.
    glm::vec2 AnchoredPosition() const { return _anchoredPosition; }
    void SetAnchoredPosition(glm::vec2 position);
    /// Size beyond the distance of the anchors.
    glm::vec2 SizeDelta() const { return _sizeDelta; }
    void SetSizeDelta(glm::vec2 delta);
    /// From the lower-left anchor to the lower-left corner, and from the upper-right to the upper-right.
    glm::vec2 OffsetMin() const { return _anchoredPosition - _sizeDelta * _pivot; }
    glm::vec2 OffsetMax() const { return _anchoredPosition + _sizeDelta * (glm::vec2(1) - _pivot); }
    void SetOffsets(glm::vec2 min, glm::vec2 max);
    /// Fills the parent.
    void Stretch();

    glm::vec2 Size() const;
    /// Changes the size and leaves the anchors alone.
    void SetSize(glm::vec2 size);
    /// In its own space, whose origin is the pivot.
    Rect LocalRect() const;
    /// Goes up whenever the place or size in the world has changed; compare it to know whether a cache is stale.
    uint32_t GeometryVersion() const;

    /// Links it to the template that it was made from; used to copy it.
    const std::shared_ptr<TemplateInstance>& Origin() const { return _origin; }
    uint32_t OriginNode() const { return _originNode; }

private:
    friend class Component;
    friend class World;
    friend class Instantiator;
    explicit SceneObject(World& world) : _world(&world) {}

    template <class T>
    void Collect(std::vector<T*>& found) const {
        for (const auto& component : _components) {
            if (component->_destroying) continue;
            if (T* match = dynamic_cast<T*>(component.get())) found.push_back(match);
        }
    }
    template <class T>
    void CollectInChildren(std::vector<T*>& found, bool includeInactive) const {
        if (!includeInactive && !_activeInHierarchy) return;
        Collect(found);
        for (const SceneObject* child : _children) child->CollectInChildren(found, includeInactive);
    }
    void Attach(std::unique_ptr<Component> component, const std::type_info& type);
    std::vector<SceneObject*>& Siblings() const;
    void TellChildrenChanged() const;
    /// Brings the cached flag of this object and those below in line, then runs the hooks that follow from it.
    void RefreshActive();
    void MoveGeometry();
    void UpdateGeometry() const;
    glm::vec2 AnchorPoint() const;
    Rect ParentRect() const;

    World* _world;
    SceneObject* _parent = nullptr;
    std::vector<SceneObject*> _children;
    std::vector<std::unique_ptr<Component>> _components;
    std::string _name;
    std::string _tag;
    std::shared_ptr<const Scene> _scene;  // only of a root
    std::shared_ptr<TemplateInstance> _origin;
    uint32_t _originNode = 0;
    uint32_t _worldIndex = 0;

    bool _activeSelf = true;
    bool _activeInHierarchy = false;
    bool _destroying = false;
    bool _isRect = false;
    bool _hearsChildren = false;
    bool _hearsGeometry = false;

    glm::vec3 _position{0};  // of a rectangle only z counts
    glm::quat _rotation{1, 0, 0, 0};
    glm::vec3 _scale{1};
    glm::vec2 _anchorMin{0.5f}, _anchorMax{0.5f}, _pivot{0.5f}, _anchoredPosition{0}, _sizeDelta{0};

    // Stale while _geometryStale; then everything below is stale too.
    mutable glm::mat4 _localToWorld{1};
    mutable glm::vec2 _size{0};
    mutable uint32_t _geometryVersion = 0;
    mutable bool _geometryStale = true;
};

template <class T>
T* Component::Get() const {
    return _owner->Get<T>();
}

}  // namespace Engine
