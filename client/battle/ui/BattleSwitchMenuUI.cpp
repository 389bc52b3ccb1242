/*
 * Lets the local player pick creatures to bring in, either in place of one that leaves by choice
 * or because the battle demands it. MonoAwake settles which of the two it is, and the count, the
 * buttons and the command sent all follow from that mode. Taps edit _selectedMonsters, and each
 * simulation update redraws the items from that list and the view's battle state. Confirming sends
 * the picks. A menu that closes without having asked for a cancel does so as it is destroyed.
 */
#include "client/battle/ui/BattleSwitchMenuUI.h"

#include <algorithm>

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/battle/ui/BattleViewObject.h"
#include "client/battle/ui/MonsterPanels.h"
#include "client/battle/view/BattleViewController.h"
#include "client/match/session/BattleSimulation.h"
#include "client/widgets/Fades.h"
#include "client/widgets/GlobalAssetLoader.h"
#include "engine/world/Template.h"
#include "framework/core/objects/ObjectsUtils.h"
#include "framework/services/Logger.h"
#include "framework/ui/sequences/TweenManager.h"
#include "simulation/data/RulesData.h"
#include "simulation/rules/battlefield/SimFrame.h"

namespace Ostrels {
namespace {

constexpr float BarDuration = 0.5f;

/// How many creatures the local player owes the battle; 0 for none.
size_t FindRequest(SimFrame& frame) {
    const auto* requests = frame.GetSingleton<PlayersSwitchRequests>();
    // A missing singleton and a missing entry for this player both give null here, so callers see
    // one result for either.
    const uint8_t* count =
        requests ? frame.Resolve(requests->Requests).TryGet(BattleStateUtils::GetLocalBattlePlayerEntityRef(frame))
                 : nullptr;
    return count ? *count : 0;
}

}  // namespace

// --- BattleSwitchMenuItemUI ---

void BattleSwitchMenuItemUI::InitialSetup() {
    // The action is looked up at the moment of the click, so it can be set after this setup, or
    // not at all.
    _button->OnClick().Add([this] {
        if (_onButtonClick) _onButtonClick();
    });
}

void BattleSwitchMenuItemUI::MonoDestroy() {
    KillTween(_sequence);
}

// Runs on each redraw. For the creature already shown, the HP bar glides to its new value. For
// another one the bar is set at once, since a glide from 80 to 20 would look like damage when only
// the creature has changed.
void BattleSwitchMenuItemUI::UpdateMonster(const BattleMonsterState& monster) {
    const auto hp = static_cast<float>(monster.CurrentHP), maxHp = static_cast<float>(monster.HP);
    if (_monsterRef == monster.EntityRef) {
        _hpSlider->SetValue(hp, maxHp, 0, BarDuration, BarDuration);
    } else {
        _monsterName->SetText(monster.Name);
        if (_monsterLevel) _monsterLevel->SetText(monster.LevelString);
        _hpSlider->Initialize(hp, 0, maxHp);
        ShowMonsterPortrait(monster, *_portrait, *_grayScaleEffect);
    }
    // Stored after the comparison above, which needs the previous creature.
    _monsterRef = monster.EntityRef;
    SetCondition(monster.Condition.Reference.Id);
}

void BattleSwitchMenuItemUI::SetCondition(const std::string& condition) {
    // Without this comparison the icon would be destroyed and built again on each update.
    if (!_status || condition == _condition) return;
    // Recorded before the portrait is looked up, so one that cannot be found is not tried again
    // until the condition changes. An empty condition just clears the icon.
    _condition = condition;
    ObjectsUtils::DestroyAllChildrenImmediate(*_status);
    const GlobalAssetLoader* assets = GameCore::GlobalAssetsLoader();
    std::shared_ptr<const Engine::Template> portrait;
    if (assets && !condition.empty() && assets->TryGetStatusPortrait(condition, portrait))
        ObjectsUtils::AddStretched(portrait, *_status);
}

void BattleSwitchMenuItemUI::SetState(State state, bool force) {
    // The redraw sets the state again on each update, and without this return the fade would keep
    // starting over.
    if (state == _state && !force) return;
    _state = state;
    KillTween(_sequence);
    // None stops the running fade and leaves the look as it is.
    if (state == State::None) return;
    // Fainted and disabled items are both grey and closed to taps. The background set below tells
    // them apart.
    const bool isUsable = state == State::Normal || state == State::Selected;
    _faintBackground->SetEnabled(state == State::Faint);
    _button->SetInteractable(isUsable);
    const auto sequence = Engine::Sequence::Make();
    sequence->Join(FadeTo(_highlight.Get(), state == State::Selected ? 1 : 0, _animDuration));
    sequence->Join(_grayScaleEffect->DoSetIntensity(isUsable ? 0 : 1, _animDuration));
    _sequence = TweenExt::Run(sequence, this, UpdateMode::Any);
}

// --- BattleSwitchMenuUI ---

std::string BattleSwitchMenuUI::SimulationRunnerId() {
    return BattleSimulation::RUNNER_ID;
}

void BattleSwitchMenuUI::MonoAwake() {
    // The index captured here is the place of the item in the menu, which is also the place of its
    // creature in the player's list.
    for (size_t i = 0; i < _monsterUIs.size(); ++i)
        if (_monsterUIs[i]) _monsterUIs[i]->SetAction([this, i] { SelectMonster(i); });
    BattleViewController* view = BattleUIUtils::View();
    // Decided once. Without a view, or without a creature chosen to leave, the switch counts as
    // forced. It has to be set before SetMessage, whose count depends on it.
    _mode = view && view->MonsterSelector().SwitchMonster ? Mode::ManualSwitch : Mode::ForceSwitch;
    _manualSwitchButtons->SetActive(_mode == Mode::ManualSwitch);
    _forceSwitchButtons->SetActive(_mode == Mode::ForceSwitch);
    // Both buttons lead to the same command, which looks at the mode itself.
    for (const auto& button : {_confirmButton, _manualSwitchButton})
        button->Setup([this] { SendConfirmSwitchCommand(); });
    _cancelButton->Setup([this] { SendCancelSwitchCommand(); });
    SetMessage();
}

void BattleSwitchMenuUI::MonoDestroy() {
    // After a confirmation the battle names no creature to switch any more, and this changes nothing.
    if (!_sendCancelSwitchCommand) SendCancelSwitchCommand();
}

// At least 1: a manual switch asks for one creature, and so does a forced one whose request cannot
// be found. A forced switch that owes 2 gives 2.
size_t BattleSwitchMenuUI::GetNumberOfRequestedMonstersForSwitch() const {
    SimFrame* frame = nullptr;
    const size_t requested = _mode == Mode::ForceSwitch && BattleUIUtils::TryGetFrame(frame) ? FindRequest(*frame) : 0;
    return std::max<size_t>(requested, 1);
}

void BattleSwitchMenuUI::SetMessage() {
    const size_t requested = GetNumberOfRequestedMonstersForSwitch(), picked = _selectedMonsters.size();
    // These are unsigned numbers, so the smaller one is taken off. With 1 requested and 2 picked,
    // a plain difference would wrap to a huge number, while this gives 0. With 2 requested and 1
    // picked, 1 remains.
    const size_t remaining = requested - std::min(requested, picked);
    _message->SetText(picked == requested ? LocalizationKeys::GetBattleUITranslation("confirm_switch")
                                          : LocalizationKeys::GetSwitchOstrelTranslation(
                                                LocalizationKeys::LocKeyValue{"remaining", std::to_string(remaining)}));
}

void BattleSwitchMenuUI::ShowMonsters() {
    BattleViewController* view = BattleUIUtils::View();
    if (!view) return;
    const auto& monsters = view->State().GetLocalPlayerState().Monsters;
    for (size_t i = 0; i < _monsterUIs.size(); ++i) {
        Item* item = _monsterUIs[i].Get();
        if (!item) continue;
        // Spare items are switched off: with 6 items and 4 creatures, the last two disappear.
        item->Owner().SetActive(i < monsters.size());
        if (i >= monsters.size()) continue;
        const BattleMonsterState& monster = *monsters[i];
        item->UpdateMonster(monster);
        // The first match wins, so a fainted creature shows as Faint even if it is picked, and one
        // on the battlefield as Disabled.
        item->SetState(!monster.Alive                                                  ? Item::State::Faint
                       : monster.IsOnBattle || IsMonsterOnOtherPendingSwitch(monster)  ? Item::State::Disabled
                       : std::ranges::count(_selectedMonsters, monster.EntityRef) != 0 ? Item::State::Selected
                                                                                       : Item::State::Normal);
    }
    const bool isValid = IsValidSwitch();
    _confirmButton->SetInteractable(isValid);
    _manualSwitchButton->SetInteractable(isValid);
}

void BattleSwitchMenuUI::OnSimulationUpdateView(SimFrame& frame, float deltaTime) {
    // Comes before the checks below, because the creatures have to be redrawn even when there is
    // no request and so no timer.
    ShowMonsters();
    const auto* requests = frame.GetSingleton<PlayersSwitchRequests>();
    const BattleConfigurationData* rules = frame.BattleConfiguration();
    if (!requests || !rules) return;
    const float seconds = BattleUIUtils::ToSeconds(requests->Duration);
    _timerBar->Initialize(BattleUIUtils::FollowTimer(_lastTimerValue, seconds, deltaTime), 0,
                          static_cast<float>(rules->SelectSwitchDuration));
    // Stored after FollowTimer has used the earlier value, so the next update can compare against
    // this one.
    _lastTimerValue = seconds;
}

// True if the candidate is already queued for a slot other than that of the selected creature.
// With the selected creature in slot 0, a candidate queued for slot 1 is taken, while one queued
// for slot 0 can still be picked. It is false if the selected creature is not on the battlefield.
bool BattleSwitchMenuUI::IsMonsterOnOtherPendingSwitch(const BattleMonsterState& candidate) const {
    BattleViewController* view = BattleUIUtils::View();
    BattleMonsterState* selected = nullptr;
    return view && view->State().TryGetMonster(view->MonsterSelector().SelectedMonster, selected) &&
           candidate.IsSwitchQueued && selected->IsOnBattle &&
           selected->BattleSlotId != candidate.SwitchQueued.TargetSlotId;
}

void BattleSwitchMenuUI::SelectMonster(size_t buttonIndex) {
    // The item exists, because MonoAwake gives an action only to entries that are set.
    Item& item = *_monsterUIs[buttonIndex];
    if (item.Selected()) {
        std::erase(_selectedMonsters, item.MonsterRef());
        item.SetState(Item::State::Normal);
        return SetMessage();
    }
    // When the picks are full, the newest one gives way. With 2 requested and A and B picked, a
    // tap on C leaves A and C.
    if (_selectedMonsters.size() >= GetNumberOfRequestedMonstersForSwitch()) {
        if (_selectedMonsters.empty()) return;
        const SimKit::EntityRef last = _selectedMonsters.back();
        _selectedMonsters.pop_back();
        for (const auto& other : _monsterUIs)
            if (other && other->MonsterRef() == last) other->SetState(Item::State::Normal);
    }
    _selectedMonsters.push_back(item.MonsterRef());
    SetMessage();
    item.SetState(Item::State::Selected);
}

void BattleSwitchMenuUI::SendConfirmSwitchCommand() {
    SimFrame* frame = nullptr;
    BattleViewController* view = BattleUIUtils::View();
    if (!view || !BattleUIUtils::TryGetFrame(frame) || !IsValidSwitch()) return;
    if (_mode == Mode::ForceSwitch) {
        // Asks for the real count, since the other method does not go below 1 and would hide that
        // a request is gone. If it is gone while a creature is picked, nothing is sent and no
        // error is logged.
        const size_t requested = FindRequest(*frame);
        if (requested == _selectedMonsters.size()) {
            view->Input().ForceSwitch(*frame, _selectedMonsters);
        } else if (requested > 0) {
            Logger::LogError("Invalid switch, not enough monsters selected");
        }
        return;
    }
    const BattleMonsterSelector& selector = view->MonsterSelector();
    // The slot is read from the creature that leaves. If it is no longer on the battlefield there
    // is no slot to fill, and no command goes out.
    if (const OnBattle* leaving = frame->Get<OnBattle>(selector.SwitchMonster))
        view->Input().Switch(*frame, _selectedMonsters.front(), leaving->SlotId,
                             static_cast<uint8_t>(selector.SelectedSkillSlot));
}

void BattleSwitchMenuUI::SendCancelSwitchCommand() {
    // Set before the checks, so the attempt counts even if there is no view or frame, and
    // MonoDestroy does not repeat it.
    _sendCancelSwitchCommand = true;
    SimFrame* frame = nullptr;
    BattleViewController* view = BattleUIUtils::View();
    if (view && BattleUIUtils::TryGetFrame(frame))
        view->Input().CancelSwitch(*frame, view->MonsterSelector().SwitchMonster);
}

}  // namespace Ostrels
