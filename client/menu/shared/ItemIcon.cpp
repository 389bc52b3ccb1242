#include "client/menu/shared/ItemIcon.h"

#include "client/GameCore.h"
#include "client/assets/ItemAssetsLoaders.h"
#include "engine/world/SceneObject.h"
#include "framework/core/objects/ObjectsUtils.h"

namespace Ostrels {

Engine::SceneObject* ItemIcon::Show(const std::string& itemId, Engine::SceneObject* container) {
    if (!container) return nullptr;
    ObjectsUtils::DestroyAllChildrenImmediate(*container);
    const VisualAssetsLoader* const assets = GameCore::VisualAssetsLoader();
    Engine::SceneObject* icon = nullptr;
    if (itemId.empty() || !assets || !assets->TryInstantiateIconAsset(itemId, icon)) return nullptr;
    icon->SetParent(container);
    icon->Stretch();
    return icon;
}

}  // namespace Ostrels
