/*
 * Fills the menu's first screen with buttons and starts battles from them. Initialization makes
 * the battle buttons and then one for each tagged node in the screen's own navigation layer, all
 * from one prototype. The quick match button both starts and stops a search: its label changes
 * together with the searching flag, and the update polls the room to notice when the search is
 * over.
 */
#include "client/menu/EntryScreen.h"

#include <algorithm>

#include "client/AppClose.h"
#include "client/GameCore.h"
#include "client/match/room/BattleRoom.h"
#include "client/match/room/MatchmakingState.h"
#include "client/match/room/RoomPhases.h"
#include "client/menu/LocalizationKeys.h"
#include "client/state/user/Teams.h"
#include "client/state/user/User.h"
#include "engine/ui/Text.h"
#include "engine/world/World.h"
#include "framework/core/objects/Context.h"
#include "framework/core/objects/Tags.h"
#include "framework/ui/Localization.h"
#include "framework/ui/navigation/UINavigation.h"

namespace Ostrels {

namespace {

// Takes the first valid team in list order, or an empty id when there is none.
std::string FirstTeam() {
    const std::vector<TeamPtr>& teams = GameCore::User()->Teams().List();
    const auto team = std::ranges::find_if(teams, [](const TeamPtr& other) { return other->IsValid(); });
    return team == teams.end() ? "" : (*team)->Id;
}

void Play(BattleRoom::QueueType queue) {
    BattleRoom& room = *GameCore::BattleRoom();
    room.Start(queue);
    // A team is chosen only if the start led to the state that asks for one; the state is fetched
    // after that check.
    if (room.IsIn<SelectTeamState>()) room.GetRoomState<SelectTeamState>().SelectTeam(FirstTeam());
}

void WatchBots() {
    BattleRoom& room = *GameCore::BattleRoom();
    // Does nothing while the room is busy, so a click can't disturb a search or a battle.
    if (room.IsIn<IdleState>()) room.StartTestSpectator();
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

Engine::Button& EntryScreen::AddButton(const std::string& name, const std::string& text, std::function<void()> action) {
    Engine::Button* const button = GetWorld().Instantiate(_door, _doors.Get());
    button->Owner().SetName(name);
    button->Owner().GetInChildren<Engine::Text>()->SetText(text);
    button->OnClick().Add(std::move(action));
    return *button;
}

// The node's text names the button and also picks its label: "Shop" is looked up as
// "Screens/Shop". The handler copies the id and so doesn't depend on the node.
void EntryScreen::AddDoor(const UINodeData& node) {
    AddButton(node.Text, Core::Localization()->GetTranslation("Screens/" + node.Text, true),
              [id = node.Id] { UINavigation::Instance()->GoNextNode(Context::DefaultContextId, id); });
}

void EntryScreen::AddBattles() {
    _quickMatch =
        &AddButton("quick_match", LocalizationKeys::GetHubTranslation("quick_match"), [this] { SearchOrStop(); });
    AddButton("practice", LocalizationKeys::GetHubTranslation("practice"),
              [] { Play(BattleRoom::QueueType::Practice); });
    AddButton("watch", LocalizationKeys::GetHubTranslation("watch"), &WatchBots);
}

void EntryScreen::SearchOrStop() {
    BattleRoom& room = *GameCore::BattleRoom();
    // Cancelling leaves the flag up; MonoUpdate lowers it once the room is idle.
    if (_isSearching) return room.GetRoomState<MatchmakingState>().CancelSearch(false);
    Play(BattleRoom::QueueType::QuickPlay);
    // A start need not end in a search, so the label follows the state that the room is really in.
    SetSearching(room.IsIn<MatchmakingState>());
}

void EntryScreen::SetSearching(bool isSearching) {
    _isSearching = isSearching;
    _quickMatch->Owner().GetInChildren<Engine::Text>()->SetText(
        LocalizationKeys::GetHubTranslation(isSearching ? "stop_searching" : "quick_match"));
}

void EntryScreen::MonoUpdate(float) {
    BattleRoom& room = *GameCore::BattleRoom();
    if (!_isSearching) return;
    if (room.IsIn<SelectTeamState>()) room.Stop();  // it has found nobody
    // Checked after the stop, so if that makes the room idle at once, the label changes back in
    // the same update.
    if (room.IsIn<IdleState>()) SetSearching(false);
}

}  // namespace Ostrels
