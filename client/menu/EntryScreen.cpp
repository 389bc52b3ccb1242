#include "client/menu/EntryScreen.h"

#include <algorithm>

#include "client/AppClose.h"
#include "client/GameCore.h"
#include "client/match/battle/LocalBattleController.h"
#include "client/menu/LocalizationKeys.h"
#include "client/state/user/Teams.h"
#include "client/state/user/User.h"
#include "engine/ui/Text.h"
#include "engine/world/World.h"
#include "framework/core/objects/Context.h"
#include "framework/core/objects/Tags.h"
#include "framework/services/App.h"
#include "framework/ui/Localization.h"
#include "framework/ui/navigation/UINavigation.h"

namespace Ostrels {

namespace {

void StartPracticeBattle(bool asSpectator) {
    const std::vector<TeamPtr>& teams = GameCore::User()->Teams().List();
    const auto team = std::ranges::find_if(teams, [](const TeamPtr& other) { return other->IsValid(); });
    const std::string id = team == teams.end() ? "" : (*team)->Id;
    if (!Core::GetModule<LocalBattleController>()->StartPracticeBattle(id, asSpectator))
        Core::App()->ShowErrorPopup(LocalizationKeys::GetErrorTranslation("error_failed_start_practice"));
}

}  // namespace

void EntryScreen::OnUIInitialized(const InitializationData&) {
    AddBattles();
    const UIGraphLayer* const layer = UINavigation::Instance()->GraphData().FindLayer(_uiNodeHandler->Node().ParentId);
    for (const UINodeData& node : layer->Nodes) {
        if (node.Tags && TagExt::HasTag(*node.Tags, _doorTag)) AddDoor(node);
    }
    _leave->OnClick().Add(&AppClose::AskWhetherToLeave);
}

void EntryScreen::AddButton(const std::string& name, const std::string& text, std::function<void()> action) {
    Engine::Button* const button = GetWorld().Instantiate(_door, _doors.Get());
    button->Owner().SetName(name);
    button->Owner().GetInChildren<Engine::Text>()->SetText(text);
    button->OnClick().Add(std::move(action));
}

void EntryScreen::AddDoor(const UINodeData& node) {
    AddButton(node.Text, Core::Localization()->GetTranslation("Screens/" + node.Text, true),
              [id = node.Id] { UINavigation::Instance()->GoNextNode(Context::DefaultContextId, id); });
}

void EntryScreen::AddBattles() {
    AddButton("practice", LocalizationKeys::GetHubTranslation("practice"), [] { StartPracticeBattle(false); });
    AddButton("watch", LocalizationKeys::GetHubTranslation("watch"), [] { StartPracticeBattle(true); });
}

}  // namespace Ostrels
