/*
 * On start, requests the configured scene without tags, loading screen or listener, as a
 * cancellable load.
 */
#include "framework/ui/scenes/LoadSceneOnCoreInitialized.h"

#include "framework/core/modules/Core.h"
#include "framework/ui/scenes/SceneManager.h"

namespace Ostrels {

void LoadSceneOnCoreInitialized::MonoStart() {
    Core::SceneManager()->LoadBundleScene(scene, {}, {}, nullptr, true);
}

}  // namespace Ostrels
