/*
 * Leads a component's life from the engine's hooks to MonoObjects. Creation only queues the
 * component, and its first MonoOnEnable comes from MonoObjects::Create; later ones come from here.
 * At destruction the listeners go first, then the routines, then MonoDestroy.
 */
#include "framework/core/objects/MonoObject.h"

#include "framework/core/modules/Core.h"
#include "framework/core/modules/MonoModule.h"
#include "framework/core/objects/MonoObjects.h"
#include "framework/core/routines/Routines.h"

namespace Ostrels {

void MonoObjectUtils::InternalAwake(IMonoObject& object) {
    MonoObjects* objects = Core::MonoObjects();
    if (objects && objects->AddObject(object)) object.InitialSetup();
}

void MonoObjectUtils::InternalOnEnable(IMonoObject& object) {
    MonoObjects* objects = Core::MonoObjects();
    if (!objects) return;
    if (objects->ObjectIsValid(object)) object.MonoOnEnable();
    // Also for a component that is still queued: a mark left by an earlier OnDisable would
    // otherwise keep its updates off after creation.
    objects->EnableObject(object);
}

void MonoObjectUtils::InternalOnDisable(IMonoObject& object) {
    if (Core::IsNull() || Core::IsDisposing() || object.IsDestroyed()) return;
    object.MonoOnDisable();
    if (MonoObjects* objects = Core::MonoObjects()) objects->DisableObject(object);
}

void MonoObjectUtils::InternalDestroy(IMonoObject& object) {
    Guarded([&] { object.OnDestroyBehaviour.Raise(object); });
    // Before MonoDestroy, which may free what they use.
    if (CoreRoutine* routines = Core::Routines()) routines->KillReferencesFromGroup(&object);
    MonoObjects* objects = Core::MonoObjects();
    // RemoveObject calls MonoDestroy only for a created object; one that was merely queued gets it
    // here.
    if (objects && !objects->RemoveObject(object)) MonoObjects::Destroy(&object);
}

void SelfRegisteringObject::OnCreate() {
    // First, so that InitialSetup comes before the module is added.
    MonoObject::OnCreate();
    if (Core::Modules()) Core::Modules()->AddModule(AsModule(), false);
}

void SelfRegisteringObject::MonoDestroy() {
    if (Core::Modules()) Core::Modules()->RemoveModule(AsModule());
}

}  // namespace Ostrels
