#include "client/menu/hub/HubProfileUI.h"

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/menu/shared/PlayerLook.h"
#include "client/state/user/User.h"
#include "client/state/user/UserInfo.h"
#include "common/PlayerName.h"
#include "engine/text/Characters.h"
#include "framework/core/objects/Context.h"
#include "framework/core/objects/ContextObjectUtils.h"
#include "framework/services/App.h"
#include "framework/ui/navigation/UINavigation.h"

namespace Ostrels {

void HubProfileUI::MonoAwake() {
    _userName->SetRichText(false);
    _editNameButton->OnClick().Add([this] { ChangeName(); });
    _editAvatarButton->OnClick().Add([this] { ChangeAvatar(); });
}

void HubProfileUI::MonoOnEnable() {
    UserInfoContainer& info = GameCore::User()->Info();
    _infoListener = info.OnInitialized.Subscribe([this](const UserInfo&) { UpdateUserUI(); });
    _nameListener = info.OnUserNameChange.Subscribe([this](const std::string&) { UpdateUserUI(); });
    _languageListener = Core::Localization()->OnLanguageChange.Subscribe([this] { SetLeaderboardInfo(); });
    UpdateUserUI();
}

void HubProfileUI::UpdateUserUI() {
    _userName->SetText(GameCore::User()->Info().Name());
    SetLeaderboardInfo();
    _avatarRoutine.Kill();
    _avatarRoutine = PlayerLook::ShowAvatar(*this, _avatar);
}

void HubProfileUI::SetLeaderboardInfo() {
    const PlayerLook::Standing standing = _leaderboardName.empty() ? PlayerLook::Standing() : PlayerLook::GetStanding();
    _rank->SetText(standing.Rank);
    _score->SetText(standing.Score);
    if (_leaderboardName.empty()) return;
    _frameRoutine.Kill();
    _frameRoutine = PlayerLook::ShowRankFrame(*this, _frame, GameCore::User()->Info().Rank());
}

void HubProfileUI::ChangeName() {
    _editNameButton->SetInteractable(false);
    // The pop-up may outlive the hub.
    const Engine::Ref<HubProfileUI> card = this;
    App::InputPopup popup;
    popup.Title = LocalizationKeys::GetHubTranslation("update_nickname");
    popup.Message = LocalizationKeys::GetHubTranslation("nickname_rule");
    popup.MaxCharacterLimit = Common::LongestPlayerName;
    popup.ConfirmText = LocalizationKeys::GetChangeButtonTranslation();
    popup.CancelText = LocalizationKeys::GetCancelButtonTranslation();
    popup.InputPlaceholder = LocalizationKeys::GetHubTranslation("placeholder_nickname");
    popup.InputText = GameCore::User()->Info().Name();
    popup.ConfirmAction = [card](const std::string& name) {
        if (card) card->OnNameConfirmed(name);
    };
    popup.OnCancel = [card] {
        if (card) card->_editNameButton->SetInteractable(true);
    };
    Core::App()->ShowInputPopup(popup);
}

void HubProfileUI::OnNameConfirmed(const std::string& name) {
    _editNameButton->SetInteractable(true);
    if (Engine::Characters::Count(name) < Common::ShortestPlayerName) {
        // The pop-up can come back once it has faded.
        constexpr float fading = 0.3f;
        ContextObjectUtils::AddRoutine(
            this, fading,
            [this] {
                ChangeName();
                Core::App()->ShowErrorPopup(LocalizationKeys::GetErrorTranslation("error_username_empty"));
            },
            UpdateMode::Update);
        return;
    }
    const RequestHandlePtr<bool> request = GameCore::User()->Info().ChangeName(name);
    if (!request) return ChangeName();
    request->OnComplete.Add([card = Engine::Ref<HubProfileUI>(this)](const RequestHandle<bool>& answer) {
        if (card && (answer.HasError() || !answer.Result)) card->ChangeName();
    });
}

void HubProfileUI::ChangeAvatar() {
    UINavigation::Instance()->GoNext(Context::DefaultContextId, _nodeId, _avatar);
}

}  // namespace Ostrels
