/*
 * Keeps one waiting indicator for each key: adding first removes the old one, and removal forgets
 * the key at once, even if the indicator is still fading.
 */
#include "client/assets/LoadingTemplatesLoader.h"

#include "client/widgets/LoadingViewUI.h"
#include "engine/world/World.h"

namespace Ostrels {

void LoadingTemplatesLoader::AddLoading(const void* key, Engine::SceneObject& parent) {
    RemoveLoading(key);
    Engine::SceneObject* const indicator = GetWorld().Instantiate(_loadingTemplate, &parent);
    if (!indicator) return;
    if (auto* const view = indicator->Get<LoadingViewUI>()) {
        view->Initialize();
        view->Show();
    }
    _loadingInstances[key] = indicator;
}

void LoadingTemplatesLoader::RemoveLoading(const void* key) {
    const auto found = _loadingInstances.find(key);
    if (found == _loadingInstances.end()) return;
    // A copy, because erasing the entry would leave a reference into it dangling.
    const Engine::Ref<Engine::SceneObject> indicator = found->second;
    _loadingInstances.erase(found);
    if (!indicator) return;
    auto* const view = indicator->Get<LoadingViewUI>();
    // May run later, at the end of the fade, so it checks again that the indicator still exists.
    const auto destroy = [indicator] {
        if (indicator) indicator->Destroy();
    };
    if (!view || !view->Hide(destroy)) destroy();
}

}  // namespace Ostrels
