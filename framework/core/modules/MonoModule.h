#pragma once
#include "framework/core/modules/IModule.h"
#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

/// The module side of a MonoModule. A component and a module both have an OnCreate; here the module's is renamed.
class SceneModule : public IModule, public IManualModule {
public:
    void OnCreate() final { OnModuleCreate(); }
    void Dispose() override {}
    /// Stands for IModule::OnCreate.
    virtual void OnModuleCreate() {}
};

/// A component that registers itself when it is created; see MonoModule.
class SelfRegisteringObject : public MonoObject {
public:
    void OnCreate() final;
    void MonoDestroy() override;

private:
    virtual SceneModule& AsModule() = 0;
};

/// A module that lives on a scene object: registered as soon as the object is created, disposed when it is destroyed.
/// A subclass that overrides MonoDestroy calls this one from it.
class MonoModule : public SelfRegisteringObject, public SceneModule {
    ENGINE_CLASS(MonoModule, MonoObject) {}

private:
    SceneModule& AsModule() final { return *this; }
};

}  // namespace Ostrels
