/*
 * Releases an asset handle once it is done, using a routine that checks it again at each step.
 */
#include "framework/ui/loaders/AssetBundleUtils.h"

#include "framework/core/modules/Core.h"
#include "framework/core/objects/Context.h"
#include "framework/core/routines/Routines.h"

namespace Ostrels {
namespace {

// Takes the handle by value because the coroutine runs on after Dispose has returned and needs its
// own copy.
Enumerator DelayDispose(Engine::AssetHandle handle) {
    while (handle.IsValid() && !handle.IsDone()) co_yield NextStep;
    handle.Release();
}

}  // namespace

void AssetBundleUtils::Dispose(const Engine::AssetHandle& handle) {
    if (!handle.IsValid()) return;
    // Whoever disposes it may be gone before it is done.
    handle.ForgetListeners();
    if (CoreRoutine* routines = Core::Routines()) {
        routines->Update().Add(DelayDispose(handle), 0, Context::DefaultContextId, {}, true);
    } else {
        // Without routines nothing can wait, so the handle is released at once.
        Engine::AssetHandle(handle).Release();
    }
}

}  // namespace Ostrels
