/*
 * Lets the player pick monsters for the battle and the order they come in. Waking creates an item
 * for each monster of the setup, in one list for the own team and one for the opponents, and picks
 * the first of its own. A click on an item renumbers the picks and locks or frees the others
 * through the controller's list. Each update refreshes the timer and asks the room state whether
 * the present picks can be confirmed, and the lock button sends them.
 */
#include "client/menu/matchmaking/MatchmakingTeamSelectMembers.h"

#include <algorithm>
#include <cstdio>

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/assets/MenuAssetsLoader.h"
#include "client/match/room/BattleRoom.h"
#include "client/match/room/RoomPhases.h"
#include "client/state/gamedata/Extensions.h"
#include "client/state/user/User.h"
#include "client/state/user/UserInfo.h"
#include "engine/world/World.h"
#include "framework/core/time/DateTimeUtils.h"

namespace Ostrels {
namespace {

SelectMonstersState& Picking() {
    return GameCore::BattleRoom()->GetRoomState<SelectMonstersState>();
}

}  // namespace

// --- MatchmakingTeamSelectMembersItemUI

void MatchmakingTeamSelectMembersItemUI::Initialize(const BattleSetup::SimMonster& userMonster, int32_t teamIndex,
                                                    bool interactable, MatchmakingTeamSelectMembers& controller) {
    // The place in the team, which GetSelectedMonsters reports later. It stays the same whatever
    // the order of the picks.
    _teamIndex = teamIndex;
    // A bare pointer without ownership, so the controller must live as long as its items can be
    // clicked.
    _controller = &controller;
    _monster = userMonster;
    SetInteractable(interactable);
    _selectButton->Engine::Button::OnClick().Add([this] { Select(); });
    _nameText->SetText(LocalizationKeys::GetMonsterTranslation(_monster.Id));
    _hpText->SetText(std::to_string(_monster.HP));
    _spText->SetText(std::to_string(_monster.SP));
    const auto* const assets = Core::GetModule<MenuAssetsLoader>();
    Engine::SpriteRef portrait;
    if (_portrait && assets && assets->TryGetMonsterPortraitSprite(MonsterExt::GetPortraitId(_monster), portrait))
        _portrait->SetSprite(portrait);
    // An index of -1 stands for not picked.
    SetIndex(-1);
}

// The index counts from zero and the text from one, so the first pick has index 0 and shows 1.
void MatchmakingTeamSelectMembersItemUI::SetIndex(int32_t index) {
    _selectedIndex = index;
    _orderText->SetText(std::to_string(index + 1));
    _selectedVisual->SetActive(IsSelected());
}

// Picks the item or takes the pick back, and keeps the indices free of gaps. If A, B and C hold 0,
// 1 and 2, taking back A moves B to 0 and C to 1.
void MatchmakingTeamSelectMembersItemUI::Select() {
    const auto& all = _controller->UserTeamMemberButtons();
    if (IsSelected()) {
        // Kept because SetIndex overwrites it, and the loop needs the old value to know which
        // picks move up.
        const int32_t freed = _selectedIndex;
        SetIndex(-1);
        for (const auto& item : all)
            if (item->SelectedIndex() > freed) item->SetIndex(item->SelectedIndex() - 1);
    } else {
        // As there are no gaps, the number of picks is also the next free index: with 0 and 1
        // taken, the new one gets 2.
        const int32_t picked = _controller->GetSelectedNumber();
        if (picked >= _controller->NumberOfMonsters()) return;
        SetIndex(picked);
    }
    // At the limit the items not picked are locked, while the picked ones stay usable so that a
    // pick can be taken back. That in turn frees the others again.
    const bool canPickMore = _controller->GetSelectedNumber() < _controller->NumberOfMonsters();
    for (const auto& item : all)
        if (!item->IsSelected()) item->SetInteractable(canPickMore);
}

// --- MatchmakingTeamSelectMembers

void MatchmakingTeamSelectMembers::MonoAwake() {
    InstantiateTeamMonsters();
    // Goes through Select like a click, so it needs the items and the limit that the call above
    // has set.
    if (!_userTeamMemberButtons.empty()) _userTeamMemberButtons.front()->Select();
    _lockTeamButton->OnClick().Add([this] { LockTeam(); });
}

void MatchmakingTeamSelectMembers::InstantiateTeamMonsters() {
    const auto& setup = GameCore::BattleRoom()->BattleSetup();
    if (!setup) return;
    // Before the room is joined, only the profile knows who plays here.
    const std::string connected = GameCore::BattleRoom()->LocalUserId();
    const std::string userId = connected.empty() ? GameCore::User()->Info().Id() : connected;
    const BattleSetup::SimTeam* const ownTeam = setup->FindUserTeam(userId);
    // If the setup does not list the user, the limit keeps the value it had.
    if (const BattleSetup::SimUser* const user = setup->FindUser(userId)) _numberOfMonster = user->NumberOfMonsters;
    for (const BattleSetup::SimTeam& team : setup->Teams) {
        // Compared by address. Without an own team the pointer is null, and all teams land on the
        // opponents' side.
        const bool isOwn = &team == ownTeam;
        const auto& container = isOwn ? _userTeamMembersContainer : _opponentTeamMembersContainer;
        Items& items = isOwn ? _userTeamMemberButtons : _opponentTeamMemberButtons;
        for (const BattleSetup::SimUser& user : team.Users) {
            for (const BattleSetup::SimMonster& monster : user.Monsters) {
                auto* const item = GetWorld().Instantiate(_teamMemberItemTemplate, container.Get());
                if (!item) continue;
                // The size before the item is added is its place in the list. Only items of the
                // own team can be clicked.
                item->Initialize(monster, static_cast<int32_t>(items.size()), isOwn, *this);
                items.push_back(item);
            }
        }
    }
}

int32_t MatchmakingTeamSelectMembers::GetSelectedNumber() const {
    return static_cast<int32_t>(
        std::ranges::count_if(_userTeamMemberButtons, [](const auto& item) { return item->IsSelected(); }));
}

// Gives places in the team, sorted by the order of picking. If the monster at place 2 was picked
// first and the one at place 0 second, the result is 2, 0.
std::vector<int32_t> MatchmakingTeamSelectMembers::GetSelectedMonsters() const {
    Items picked;
    std::ranges::copy_if(_userTeamMemberButtons, std::back_inserter(picked),
                         [](const auto& item) { return item->IsSelected(); });
    std::ranges::sort(picked, {}, [](const auto& item) { return item->SelectedIndex(); });
    std::vector<int32_t> places;
    for (const auto& item : picked) places.push_back(item->TeamIndex());
    return places;
}

void MatchmakingTeamSelectMembers::MonoUpdate(float) {
    UpdateTimer();
    // Asked anew on each update, so the button follows the picks without a call from the items.
    _lockTeamButton->SetInteractable(Picking().CanSendConfirmTeam(GetSelectedMonsters()));
}

void MatchmakingTeamSelectMembers::UpdateTimer() {
    const auto& setup = GameCore::BattleRoom()->BattleSetup();
    if (!setup) return;
    const Common::DateTime now{Common::DateTime::UnixEpoch +
                               DateTimeUtils::GetUtcTimestamp() * Common::DateTime::TicksPerSecond / 1000};
    // Time that has run out counts as zero, so the text does not go negative.
    const int64_t left = std::max<int64_t>(setup->GetTimeLeft(now), 0) / Common::DateTime::TicksPerSecond;
    char seconds[8];
    // The remainder stays below 60, so two digits and the closing null fit the buffer.
    std::snprintf(seconds, sizeof seconds, "%02d", static_cast<int>(left % 60));
    _remainingTime->SetText(
        LocalizationKeys::GetMatchmakingTranslation("seconds_left", LocalizationKeys::LocKeyValue{"seconds", seconds}));
}

void MatchmakingTeamSelectMembers::LockTeam() {
    // Holds until the next update, when MonoUpdate sets the button again from CanSendConfirmTeam.
    _lockTeamButton->SetInteractable(false);
    Picking().SendConfirm(GetSelectedMonsters());
}

}  // namespace Ostrels
