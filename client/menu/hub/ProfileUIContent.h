#pragma once
#include "client/state/user/UserItem.h"
#include "engine/ui/Image.h"
#include "framework/ui/navigation/UIContent.h"
#include "framework/ui/widgets/BaseGridController.h"

namespace Ostrels {

/// One of the player's avatars.
class SelectableAvatarGridElement : public SelectableUIElement {
    ENGINE_CLASS(SelectableAvatarGridElement, SelectableUIElement) {}

public:
    const UserItemPtr& Avatar() const { return _avatar; }
    void Reset();
    std::any GetData() override { return _avatar; }

protected:
    void OnUpdateContent(const GridViewItemData& itemData) override;

private:
    void UpdateAvatar(const UserItem& item);

    UserItemPtr _avatar;
};

class ProfileUIContent;

/// Shows each kind of avatar once, however many the player has of it.
class AvatarGridControllers : public BaseGridController<SelectableAvatarGridElement> {
    ENGINE_CLASS(AvatarGridControllers, BaseGridController<SelectableAvatarGridElement>) {
        FIELD(_profileUI, Engine::Required);
    }

public:
    void MonoAwake() override;

protected:
    std::optional<std::vector<std::any>> GetGridElements() override;
    GridSortKey Sort(const std::any& item) override;
    bool Filter(const std::any& item) override;

private:
    void InternalOnSelectGridElement(SelectableAvatarGridElement& cell);

    Engine::Ref<ProfileUIContent> _profileUI;
    std::vector<std::string> _individualAvatars;  // kinds that have a cell
};

/// Lets the player pick an avatar. Each pick shows at once on the image that came along as custom data; the last one is
/// kept when the screen closes.
class ProfileUIContent : public UIContent {
    ENGINE_CLASS(ProfileUIContent, UIContent) { FIELD(_controllers, Engine::Required); }

public:
    void ChangeAvatarImage(const UserItemPtr& item);
    void MonoDestroy() override;

protected:
    void OnUIUpdateCustomData(std::any& customData) override;

private:
    Engine::Ref<AvatarGridControllers> _controllers;
    Engine::Ref<Engine::Image> _mainAvatar;
    UserItemPtr _avatarUserItem;
};

}  // namespace Ostrels
