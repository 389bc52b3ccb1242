// What an object implements to be driven by MonoObjects. An object may implement any combination of the updates.
#pragma once
#include <string>

#include "engine/world/Event.h"

namespace Ostrels {

/// Something that lives in a context, whose clock its updates and routines follow.
class IContextObject {
public:
    virtual ~IContextObject();
    /// Raised when any context object ends, whether or not it was ever registered or active. Whoever remembers such
    /// objects by their address forgets this one here: the next object may get the same address. Nothing of the object
    /// can be called any more. Listeners must not throw.
    static Engine::Event<const IContextObject&>& OnEnd();

    /// The context that it starts in; empty means "default".
    virtual std::string GetInitialContextId() { return {}; }
    virtual void OnChangeContext(const std::string& /*lastContext*/, const std::string& /*newContext*/) {}
};

/// A component of a scene in the framework's care. Derive from MonoObject, or from MonoObjectOn<Widget> where the
/// component must derive from a widget of the toolkit.
class IMonoObject : public virtual IContextObject {
public:
    /// Raised first when the component is destroyed. Others add their clean-up here.
    Engine::Event<IMonoObject&> OnDestroyBehaviour;

    /// Inside the call that creates the component. The other hooks wait until start-up has finished.
    virtual void InitialSetup() {}
    /// At the start of the next phase; all new objects get MonoAwake and MonoOnEnable before any gets MonoStart.
    virtual void MonoAwake() {}
    virtual void MonoOnEnable() {}
    virtual void MonoStart() {}
    virtual void MonoOnDisable() {}
    /// Exactly once, also for a component that never got MonoAwake.
    virtual void MonoDestroy() {}

    /// MonoDestroy has run. Components that outlive a soft restart stay in this state.
    bool IsDestroyed() const { return _destroyed; }

private:
    friend class MonoObjects;
    bool _destroyed = false;
};

class IUpdate : public virtual IContextObject {
public:
    virtual void MonoUpdate(float deltaTime) = 0;
};

class ILateUpdate : public virtual IContextObject {
public:
    virtual void MonoLateUpdate(float deltaTime) = 0;
};

class IFixedUpdate : public virtual IContextObject {
public:
    virtual void MonoFixedUpdate(float deltaTime) = 0;
};

class IEndOfFrameUpdate : public virtual IContextObject {
public:
    virtual void MonoEndOfFrameUpdate(float deltaTime) = 0;
};

}  // namespace Ostrels
