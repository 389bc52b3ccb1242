/*
 * Turns an item id or a numeric item key into an icon under a container; the component looks its
 * key up in the ItemKeys configuration and hands the id it finds to its loader.
 */
#include "client/menu/inventory/CurrencyLoader.h"

#include "client/GameCore.h"
#include "client/GameTables.h"
#include "client/menu/shared/ItemIcon.h"

namespace Ostrels {

void CurrencyLoader::SetItem(const std::string& id, Engine::SceneObject* container) {
    _instance = ItemIcon::Show(id, container);
}

void CurrencyLoader::Dispose() {
    if (_instance) _instance->Destroy();
}

void CurrencyLoaderComponent::SetItem(int32_t key) {
    std::shared_ptr<const ItemKeys> keys;
    std::string id;
    if (Core::Configurations()->TryGetConfiguration(keys) && keys->TryGetValue(key, id)) {
        _currencyLoader.SetItem(id, _container.Get());
    }
}

}  // namespace Ostrels
