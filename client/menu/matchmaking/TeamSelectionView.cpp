/*
 * Shows the rooms for local matches against a bot and starts the chosen one. The view builds the
 * setups from the configuration, and the rooms controller makes one button for each. A press
 * travels from the button's OnSelect through OnSelectRoom to SelectRoom, which fills the team and
 * the number of wins. The selection is kept in the rooms controller, where PlayLocalMatch reads
 * it. A room's index is its place in the list and also the key to its unlock rule and counters in
 * UserProgression.
 */
#include "client/menu/matchmaking/TeamSelectionView.h"

#include <algorithm>

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/assets/MenuAssetsLoader.h"
#include "client/battle/assets/BattleRooms.h"
#include "client/match/session/LocalBattleController.h"
#include "client/menu/matchmaking/UserProgression.h"
#include "client/state/user/User.h"
#include "client/state/user/UserInfo.h"
#include "client/widgets/Fades.h"
#include "engine/world/World.h"
#include "framework/core/objects/ObjectsUtils.h"
#include "framework/services/ConfigurationsManager.h"
#include "framework/services/Logger.h"
#include "framework/services/analytics/OrvaneModule.h"
#include "framework/ui/sequences/TweenManager.h"

namespace Ostrels {
namespace {

constexpr float AppearSeconds = 0.15f;
constexpr float PulseScale = 1.1f, PulseSeconds = 0.5f;
constexpr LocalizationKeys::Term RoomsText{"BotRooms/"};

LocalizationKeys::LocKeyValue Number(int32_t number) {
    return {"number", std::to_string(number)};
}

/// What the player has to do for it.
std::string DescribeLock(const UserProgression::UnlockState& state) {
    using Mode = DemoUnlockTeam::UnlockTeam::Mode;
    // The rule is null in an open state, so this may be called only for a locked room, as SetRoom
    // does.
    const DemoUnlockTeam::UnlockTeam& rule = *state.Rule;
    // With a WinCount of 5 and a Progression of 3, 2 games are missing. In the Unlocked mode
    // Progression counts open rooms instead, so that branch returns without using the number.
    const int32_t missing = rule.WinCount - state.Progression;
    if (rule.UnlockMode == Mode::Unlocked) return RoomsText("locked_teams");
    if (rule.UnlockMode == Mode::Any) return RoomsText("locked_games", Number(missing));
    std::string text = RoomsText("locked_games_with_teams", Number(missing));
    // Rooms count from 0 in the data and from 1 on the screen: {0, 2} adds " 1 or 3" when the term
    // for "or" reads that way.
    for (size_t i = 0; i < rule.TeamWinsIndex.size(); ++i)
        text += (i > 0 ? " " + RoomsText("or") + " " : " ") + std::to_string(rule.TeamWinsIndex[i] + 1);
    return text;
}

}  // namespace

// --- TeamSelectionMonsterItem

void TeamSelectionMonsterItem::SetMonster(const BattleSetup::SimMonster& monsterData) {
    // A nickname takes the place of the translated species name.
    _name->SetText(monsterData.Nickname.empty() ? LocalizationKeys::GetMonsterTranslation(monsterData.Id)
                                                : monsterData.Nickname);
    const auto* const assets = Core::GetModule<MenuAssetsLoader>();
    Engine::SpriteRef portrait;
    // Without a loader the portrait stays null and nothing is logged; the image is then switched
    // off below.
    if (assets && !assets->TryGetMonsterPortraitSprite(monsterData.Id, portrait))
        Logger::LogError("Portrait not found for monster: " + monsterData.Id);
    _portrait->SetSprite(portrait);
    _portrait->SetEnabled(portrait != nullptr);
    ShowAccessory(monsterData.Accessories);
    const std::string element = monsterData.Elements.empty() ? "" : monsterData.Elements.front();
    // Only the first element decides the colour. One that has no entry in the list gives a fully
    // transparent background.
    const auto color = std::ranges::find(_elementColors, element, &elementColors::Id);
    _bgColor->SetColor(color == _elementColors.end() ? Engine::Color{0, 0, 0, 0} : color->Color);
    Show();
}

void TeamSelectionMonsterItem::ShowAccessory(const std::vector<std::string>& accessories) {
    // The item is reused from room to room, so the last accessory has to go first, even when the
    // new creature has none. Only the first accessory of the list is shown.
    ObjectsUtils::DestroyAllChildrenImmediate(*_accessoryParent);
    _accessoryContainer->Owner().SetActive(!accessories.empty());
    if (accessories.empty()) return;
    const auto* const assets = Core::GetModule<MenuAssetsLoader>();
    MenuAssetsLoader::TemplatePtr portrait;
    if (!assets) return;
    if (!assets->TryGetAccessoryPortrait(accessories.front(), portrait))
        return Logger::LogError("Portrait not found for accessory: " + accessories.front());
    if (Engine::SceneObject* const made = GetWorld().Instantiate(portrait, _accessoryParent.Get())) made->Stretch();
}

void TeamSelectionMonsterItem::Show() {
    // A quick change of rooms can come while the last animation runs, and two tweens would then
    // fight over the same scale.
    KillTween(_sequence);
    const auto sequence = Engine::Sequence::Make();
    // Sets the flag and yields its old value. The first call grows the item from 0 in 0.15 s;
    // later calls shrink it first, which makes 0.3 s in all.
    if (std::exchange(_isActive, true)) {
        sequence->Append(ScaleTo(&Owner(), 0, AppearSeconds));
    } else {
        Owner().SetLocalScale({0, 0, 1});
    }
    sequence->Append(ScaleTo(&Owner(), 1, AppearSeconds));
    _sequence = TweenExt::Run(sequence, this, UpdateMode::Any);
}

void TeamSelectionMonsterItem::MonoDestroy() {
    KillTween(_sequence);
}

// --- TeamSelectionTeamController

void TeamSelectionTeamController::SetTeam(const BattleSetup::SimTeam& teamData) {
    // An empty list that outlives the call, so that the reference below can bind to either list
    // without copying.
    static const std::vector<BattleSetup::SimMonster> none;
    const auto& monsters = teamData.Users.empty() ? none : teamData.Users.front().Monsters;
    if (monsters.size() > _monsterItems.size())
        Logger::LogError("There are more monsters in the team than in the UI. Not all monsters will be displayed.");
    // Runs over the widgets, not the creatures: with 4 widgets and 3 creatures the fourth widget
    // is hidden, and with 5 creatures the fifth is left out.
    for (size_t i = 0; i < _monsterItems.size(); ++i) {
        _monsterItems[i]->Owner().SetActive(i < monsters.size());
        if (i < monsters.size()) _monsterItems[i]->SetMonster(monsters[i]);
    }
}

// --- TeamSelectionRoomButton

void TeamSelectionRoomButton::SetRoom(int32_t index, SetupPtr roomData) {
    _index = index;
    _roomData = std::move(roomData);
    // Read once, here: a room that opens later keeps its locked look until SetRoom runs again.
    const UserProgression::UnlockState state = UserProgression::IsTeamUnlocked(index);
    _lockedText->Owner().SetActive(!state.IsOpen);
    if (_lock) _lock->SetActive(!state.IsOpen);
    _button->SetInteractable(state.IsOpen);
    _roomId->Owner().SetActive(state.IsOpen);
    if (!state.IsOpen) _lockedText->SetText(DescribeLock(state));
    // Without this a second SetRoom would leave two handlers, and one press would raise OnSelect
    // twice.
    _button->OnClick().RemoveAll();
    _button->OnClick().Add([this] { ChangeState(true); });
    _roomId->SetText(RoomsText("team", Number(index + 1)));
}

void TeamSelectionRoomButton::ChangeState(bool selected) {
    _selectedOverlay->Owner().SetActive(selected);
    // Only selecting raises the event. Deselecting stays silent, which lets OnSelectRoom switch
    // the other buttons off without being called again.
    if (selected) OnSelect.Raise(_index, _roomData);
}

// --- TeamSelectionRoomsController

void TeamSelectionRoomsController::SetRooms(const std::vector<std::shared_ptr<BattleSetup>>& setups,
                                            std::function<void(const BattleSetup&)> onSelectRoom) {
    // Has to be stored before the first room is selected below, because that selection calls it at
    // once.
    _onSelectRoom = std::move(onSelectRoom);
    for (const auto& setup : setups) {
        TeamSelectionRoomButton* const button = GetWorld().Instantiate(_baseButton, &Owner());
        button->Owner().SetActive(true);
        // The size before the button is added serves as its index, so the first button gets 0 and
        // the second 1.
        button->SetRoom(static_cast<int32_t>(_roomButtons.size()), setup);
        button->OnSelect.Add([this](int32_t index, const SetupPtr& room) { OnSelectRoom(index, room); });
        _roomButtons.push_back(button);
    }
    // Takes the same path as a press, so the selection, the team and the number of wins are filled
    // from the start.
    if (!_roomButtons.empty()) _roomButtons.front()->ChangeState(true);
}

void TeamSelectionRoomsController::OnSelectRoom(int32_t index, const SetupPtr& setup) {
    // Both fields are set before the callback, since SelectRoom reads SelectedRoomIndex back from
    // this controller.
    SelectedRoom = setup;
    SelectedRoomIndex = index;
    _onSelectRoom(*setup);
    for (size_t i = 0; i < _roomButtons.size(); ++i)
        if (i != static_cast<size_t>(index)) _roomButtons[i]->ChangeState(false);
}

// --- TeamSelectionView

void TeamSelectionView::MonoAwake() {
    _selectButton->OnClick().Add([this] { PlayLocalMatch(); });
    std::shared_ptr<const BattleRoomScriptable> rooms;
    // Without the configuration no buttons are made and SelectedRoom stays null, so PlayLocalMatch
    // does nothing.
    if (!Core::Configurations()->TryGetConfiguration(rooms)) return;
    const UserInfoContainer& player = GameCore::User()->Info();
    const BattleSetup::UserInfo users[] = {{player.Id(), player.Name(), false}, {"bot", RoomsText("opponent"), true}};
    _roomsController->SetRooms(rooms->GetBattleRooms(users, &UserProgression::GetPlayedWinBattles),
                               [this](const BattleSetup& room) { SelectRoom(room); });
}

void TeamSelectionView::SelectRoom(const BattleSetup& room) {
    // Only the first team is shown. The setup must have at least one, as front() on an empty list
    // is undefined.
    _teamController->SetTeam(room.Teams.front());
    const int32_t index = _roomsController->SelectedRoomIndex;
    // For room index 2 with 4 wins the values are "4" and "3".
    const LocalizationKeys::LocKeyValue values[] = {
        {"games", std::to_string(UserProgression::GetPlayedWinBattles(index))}, {"team", std::to_string(index + 1)}};
    _victories->SetText(RoomsText("victories", values));
}

void TeamSelectionView::PlayLocalMatch() {
    if (!_roomsController->SelectedRoom) return;
    // A refused start returns here, so the button stays usable and no room is noted for the count.
    if (!Core::GetModule<LocalBattleController>()->StartBattle(_roomsController->SelectedRoom, true)) return;
    _selectButton->SetInteractable(false);
    // Names the room that the result will be counted for.
    if (auto* const progression = Core::GetModule<UserProgression>())
        progression->OnStartMatch(_roomsController->SelectedRoomIndex);
}

// --- RedeemButton

void RedeemButton::MonoAwake() {
    LinkButton::MonoAwake();
    if (!_animatedTransform) return;
    const auto pulse = ScaleTo(_animatedTransform.Get(), PulseScale, PulseSeconds);
    pulse->SetEase(Engine::Ease::OutBack);
    // The scale goes to 1.1 in half a second and back in the next, without end, so MonoDestroy has
    // to stop it.
    pulse->SetLoops(Engine::Tween::Endless, Engine::Loop::YoYo);
    _sequence = TweenExt::Run(pulse, this, UpdateMode::Any);
}

void RedeemButton::MonoDestroy() {
    KillTween(_sequence);
}

std::string RedeemButton::GetURL() const {
    const std::string page = LinkButton::GetURL();
    // An address that is not valid goes back unchanged, with nothing appended.
    if (!LinkHelper::IsLinkValid(page)) return page;
    const OrvaneModule* const analytics = OrvaneModule::Instance();
    // The token is added only for pages of the backend; for other pages the parameter stays empty.
    // The same check guards the access to the session in the next line.
    const bool isKnown = LinkHelper::IsOfBackend(page) && analytics && analytics->Session();
    return page + "/en?s=" + (isKnown ? analytics->Session()->JwtToken : "");
}

}  // namespace Ostrels
