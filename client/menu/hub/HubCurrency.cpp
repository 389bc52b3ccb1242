#include "client/menu/hub/HubCurrency.h"

#include "client/GameTables.h"
#include "client/assets/ItemAssetsLoaders.h"
#include "client/state/user/User.h"
#include "client/state/user/UserItems.h"
#include "framework/core/objects/ObjectsUtils.h"
#include "framework/ui/sequences/TweenManager.h"

namespace Ostrels {

namespace {

constexpr float CountDuration = 0.25f;

}  // namespace

void HubCurrency::MonoAwake() {
    User* const user = GameCore::User();
    if (!user) return;
    UserItems& items = user->Items();
    _loadListener = items.OnUserItemsInitialized.Subscribe([this](const UserItems& loaded) { ShowOwned(loaded); });
    _quantityListener = items.OnItemChangeQuantity.Subscribe(
        [this](const UserItemPtr& item, int64_t before, int64_t now) { OnItemChangeQuantity(*item, before, now); });
    SetItemIcon();
    ShowOwned(items);
}

void HubCurrency::MonoDestroy() {
    _loadListener.Disconnect();
    _quantityListener.Disconnect();
}

void HubCurrency::ShowItem(const std::string& itemId) {
    if (itemId == GetItemId()) return;
    _itemId = itemId;
    ObjectsUtils::DestroyAllChildrenImmediate(*_iconContainer);
    SetItemIcon();
    if (const User* const user = GameCore::User()) ShowOwned(user->Items());
}

std::string HubCurrency::GetItemId() const {
    if (!_itemId.empty()) return _itemId;
    std::shared_ptr<const ItemKeys> keys;
    std::string id;
    if (Core::Configurations()->TryGetConfiguration(keys)) keys->TryGetValue(_itemKey, id);
    return id;
}

void HubCurrency::SetItemIcon() {
    const auto* const assets = Core::GetModule<VisualAssetsLoader>();
    Engine::SceneObject* icon = nullptr;
    if (!assets || !assets->TryInstantiateIconAsset(GetItemId(), icon)) return;
    icon->SetParent(_iconContainer.Get());
    icon->Stretch();
}

void HubCurrency::ShowOwned(const UserItems& items) {
    const int64_t quantity = items.GetTotalItemQuantity(GetItemId());
    SetQty(quantity, quantity, CountDuration);
}

void HubCurrency::OnItemChangeQuantity(const UserItem& item, int64_t previousQuantity, int64_t newQuantity) {
    if (item.ItemId == GetItemId()) SetQty(newQuantity, previousQuantity, CountDuration);
}

void HubCurrency::SetQty(int64_t quantity, int64_t previousQuantity, float duration) {
    if (_tweener) _tweener->Kill();
    const auto show = [this](const double& value) { _currencyQty->SetText(std::to_string(std::llround(value))); };
    show(static_cast<double>(previousQuantity));
    _tweener = Engine::Tween::Of<double>([previousQuantity] { return static_cast<double>(previousQuantity); }, show,
                                         static_cast<double>(quantity), duration);
    TweenExt::Run(_tweener, this, UpdateMode::Any);
}

}  // namespace Ostrels
