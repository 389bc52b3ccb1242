#pragma once
#include <string>

#include "engine/tween/Tween.h"
#include "engine/ui/Text.h"
#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

class UserItem;
class UserItems;

/// How much the player has of one currency. A change counts up or down.
class HubCurrency : public MonoObject {
    ENGINE_CLASS(HubCurrency, MonoObject) {
        FIELD(_itemKey, Engine::Required);
        FIELD(_iconContainer, Engine::Required);
        FIELD(_currencyQty, Engine::Required);
    }

public:
    void MonoAwake() override;
    void MonoDestroy() override;

    /// Empty when the configuration doesn't know it.
    std::string GetItemId() const;
    /// In place of the authored one.
    void ShowItem(const std::string& itemId);

private:
    void SetItemIcon();
    void SetQty(int64_t quantity, int64_t previousQuantity, float duration);
    void ShowOwned(const UserItems& items);
    void OnItemChangeQuantity(const UserItem& item, int64_t previousQuantity, int64_t newQuantity);

    int32_t _itemKey = 0;  // of the configuration ItemKeys
    std::string _itemId;   // empty: the one of that key
    Engine::Ref<Engine::SceneObject> _iconContainer;
    Engine::Ref<Engine::Text> _currencyQty;
    Engine::TweenRef _tweener;
    Engine::Subscription _loadListener, _quantityListener;
};

}  // namespace Ostrels
