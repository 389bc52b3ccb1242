#include "client/battle/ui/BattleButtons.h"

#include <algorithm>

#include "client/GameCore.h"
#include "client/battle/ui/BattleUIController.h"
#include "client/battle/view/BattleViewController.h"
#include "client/widgets/ClockText.h"
#include "client/widgets/Fades.h"
#include "framework/ui/TextTranslation.h"
#include "framework/ui/sequences/TweenManager.h"
#include "simulation/data/RulesData.h"
#include "simulation/rules/battlefield/SimFrame.h"

namespace Ostrels {
namespace {

constexpr float PulseScale = 0.1f, PulseDuration = 0.3f, FadeDuration = 0.15f;

}  // namespace

// --- BattleEndOfTurnButtonUI ---

void BattleEndOfTurnButtonUI::InitialSetup() {
    _button->Setup([this] { Action(); });
}

void BattleEndOfTurnButtonUI::MonoDestroy() {
    if (_button) _button->Engine::Button::OnClick().RemoveAll();
    for (const auto& tween : {_highlightTween, _changeTextTween}) KillTween(tween);
}

void BattleEndOfTurnButtonUI::Action() {
    BattleViewController* view = BattleUIUtils::View();
    if (!view) return;
    const BattleMonsterSelector& selector = view->MonsterSelector();
    if (selector.CanGoToNextMonster) {
        view->Input().SelectNextMonster();
    } else if (selector.AllMonstersWithActions) {
        view->Input().EndOfTurn();
    } else if (auto* screens = dynamic_cast<BattleUIController*>(view->UIController())) {
        screens->OpenConfirmEndTurnUI();
    }
}

void BattleEndOfTurnButtonUI::SetHighlighted(bool highlighted) {
    if (highlighted == _highlighted) return;
    _highlighted = highlighted;
    KillTween(_highlightTween);
    _highlightTween = ScaleTo(_pivot.Get(), highlighted ? 1 + PulseScale : 1, PulseDuration);
    if (highlighted) _highlightTween->SetLoops(Engine::Tween::Endless, Engine::Loop::YoYo);
    TweenExt::Run(_highlightTween, this, UpdateMode::Any);
}

void BattleEndOfTurnButtonUI::SetText(const std::string& text) {
    if (text == _lastText) return;
    _lastText = text;
    KillTween(_changeTextTween);
    const auto change = Engine::Sequence::Make();
    change->Append(FadeTo(_text.Get(), 0, FadeDuration));
    change->AppendCallback([this, text] { _text->SetText(text); });
    change->Append(FadeTo(_text.Get(), 1, FadeDuration));
    _changeTextTween = TweenExt::Run(change, this, UpdateMode::Any);
}

void BattleEndOfTurnButtonUI::MonoUpdate(float /*deltaTime*/) {
    BattleViewController* view = BattleUIUtils::View();
    if (!view) return;
    _hideSequence->Set(view->IsSpectating() || view->State().GetLocalPlayerState().EndOfTurnSelected ||
                       !BattleUIUtils::IsChoosing(view->State().CurrentState.Phase) || BattleUIUtils::IsLineLost());
}

void BattleEndOfTurnButtonUI::OnSimulationUpdateView(SimFrame& frame, float deltaTime) {
    BattleViewController* view = BattleUIUtils::View();
    if (!view) return;
    const BattleMonsterSelector& selector = view->MonsterSelector();
    SetHighlighted(selector.SelectedMonsterHasActionQueued && !view->State().GetLocalPlayerState().EndOfTurnSelected);
    SetText(LocalizationKeys::GetTextTranslation(selector.CanGoToNextMonster ? "Next" : "End Turn"));
    UpdateTimer(frame, deltaTime);
}

void BattleEndOfTurnButtonUI::UpdateTimer(SimFrame& frame, float deltaTime) {
    const BattleState* state = frame.GetSingleton<BattleState>();
    const BattleConfigurationData* rules = frame.BattleConfiguration();
    if (!state || !rules) return;
    const float seconds = BattleUIUtils::ToSeconds(state->Duration);
    if (_timerText)
        _timerText->SetText(ClockText(std::chrono::ceil<std::chrono::seconds>(std::chrono::duration<float>(seconds))));
    _timerBar->Initialize(BattleUIUtils::FollowTimer(_lastTimerValue, seconds, deltaTime), 0,
                          static_cast<float>(rules->TurnDuration));
    _lastTimerValue = seconds;
}

// --- PreviousButtonUI ---

void PreviousButtonUI::InitialSetup() {
    _button->Setup([] {
        if (BattleViewController* view = BattleUIUtils::View()) view->Input().SelectPreviousMonster();
    });
    _button->SetInteractable(false);
    _pivot->SetLocalScale({0, 0, 1});
}

void PreviousButtonUI::MonoDestroy() {
    if (_button) _button->Engine::Button::OnClick().RemoveAll();
    KillTween(_sequence);
}

void PreviousButtonUI::OnSimulationUpdateView(SimFrame& /*frame*/, float /*deltaTime*/) {
    BattleViewController* view = BattleUIUtils::View();
    if (!view) return;
    // Afterwards the selector still knows where the player was.
    const SelectorMode mode = view->MonsterSelector().Mode;
    Set(!view->IsSpectating() && view->MonsterSelector().CanGoToPreviousMonster && mode != SelectorMode::None &&
        mode != SelectorMode::EndOfTurn);
}

void PreviousButtonUI::Set(bool active) {
    if (active == _active) return;
    _active = active;
    _button->SetInteractable(active);
    KillTween(_sequence);
    _sequence = TweenExt::Run(ScaleTo(_pivot.Get(), active ? 1 : 0, FadeDuration), this, UpdateMode::Any);
}

// --- SwitchButtonUI ---

void SwitchButtonUI::InitialSetup() {
    _button->Setup([this] { SendSwitchCommand(); });
    _highlight->SetAlpha(0);
}

void SwitchButtonUI::MonoDestroy() {
    if (_button) _button->Engine::Button::OnClick().RemoveAll();
    KillTween(_tween);
}

void SwitchButtonUI::SendSwitchCommand() {
    SimFrame* frame = nullptr;
    BattleViewController* view = BattleUIUtils::View();
    if (view && BattleUIUtils::TryGetFrame(frame))
        view->Input().SelectSwitch(*frame, view->MonsterSelector().SelectedMonster, BattleMonsterSelector::NoSkill);
}

void SwitchButtonUI::MonoUpdate(float /*deltaTime*/) {
    BattleViewController* view = BattleUIUtils::View();
    if (!view) return;
    const BattleMonsterSelector& selector = view->MonsterSelector();
    SetHighlight(selector.SelectedMonsterHasPendingSwitch);
    SetInteractable(selector.CanSwitch && selector.Mode == SelectorMode::SelectSkill);
}

void SwitchButtonUI::SetHighlight(bool highlighted) {
    if (highlighted == _highlighted) return;
    _highlighted = highlighted;
    KillTween(_tween);
    _tween = TweenExt::Run(FadeTo(_highlight.Get(), highlighted ? 1 : 0, FadeDuration), this, UpdateMode::Any);
}

// --- BagButtonUI ---

void BagButtonUI::InitialSetup() {
    _button->Setup([] {
        if (BattleViewController* view = GameCore::BattleViewController()) view->OpenSurrenderUI();
    });
}

void BagButtonUI::MonoDestroy() {
    if (_button) _button->Engine::Button::OnClick().RemoveAll();
}

void BagButtonUI::OnSimulationUpdateView(SimFrame& /*frame*/, float /*deltaTime*/) {
    BattleViewController* view = BattleUIUtils::View();
    if (!view) return;
    const SelectorMode mode = view->MonsterSelector().Mode;
    _hideSequence->Set(view->IsSpectating() || !BattleUIUtils::IsChoosing(view->State().CurrentState.Phase) ||
                       mode == SelectorMode::SelectSkillTarget || mode == SelectorMode::SelectSwitch);
}

}  // namespace Ostrels
