#include "client/menu/hub/ProfileUIContent.h"

#include <algorithm>

#include "client/GameCore.h"
#include "client/assets/MenuAssetsLoader.h"
#include "client/state/user/User.h"
#include "client/state/user/UserInfo.h"
#include "client/state/user/UserItems.h"
#include "framework/services/Logger.h"

namespace Ostrels {
namespace {

const UserItem* AsItem(const std::any& item) {
    const auto* const owned = std::any_cast<UserItemPtr>(&item);
    return owned ? owned->get() : nullptr;
}

bool TryGetSprite(const UserItem& item, Engine::SpriteRef& sprite) {
    const auto* const pictures = Core::GetModule<MenuAssetsLoader>();
    return pictures && pictures->TryGetAvatar(item.ItemId, sprite);
}

}  // namespace

// --- The cells

void SelectableAvatarGridElement::OnUpdateContent(const GridViewItemData& itemData) {
    SelectableUIElement::OnUpdateContent(itemData);
    if (!itemData.Data.has_value()) return Reset();
    const auto* const item = itemData.As<UserItemPtr>();
    if (!item) {
        return Logger::LogError(std::string("Incorrect item data: '") + itemData.Data.type().name() + "'", this);
    }
    _avatar = *item;
    UpdateAvatar(*_avatar);
}

void SelectableAvatarGridElement::UpdateAvatar(const UserItem& item) {
    SetText(item.Name());
    Engine::SpriteRef sprite;
    if (TryGetSprite(item, sprite)) SetPortrait(sprite);
}

void SelectableAvatarGridElement::Reset() {
    SetText("");
    ShowPortrait(false);
}

// --- The grid

void AvatarGridControllers::MonoAwake() {
    BaseGridController::MonoAwake();
    SetOnSelectAction([this](SelectableAvatarGridElement& cell) { InternalOnSelectGridElement(cell); });
}

std::optional<std::vector<std::any>> AvatarGridControllers::GetGridElements() {
    const UserItems::ItemList& avatars = GameCore::User()->Items().GetItemsByCategory("Avatars");
    return std::vector<std::any>(avatars.begin(), avatars.end());
}

GridSortKey AvatarGridControllers::Sort(const std::any& item) {
    const UserItem* const owned = AsItem(item);
    return owned ? owned->Name() : std::string();
}

bool AvatarGridControllers::Filter(const std::any& item) {
    const UserItem* const owned = AsItem(item);
    if (!owned || std::ranges::find(_individualAvatars, owned->ItemId) != _individualAvatars.end()) return false;
    _individualAvatars.push_back(owned->ItemId);
    return true;
}

void AvatarGridControllers::InternalOnSelectGridElement(SelectableAvatarGridElement& cell) {
    if (cell.Avatar()) _profileUI->ChangeAvatarImage(cell.Avatar());
}

// --- The screen

void ProfileUIContent::OnUIUpdateCustomData(std::any& customData) {
    if (const auto* const image = std::any_cast<Engine::Ref<Engine::Image>>(&customData)) _mainAvatar = *image;
}

void ProfileUIContent::ChangeAvatarImage(const UserItemPtr& item) {
    _avatarUserItem = item;
    Engine::SpriteRef sprite;
    if (_mainAvatar && TryGetSprite(*item, sprite)) _mainAvatar->SetSprite(sprite);
}

void ProfileUIContent::MonoDestroy() {
    User* const user = GameCore::User();
    if (_avatarUserItem && user) user->Info().ChangeAvatar(_avatarUserItem->Id);
    UIContent::MonoDestroy();
}

}  // namespace Ostrels
