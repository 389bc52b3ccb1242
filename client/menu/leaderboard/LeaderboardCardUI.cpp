/*
 * Shows one player of the ladder in a scroll view cell. The scroll view hands over a
 * LeaderboardDataItem with its index, and SetContent turns them into texts, pictures and the
 * highlight of the player's own row. Data of another type is ignored and leaves the card as it
 * was.
 */
#include "client/menu/leaderboard/LeaderboardCardUI.h"

#include "client/GameCore.h"
#include "client/api/helpers/RankHelper.h"
#include "client/assets/MenuAssetsLoader.h"
#include "client/state/user/User.h"
#include "client/state/user/UserInfo.h"

namespace Ostrels {

void LeaderboardCardUI::InitialSetup() {
    ScrollViewCell::InitialSetup();
    _button->SetInteractable(false);
    // Names are chosen by players, so markup in them is shown as typed and not applied.
    _nickname->SetRichText(false);
}

void LeaderboardCardUI::Initialize(bool show) {
    // Visibility goes through the canvas group, so the object stays active while it is hidden and
    // takes no input.
    _canvasGroup->SetAlpha(show ? 1 : 0);
    _canvasGroup->SetInteractable(show);
    _canvasGroup->SetBlocksRaycasts(show);
}

void LeaderboardCardUI::OnUpdateContent(const ScrollViewItemData& itemData) {
    if (const auto* const item = itemData.As<LeaderboardDataItem>()) SetContent(*item, itemData.Index);
}

void LeaderboardCardUI::SetContent(const LeaderboardDataItem& item, int32_t index) {
    const UserInfoContainer& own = GameCore::User()->Info();
    const bool isOwn = item.UserId == own.Id();
    // The ladder may not have heard of a new name yet.
    _nickname->SetText(isOwn && !own.Name().empty() ? own.Name() : item.Username);
    _score->SetText(std::to_string(item.DivisionPoints));
    // The index counts from 0 and the place from 1, so index 0 shows "1".
    _rank->SetText(std::to_string(index + 1));
    if (const auto* const pictures = Core::GetModule<MenuAssetsLoader>()) {
        Engine::SpriteRef sprite;
        if (pictures->TryGetAvatar(item.AvatarId, sprite)) _tamerImage->SetSprite(sprite);
        if (pictures->TryGetRankFrame(RankHelper::GetRankFrameKey(item.RankString), sprite))
            _frameImage->SetSprite(sprite);
    }
    SetCurrentUserState(isOwn ? CurrentUserState::CurrentUser : CurrentUserState::OtherUser);
}

void LeaderboardCardUI::SetCurrentUserState(CurrentUserState state) {
    // The state starts as None, which SetContent does not pass, so the first content gets through
    // here and sets the container.
    if (state == _currentUserState) return;
    _currentUserState = state;
    _currentUserContainer->SetActive(state == CurrentUserState::CurrentUser);
}

}  // namespace Ostrels
