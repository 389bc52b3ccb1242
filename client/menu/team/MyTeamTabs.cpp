/*
 * Keeps the tabs of the team editor in step with the preset and the tamer selected in Teams. Both
 * containers subscribe in MonoAwake and pass a changed selection to their tabs as custom data;
 * when destroyed, they reset the selected team. The tamer's collapsible elements instead read the
 * selection from Teams when asked for their data.
 */
#include "client/menu/team/MyTeamTabs.h"

#include "client/GameCore.h"
#include "client/state/user/Teams.h"
#include "client/state/user/User.h"

namespace Ostrels {

void UserMonstersTabsController::SetCustomData(const UserMonsterPresetPtr& preset) {
    for (const ButtonTab& tab : Buttons()) {
        // A tab may have no button, and a button no CollapsibleElement; those are passed over.
        if (auto* const element = tab.Button ? tab.Button->Get<CollapsibleElement>() : nullptr)
            element->SetCustomData(preset);
    }
    InitializeWithCustomData(preset);
}

void MyTeamMonsterTabContainer::MonoAwake() {
    _listener = GameCore::User()->Teams().RegisterOnChangePreset(
        [this](const UserMonsterPresetPtr& preset) { SetCustomData(preset); });
    UserMonstersTabsController::MonoAwake();
}

void MyTeamMonsterTabContainer::MonoDestroy() {
    // The user may already be gone when this is destroyed.
    if (User* const user = GameCore::User()) user->Teams().ResetSelectedTeam();
    UserMonstersTabsController::MonoDestroy();
}

void MyTeamTamerTabContainer::MonoAwake() {
    _listener = GameCore::User()->Teams().RegisterOnChangeTamer(
        [this](const UserTamerPtr& tamer) { InitializeWithCustomData(tamer); });
    Tabs::MonoAwake();
}

void MyTeamTamerTabContainer::MonoDestroy() {
    if (User* const user = GameCore::User()) user->Teams().ResetSelectedTeam();
    Tabs::MonoDestroy();
}

std::any MyTeamTamerCollapsibleElement::GetCustomData() {
    const Teams& teams = GameCore::User()->Teams();
    switch (_buttonType) {
        case ButtonType::Info:
            return teams.GetSelectedTamer();
        case ButtonType::Skills:
            return teams.GetSelectedSkill();
        default:
            return {};
    }
}

}  // namespace Ostrels
