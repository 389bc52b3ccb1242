#include "client/menu/hub/HubNewsUI.h"

#include <algorithm>

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/state/user/User.h"
#include "client/state/user/UserBattlePasses.h"
#include "client/state/user/UserMissions.h"

namespace Ostrels {
namespace {

std::string OutOf(const char* term, int32_t part, int32_t whole) {
    const LocalizationKeys::LocKeyValue values[] = {{"part", std::to_string(part)}, {"whole", std::to_string(whole)}};
    return LocalizationKeys::GetHubTranslation(term, values);
}

}  // namespace

void HubNewsUI::Row::Show(const std::string& text, float progress) const {
    Text->SetText(text);
    Bar->SetValue(progress);
}

void HubNewsUI::MonoAwake() {
    const auto listen = [this](auto&... events) {
        (_listeners.push_back(events.Subscribe([this](const auto&...) { Refresh(); })), ...);
    };
    const User& user = *GameCore::User();
    listen(user.BattlePasses().OnInitialized, user.BattlePasses().OnBattlePassStepClaimed,
           user.Missions().OnUserMissionsInitialized, user.Missions().OnMissionUpdated,
           user.Missions().OnUpdateProgress, Core::Localization()->OnLanguageChange);
    Refresh();
}

void HubNewsUI::Refresh() {
    ShowBattlePass();
    ShowMissions();
}

void HubNewsUI::ShowBattlePass() const {
    UserBattlePassPtr pass;
    if (!GameCore::User()->BattlePasses().TryGetEnabledBattlePass(pass)) {
        return _battlePass.Show(LocalizationKeys::GetHubTranslation("no_season"), 0);
    }
    const int32_t count = static_cast<int32_t>(pass->Steps.size());
    const int32_t step = std::min(pass->Level + 1, count);
    _battlePass.Show(OutOf("season_step", step, count),
                     static_cast<float>(PercentageOfRange(pass->GetExpRange(), pass->CurrentExp)) / 100);
}

void HubNewsUI::ShowMissions() const {
    const UserMissions& missions = GameCore::User()->Missions();
    const int32_t required = missions.Progress() ? missions.Progress()->Required : 0;
    // The day's own record counts a mission when it is done and once more when it is claimed.
    const auto completed = std::ranges::count_if(missions.List(), &Mission::Completed);
    const int32_t done = std::min(static_cast<int32_t>(completed), required);
    _missions.Show(OutOf("missions_done", done, required),
                   required > 0 ? static_cast<float>(done) / static_cast<float>(required) : 0);
}

}  // namespace Ostrels
