#pragma once
#include <string>

#include "engine/world/Component.h"
#include "framework/core/objects/ContextObjects.h"

namespace Ostrels {

/// Where a component's engine hooks reach MonoObjects.
namespace MonoObjectUtils {
void InternalAwake(IMonoObject& object);
void InternalOnEnable(IMonoObject& object);
void InternalOnDisable(IMonoObject& object);
void InternalDestroy(IMonoObject& object);
}  // namespace MonoObjectUtils

/// Puts a component of the engine or its toolkit into the framework's care. A subclass that overrides one of the four
/// engine hooks calls the one of this class from it.
template <class Base>
class MonoObjectOn : public Base, public virtual IMonoObject {
    ENGINE_CLASS(MonoObjectOn, Base) {}

public:
    void OnCreate() override {
        Base::OnCreate();
        MonoObjectUtils::InternalAwake(*this);
    }
    void OnEnable() override {
        Base::OnEnable();
        MonoObjectUtils::InternalOnEnable(*this);
    }
    void OnDisable() override {
        Base::OnDisable();
        MonoObjectUtils::InternalOnDisable(*this);
    }
    void OnDestroy() override {
        MonoObjectUtils::InternalDestroy(*this);
        Base::OnDestroy();
    }
};

/// The usual base of a component: it uses the Mono hooks and the update interfaces, never the engine's own.
class MonoObject : public MonoObjectOn<Engine::Component> {
    ENGINE_CLASS(MonoObject, MonoObjectOn<Engine::Component>) {}

public:
    std::string GetInitialContextId() override { return _currentContext; }
    void OnChangeContext(const std::string& /*lastContext*/, const std::string& newContext) override {
        _currentContext = newContext;
    }

private:
    std::string _currentContext = "default";
};

}  // namespace Ostrels
