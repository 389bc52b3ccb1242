// A part of a scene object: what it shows or does.
//
// A new component is a class with a field table and the hooks that it needs:
//
//     class Blinker : public Engine::Component {
//         ENGINE_CLASS(Blinker, Component) {
//             FIELD(_light, Required);                  // "_light": "#lamp" in a template
//             FIELD(_period);                           // "_period": 0.5
//         }
//     public:
//         void OnUpdate(float deltaTime) override { ... }
//     private:
//         Ref<Image> _light;
//         float _period = 1;
//     };
//
// and one line in its library's registration list: classes.Add<Blinker>().
#pragma once
#include <cstdint>
#include <string>
#include <type_traits>
#include <vector>

#include "engine/world/ClassInfo.h"
#include "engine/world/Object.h"

namespace Engine {

class SceneObject;
class World;

/// Hooks come in this order: OnCreate, OnEnable, OnStart, the updates, OnDisable, OnDestroy. They must be public, since
/// the engine finds out at compile time which of them a class has; those that it lacks cost nothing. An exception
/// that leaves a hook is logged and the frame goes on.
class Component : public Object {
public:
    /// Once, the first time that the object is active in the hierarchy. All authored fields of the whole instance are
    /// bound by then. Runs inside the call that makes, instantiates or activates the object, parents first.
    virtual void OnCreate() {}
    /// Whenever the component has become enabled and its object active.
    virtual void OnEnable() {}
    /// Once, before the first update of any kind.
    virtual void OnStart() {}
    virtual void OnDisable() {}
    /// Once, when the frame ends in which the object was destroyed, and only after an OnCreate.
    virtual void OnDestroy() {}

    // Each frame, in this order. The time is scaled.
    /// Zero or more times a frame.
    virtual void OnFixedUpdate(float /*fixedDeltaTime*/) {}
    virtual void OnUpdate(float /*deltaTime*/) {}
    virtual void OnLateUpdate(float /*deltaTime*/) {}
    /// After drawing.
    virtual void OnEndOfFrame(float /*deltaTime*/) {}

    virtual void OnApplicationPause(bool /*paused*/) {}
    virtual void OnApplicationFocus(bool /*focused*/) {}

    // Called in the middle of the change, also while disabled: only take note here and act in a later phase.
    /// A child came, left, moved among its siblings or changed its active flag.
    virtual void OnChildrenChanged() {}
    /// The object's place or size in the world may have changed. Told once until somebody reads the new place.
    virtual void OnGeometryChanged() {}

    SceneObject& Owner() const { return *_owner; }
    World& GetWorld() const;

    bool IsEnabled() const { return _enabled; }
    void SetEnabled(bool enabled);
    /// The component alone was destroyed; it goes when the frame ends.
    bool IsDestroying() const { return _destroying; }
    /// Enabled, and the object active in the hierarchy.
    bool IsActiveAndEnabled() const;

    /// Another component of the same object, by class or interface.
    template <class T>
    T* Get() const;

    /// What a dump of the tree should show besides the class: a text in quotes, "not interactable" ...
    virtual std::string Summary() const { return {}; }

    /// "Shop/Offer/Buy (Button)", for messages.
    std::string Describe() const;
    /// What the class table knows of this class; null for a class that was never registered.
    const ClassInfo* Class() const { return _class; }

    // The bit of each hook that a class has; see HooksOf.
    enum Hook : uint16_t {
        FixedUpdateHook,
        UpdateHook,
        LateUpdateHook,
        EndOfFrameHook,
        PauseHook,
        FocusHook,
        ListedHooks,  // those above are called from lists of the world
        ChildrenHook = ListedHooks,
        GeometryHook,
        StartHook,
    };

    static void DescribeClass(ClassBuilder<Component>&) {}

private:
    friend class SceneObject;
    friend class World;
    friend class Instantiator;

    SceneObject* _owner = nullptr;
    const ClassInfo* _class = nullptr;
    uint16_t _hooks = 0;
    uint16_t _listed = 0;  // lists of the world that hold this component
    bool _enabled = true;
    bool _created = false;
    bool _running = false;  // between OnEnable and OnDisable
    bool _started = false;
    bool _destroying = false;
};

/// The hooks that T overrides.
template <class T>
constexpr uint16_t HooksOf() {
    using Timed = void (Component::*)(float);
    using Told = void (Component::*)(bool);
    using Plain = void (Component::*)();
    uint16_t hooks = 0;
    const auto add = [&hooks](bool has, int bit) { hooks |= static_cast<uint16_t>(has ? 1 << bit : 0); };
    add(!std::is_same_v<decltype(&T::OnFixedUpdate), Timed>, Component::FixedUpdateHook);
    add(!std::is_same_v<decltype(&T::OnUpdate), Timed>, Component::UpdateHook);
    add(!std::is_same_v<decltype(&T::OnLateUpdate), Timed>, Component::LateUpdateHook);
    add(!std::is_same_v<decltype(&T::OnEndOfFrame), Timed>, Component::EndOfFrameHook);
    add(!std::is_same_v<decltype(&T::OnApplicationPause), Told>, Component::PauseHook);
    add(!std::is_same_v<decltype(&T::OnApplicationFocus), Told>, Component::FocusHook);
    add(!std::is_same_v<decltype(&T::OnChildrenChanged), Plain>, Component::ChildrenHook);
    add(!std::is_same_v<decltype(&T::OnGeometryChanged), Plain>, Component::GeometryHook);
    add(!std::is_same_v<decltype(&T::OnStart), Plain>, Component::StartHook);
    return hooks;
}

}  // namespace Engine

#include "engine/world/SceneObject.h"
