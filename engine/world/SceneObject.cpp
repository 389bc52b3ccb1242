/*
 * Implements the tree of scene objects: lookup by path, activity, parenting and the place of each
 * object, including rectangles that are anchored to their parent. Setters store local values and
 * mark the geometry below them as stale through MoveGeometry, and the matrix and size are worked
 * out by UpdateGeometry when somebody reads them. Changes to the tree raise the world's
 * _treeVersion and tell the components of the parent. Activity is kept twice, as the object's own
 * switch and as the result with its ancestors, and RefreshActive brings the second in line and
 * wakes or puts to sleep the components.
 */
#include "engine/world/SceneObject.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <glm/gtc/matrix_transform.hpp>

#include "engine/world/ClassTable.h"
#include "engine/world/Log.h"
#include "engine/world/Scenes.h"
#include "engine/world/World.h"

namespace Engine {
namespace {

/// "Cell[2]" names the third sibling called "Cell".
struct PathStep {
    std::string_view Name;
    size_t Index = 0;

    // Text without a well-formed index is taken whole as the name with index 0, such as "Cell[]"
    // or "Cell[2x]".
    explicit PathStep(std::string_view text) : Name(text) {
        const size_t bracket = text.rfind('[');
        if (bracket == std::string_view::npos || !text.ends_with(']')) return;
        size_t index = 0;
        const char* end = text.data() + text.size() - 1;
        const auto [read, error] = std::from_chars(text.data() + bracket + 1, end, index);
        // The number must reach right up to the closing bracket.
        if (error != std::errc{} || read != end) return;
        Name = text.substr(0, bracket);
        Index = index;
    }
};

}  // namespace

// Commits to the first sibling that fits the step: if the rest of the path is not below it, the
// result is null and later namesakes are not tried.
SceneObject* FindByPath(std::span<SceneObject* const> siblings, std::string_view path) {
    const size_t slash = path.find('/');
    const PathStep step(path.substr(0, slash));
    size_t index = 0;
    for (SceneObject* object : siblings) {
        // The index advances on namesakes alone, as the second test is not reached for other
        // names. Among Cell, Icon, Cell the path "Cell[1]" gives the third.
        if (object->Name() != step.Name || index++ != step.Index) continue;
        return slash == std::string_view::npos ? object : FindByPath(object->Children(), path.substr(slash + 1));
    }
    return nullptr;
}

// Turns about z first, then x, then y. EulerAngles relies on this order.
glm::quat EulerRotation(glm::vec3 degrees) {
    const glm::vec3 angles = glm::radians(degrees);
    return glm::angleAxis(angles.y, glm::vec3(0, 1, 0)) * glm::angleAxis(angles.x, glm::vec3(1, 0, 0)) *
           glm::angleAxis(angles.z, glm::vec3(0, 0, 1));
}

// Gives angles from 0 up to but not including 360. They describe the same rotation but need not be
// the numbers it was made from: (100, 0, 0) comes back as (80, 180, 180).
glm::vec3 EulerAngles(glm::quat rotation) {
    const glm::mat3 axes = glm::mat3_cast(rotation);
    glm::vec3 angles;
    // Rounding can push the value slightly beyond 1, where asin has no result.
    angles.x = std::asin(std::clamp(-axes[2][1], -1.0f, 1.0f));
    if (std::abs(axes[2][1]) < 0.9999f) {
        angles.y = std::atan2(axes[2][0], axes[2][2]);
        angles.z = std::atan2(axes[0][1], axes[1][1]);
    } else {  // looking straight up or down, where only the sum of the other two turns shows
        // Puts the whole remaining turn into y: x = 90, y = 30, z = 10 comes back as y = 20 and z
        // = 0.
        angles.y = std::atan2(-axes[0][2], axes[0][0]);
        angles.z = 0;
    }
    angles = glm::degrees(angles);
    for (int axis = 0; axis < 3; ++axis) {
        if (angles[axis] < 0) angles[axis] += 360;
        if (angles[axis] >= 360) angles[axis] = 0;  // a tiny negative angle rounds up to the full turn
    }
    return angles;
}

glm::quat LookRotation(glm::vec3 direction) {
    // A direction of almost no length cannot be normalized, so it gives the identity.
    if (glm::dot(direction, direction) < 1e-12f) return {1, 0, 0, 0};
    const glm::vec3 forward = glm::normalize(direction);
    glm::vec3 right = glm::cross(glm::vec3(0, 1, 0), forward);
    // Looking along the y axis, the cross product vanishes and x stands in for the right side.
    right = glm::dot(right, right) < 1e-9f ? glm::vec3(1, 0, 0) : glm::normalize(right);
    return glm::quat_cast(glm::mat3(right, glm::cross(forward, right), forward));
}

SceneObject::~SceneObject() = default;

// The inverse of FindByPath: the index counts earlier siblings of the same name and is left out
// for the first. The path therefore changes when such siblings are reordered.
std::string SceneObject::Path() const {
    std::string step = _name;
    size_t index = 0;
    for (const SceneObject* sibling : Siblings()) {
        if (sibling == this) break;
        if (sibling->_name == _name) ++index;
    }
    if (index > 0) step += "[" + std::to_string(index) + "]";
    return _parent ? _parent->Path() + "/" + step : step;
}

SceneObject* SceneObject::Find(std::string_view path) const {
    return FindByPath(_children, path);
}

// --- Activity

void SceneObject::SetActive(bool active) {
    if (active == _activeSelf) return;
    _activeSelf = active;
    ++_world->_treeVersion;
    // The parent hears of the switch even if it is inactive itself and nothing wakes or sleeps.
    if (_parent) _parent->TellChildrenChanged();
    RefreshActive();
}

void SceneObject::RefreshActive() {
    const bool active = _activeSelf && (!_parent || _parent->_activeInHierarchy);
    if (active == _activeInHierarchy) return;

    // All flags first, so that every hook sees the tree as it will be.
    std::vector<Component*> affected;
    const auto setFlags = [active, &affected](SceneObject& object, const auto& self) -> void {
        object._activeInHierarchy = active;
        for (const auto& component : object._components) affected.push_back(component.get());
        for (SceneObject* child : object._children) {
            // A child that is switched off itself stays inactive either way, so its whole branch
            // is left out.
            if (child->_activeSelf && child->_activeInHierarchy != active) self(*child, self);
        }
    };
    setFlags(*this, setFlags);
    // Walks a collected list, because hooks may change the tree meanwhile. Destroy merely queues
    // an object, so calling it from a hook frees no component listed here.
    for (Component* component : affected) {
        if (component->_owner->_activeInHierarchy != active) continue;  // a hook has changed it back
        if (active) {
            _world->Wake(*component);
        } else {
            _world->Sleep(*component);
        }
    }
}

void SceneObject::Destroy() {
    // Queues the object once, however often this is called before the world gets to it.
    if (_destroying) return;
    _destroying = true;
    ++_world->_treeVersion;
    _world->_toDestroy.emplace_back(this);
}

void SceneObject::SurviveSceneLoads() {
    // The scene is kept at the root, so this frees the whole tree from it, ancestors included.
    const_cast<SceneObject&>(Root())._scene.reset();
}

// --- Tree

const SceneObject& SceneObject::Root() const {
    const SceneObject* object = this;
    while (object->_parent) object = object->_parent;
    return *object;
}

// Hands out the real list, with roots kept by the world. It depends on _parent, so callers must be
// done with the old list before they change that.
std::vector<SceneObject*>& SceneObject::Siblings() const {
    return _parent ? _parent->_children : _world->_roots;
}

// True at any depth, but not for the object itself.
bool SceneObject::IsChildOf(const SceneObject& ancestor) const {
    for (const SceneObject* object = _parent; object; object = object->_parent) {
        if (object == &ancestor) return true;
    }
    return false;
}

void SceneObject::SetParent(SceneObject* parent, Keep keep) {
    if (parent == _parent) return;
    if (parent == this || (parent && parent->IsChildOf(*this))) {
        Log::Error("An object cannot be moved below itself", Path());
        return;
    }
    // Must be read before the move, since all three are worked out through _parent.
    const glm::vec3 position = Position();
    const glm::quat rotation = Rotation();
    const glm::vec3 scale = LossyScale();

    SceneObject* const formerParent = _parent;
    // Taken while still attached: an object that becomes a root inherits the scene of its former
    // root, and one that gets a parent holds none of its own.
    const std::shared_ptr<const Scene> scene = Root()._scene;
    std::erase(Siblings(), this);
    _parent = parent;
    _scene = parent ? nullptr : scene;
    Siblings().push_back(this);
    ++_world->_treeVersion;
    MoveGeometry();
    if (keep == Keep::World) {
        SetPosition(position);
        SetRotation(rotation);
        // A world scale of 2 below a parent of 4 becomes a local 0.5. A parent axis of 0 gives 0
        // instead of a division by zero.
        const glm::vec3 above = parent ? parent->LossyScale() : glm::vec3(1);
        const auto ratio = [](float whole, float part) { return part == 0 ? 0 : whole / part; };
        SetLocalScale({ratio(scale.x, above.x), ratio(scale.y, above.y), ratio(scale.z, above.z)});
    }
    if (formerParent) formerParent->TellChildrenChanged();
    if (parent) parent->TellChildrenChanged();
    // The new parent may differ in activity from the old one. Hooks run here at the end, when
    // links and place are settled.
    RefreshActive();
}

size_t SceneObject::SiblingIndex() const {
    const auto& siblings = Siblings();
    return static_cast<size_t>(std::find(siblings.begin(), siblings.end(), this) - siblings.begin());
}

void SceneObject::SetSiblingIndex(size_t index) {
    auto& siblings = Siblings();
    // The index is the one after the move: in A, B, C moving A to 2 gives B, C, A. Larger ones
    // mean the end.
    index = std::min(index, siblings.size() - 1);
    const size_t current = SiblingIndex();
    if (index == current) return;
    siblings.erase(siblings.begin() + static_cast<std::ptrdiff_t>(current));
    siblings.insert(siblings.begin() + static_cast<std::ptrdiff_t>(index), this);
    ++_world->_treeVersion;
    if (_parent) _parent->TellChildrenChanged();
}

void SceneObject::TellChildrenChanged() const {
    if (!_hearsChildren) return;
    for (const auto& component : _components) {
        if (component->_hooks & (1 << Component::ChildrenHook)) component->OnChildrenChanged();
    }
}

void SceneObject::Attach(std::unique_ptr<Component> component, const std::type_info& type) {
    Component& added = *component;
    // Owner, class and list entry must be in place before Wake at the end. On an inactive object
    // the component waits for RefreshActive.
    added._owner = this;
    if (!added._class) added._class = _world->Classes().Find(type);
    _hearsChildren |= (added._hooks & (1 << Component::ChildrenHook)) != 0;
    _hearsGeometry |= (added._hooks & (1 << Component::GeometryHook)) != 0;
    _components.push_back(std::move(component));
    ++_world->_treeVersion;
    if (_activeInHierarchy) _world->Wake(added);
}

// --- Place

void SceneObject::MoveGeometry() {
    // Below a stale object everything is stale already, so the walk can stop here. Repeated moves
    // thus cost little, and the hooks run once until the geometry is read again.
    if (_geometryStale) return;
    _geometryStale = true;
    if (_hearsGeometry) {
        for (const auto& component : _components) {
            if (component->_hooks & (1 << Component::GeometryHook)) component->OnGeometryChanged();
        }
    }
    for (SceneObject* child : _children) child->MoveGeometry();
}

void SceneObject::UpdateGeometry() const {
    if (!_geometryStale) return;
    // The parent goes first, as size and matrix build on its values. This also keeps an up-to-date
    // object from having a stale ancestor, which MoveGeometry relies on.
    if (_parent) _parent->UpdateGeometry();
    _geometryStale = false;
    ++_geometryVersion;
    // In a parent 400 wide, anchors at 0 and 1 with a delta of -20 give a width of 380.
    _size = _isRect ? ParentRect().Size() * (_anchorMax - _anchorMin) + _sizeDelta : glm::vec2(0);
    glm::mat4 local = glm::mat4_cast(_rotation);
    // Scaling the columns of the rotation applies scale first, then rotation, then position.
    local[0] *= _scale.x;
    local[1] *= _scale.y;
    local[2] *= _scale.z;
    local[3] = glm::vec4(LocalPosition(), 1);
    _localToWorld = _parent ? _parent->_localToWorld * local : local;
}

Rect SceneObject::ParentRect() const {
    return _parent ? _parent->LocalRect() : Rect{};
}

// The point in the parent's space from which the anchored position counts. In a parent from -200
// to 200 with anchors 0 and 1, a pivot of 0.5 gives 0.
glm::vec2 SceneObject::AnchorPoint() const {
    const Rect parent = ParentRect();
    return parent.Min() + parent.Size() * (_anchorMin + (_anchorMax - _anchorMin) * _pivot);
}

glm::vec3 SceneObject::LocalPosition() const {
    // For a rectangle x and y follow from the anchors, so they move along when the parent changes
    // size. Just z comes from _position.
    return _isRect ? glm::vec3(AnchorPoint() + _anchoredPosition, _position.z) : _position;
}

void SceneObject::SetLocalPosition(glm::vec3 position) {
    // Stores the distance from the anchor point, so that LocalPosition gives the same x and y
    // back.
    if (_isRect) _anchoredPosition = glm::vec2(position) - AnchorPoint();
    _position = position;
    MoveGeometry();
}

void SceneObject::SetLocalRotation(glm::quat rotation) {
    _rotation = rotation;
    MoveGeometry();
}

void SceneObject::SetLocalScale(glm::vec3 scale) {
    _scale = scale;
    MoveGeometry();
}

void SceneObject::SetPosition(glm::vec3 position) {
    SetLocalPosition(_parent ? _parent->PointFromWorld(position) : position);
}

glm::quat SceneObject::Rotation() const {
    // Multiplies the rotations themselves, because those in the matrix are mixed with scale.
    return _parent ? _parent->Rotation() * _rotation : _rotation;
}

void SceneObject::SetRotation(glm::quat rotation) {
    SetLocalRotation(_parent ? glm::inverse(_parent->Rotation()) * rotation : rotation);
}

glm::vec3 SceneObject::LossyScale() const {
    // Multiplies axis by axis and ignores rotations in between, so it is approximate below a
    // turned parent with uneven scale.
    return _parent ? _parent->LossyScale() * _scale : _scale;
}

void SceneObject::SetForward(glm::vec3 direction) {
    // A direction of almost no length keeps the present rotation, where LookRotation would reset
    // it.
    if (glm::dot(direction, direction) >= 1e-12f) SetRotation(LookRotation(direction));
}

const glm::mat4& SceneObject::LocalToWorld() const {
    UpdateGeometry();
    return _localToWorld;
}

glm::vec3 SceneObject::PointFromWorld(glm::vec3 world) const {
    // The inverse exists as long as no scale from here up to the root is 0.
    return glm::vec3(glm::inverse(LocalToWorld()) * glm::vec4(world, 1));
}

uint32_t SceneObject::GeometryVersion() const {
    // Brings the geometry up to date first, so several moves between two reads raise the version
    // once.
    UpdateGeometry();
    return _geometryVersion;
}

// --- Rectangle

void SceneObject::MakeRect() {
    if (_isRect) return;
    _isRect = true;
    _sizeDelta = {100, 100};
    MoveGeometry();
}

void SceneObject::SetAnchors(glm::vec2 min, glm::vec2 max) {
    _anchorMin = min;
    _anchorMax = max;
    MoveGeometry();
}

void SceneObject::SetPivot(glm::vec2 pivot) {
    _pivot = pivot;
    MoveGeometry();
}

void SceneObject::SetAnchoredPosition(glm::vec2 position) {
    // An unchanged value returns early and spares the hooks of this object and its children.
    if (position == _anchoredPosition) return;
    _anchoredPosition = position;
    MoveGeometry();
}

void SceneObject::SetSizeDelta(glm::vec2 delta) {
    if (delta == _sizeDelta) return;
    _sizeDelta = delta;
    MoveGeometry();
}

void SceneObject::SetOffsets(glm::vec2 min, glm::vec2 max) {
    // The offsets are the distances of the corners from their anchors: (10, 10) and (-10, -10)
    // give a delta of -20 and, with a pivot of 0.5, an anchored position of 0.
    _sizeDelta = max - min;
    _anchoredPosition = min + _sizeDelta * _pivot;
    MoveGeometry();
}

void SceneObject::Stretch() {
    _anchorMin = {0, 0};
    _anchorMax = {1, 1};
    SetOffsets({0, 0}, {0, 0});
}

glm::vec2 SceneObject::Size() const {
    UpdateGeometry();
    return _size;
}

void SceneObject::SetSize(glm::vec2 size) {
    // Solves the formula in UpdateGeometry for the delta: 300 in a parent 400 wide with anchors 0
    // and 1 gives -100. With such anchors the size still changes along with the parent later.
    SetSizeDelta(size - ParentRect().Size() * (_anchorMax - _anchorMin));
}

Rect SceneObject::LocalRect() const {
    const glm::vec2 size = Size();
    // The origin is the pivot: 200 by 100 with a pivot of (0.5, 0) spans x from -100 to 100 and y
    // from 0 to 100.
    return {-size.x * _pivot.x, -size.y * _pivot.y, size.x, size.y};
}

}  // namespace Engine
