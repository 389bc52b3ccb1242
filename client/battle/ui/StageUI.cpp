/*
 * Shows the stage of a battle in a status panel, a tooltip and a banner. The panel compares the
 * simulation's singletons with what it showed last and animates only the differences, changing
 * text and cooldown halfway through a swap. The tooltip gets its texts and numbers from the panel
 * at the moment of the click. The banner follows stage events instead: a start brings it in, and a
 * change or an end without a start before it is dropped. Running tweens are kept in members,
 * because a new one has to replace the old and their callbacks use the object.
 */
#include "client/battle/ui/StageUI.h"

#include <algorithm>

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/match/session/SimulationModule.h"
#include "client/widgets/Fades.h"
#include "framework/core/objects/ContextObjectUtils.h"
#include "framework/core/time/CoreTime.h"
#include "framework/services/Logger.h"
#include "framework/ui/TextTranslation.h"
#include "framework/ui/sequences/TweenManager.h"
#include "simulation/rules/abilities/AbilityAssets.h"
#include "simulation/rules/battlefield/SimFrame.h"

namespace Ostrels {
namespace {

// PopDuration must stay below Duration: Swap gives the settling after the pop what is left, 0.25 -
// 0.15 = 0.1.
constexpr float Duration = 0.25f, QuickFade = 0.1f, PopDuration = 0.15f, PopScale = 1.1f;
// A stage of this length has no end to count down to, so UpdateStageCooldown turns it into a
// maximum of 0.
constexpr int32_t Endless = 255;  // turns
// The banner waits at x = -1000, stands at x = 0 while shown and leaves towards x = 1000.
constexpr float Outside = 1000;   // where the banner comes from and goes to

// These words are the keys by which SetLight searches the configured entries, so changing one here
// means changing the entries too. Any category without a case of its own becomes "none".
std::string NameOf(StageCategory category) {
    switch (category) {
        case StageCategory::Aggressive:
            return "aggressive";
        case StageCategory::Defensive:
            return "defensive";
        case StageCategory::Chaotic:
            return "chaotic";
        default:
            return "none";
    }
}

Engine::TweenRef MoveTo(const Engine::Ref<Engine::SceneObject>& object, glm::vec2 place) {
    return Engine::Tween::AnchoredPosition(object.Get(), place, Duration);
}

}  // namespace

// --- BattleStageTooltipUI ---

void BattleStageTooltipUI::InitialSetup() {
    // Show animates from these values: nothing visible, the hologram unfilled and the container
    // switched off.
    _canvasGroup->SetAlpha(0);
    _hologram->SetFillAmount(0);
    _hologramCanvasGroup->SetAlpha(0);
    _container->SetActive(false);
    // Not by the very click that opened it.
    _backgroundButton->OnClick().Add([this] {
        if (_showFrame < Core::Time()->Frame() + 1) Hide();
    });
}

void BattleStageTooltipUI::Show(const std::string& title, const std::string& message, int32_t activeTurns,
                                int32_t maxTurns) {
    // A second call while open closes the tooltip and ignores the new texts, which makes the info
    // button a toggle.
    if (_active) return Hide();
    _active = true;
    _showFrame = Core::Time()->Frame();
    // The bars take what remains, not what has passed: 2 active turns out of 5 give 3 of 5.
    if (_stageCooldown) _stageCooldown->Set(maxTurns - activeTurns, maxTurns);
    _titleText->SetText(title);
    _descriptionText->SetText(message);
    // Hide leaves the timer running. Without this, closing the tooltip by hand and opening it
    // again soon would let the old timer close it too early.
    _routineRef.Kill();
    _container->SetActive(true);
    // A closing fade may still be under way, and its completion would switch off the container
    // that was just switched on.
    KillTween(_sequence);
    // Opening takes two steps of equal length; with the default of 0.25 each lasts 0.125.
    const float half = _animDuration / 2;
    const auto fill = [this, half](float amount) {
        return Engine::Tween::To(_hologram.Get(), &Engine::Image::FillAmount, &Engine::Image::SetFillAmount, amount,
                                 half);
    };
    // In the first half the hologram fills to 0.5 and fades in to 0.5. The text group joins only
    // in the second half, while the hologram completes both to 1.
    const auto open = Engine::Sequence::Make();
    open->Append(fill(0.5f));
    open->Join(FadeTo(_hologramCanvasGroup.Get(), 0.5f, half));
    open->Append(fill(1));
    open->Join(FadeTo(_canvasGroup.Get(), 1, half));
    open->Join(FadeTo(_hologramCanvasGroup.Get(), 1, half));
    _sequence = TweenExt::Run(open, this, UpdateMode::Any);
    // The time counts from the call of Show, so the opening animation is part of it: of the
    // default 2.5, the first 0.25 go to opening.
    _routineRef = ContextObjectUtils::AddRoutine(
        this, _duration, [this] { Hide(); }, UpdateMode::Any);
}

void BattleStageTooltipUI::Hide() {
    // The timer and a click can both ask for this; the second request ends here and doesn't
    // restart the fade.
    if (!_active) return;
    // Cleared before the fade begins, so a Show during the fade opens the tooltip again instead of
    // being taken for a second click.
    _active = false;
    KillTween(_sequence);
    const auto close = Engine::Sequence::Make();
    close->Join(FadeTo(_canvasGroup.Get(), 0, _animDuration));
    close->Join(FadeTo(_hologramCanvasGroup.Get(), 0, _animDuration));
    // The fill is reset only once the hologram is invisible, so that the next opening starts from
    // 0 without a visible jump.
    close->OnComplete([this] {
        _hologram->SetFillAmount(0);
        _container->SetActive(false);
    });
    _sequence = TweenExt::Run(close, this, UpdateMode::Any);
}

void BattleStageTooltipUI::MonoDestroy() {
    // The tween and the timer call back into this object, so neither may outlive it.
    KillTween(_sequence);
    _routineRef.Kill();
}

// --- BattleStageUI ---

void BattleStageUI::MonoAwake() {
    _stageText->SetText(LocalizationKeys::GetBattleUITranslation("base_stage"));
    // Agrees with the initial _currentTurn of 1, so the first turn appears without a swap
    // animation.
    _turnText->SetText(LocalizationKeys::GetTurnTranslation(LocalizationKeys::LocKeyValue{"turnNumber", "1"}));
    UpdateStageCooldown(0, 0);
    _infoButton->Setup([this] {
        // The fields are read when the button is clicked, not when it is set up. Until ChangeStage
        // has accepted a stage there is nothing to explain, and the click does nothing.
        if (!_currentStage.empty())
            _battleStageTooltipUI->Show(LocalizationKeys::GetStageTranslation(_currentStage),
                                        LocalizationKeys::GetStageTranslation(_currentStage + "_description"),
                                        _activeTurns, _maxTurns);
    });
    // Scale 0 is the look that belongs to _infoButtonVisible being false, so the first
    // ShowInfoButton(true) makes the button grow from nothing.
    _infoButton->Owner().SetLocalScale({0, 0, 1});
}

void BattleStageUI::MonoDestroy() {
    for (const auto& tween : {_turnSequence, _stageSequence, _infoButtonSequence}) KillTween(tween);
    // The qualified name picks the OnClick of the base class. The listener uses this object, so it
    // has to go; the Ref is tested first because it may be empty by now.
    if (_infoButton) _infoButton->Engine::Button::OnClick().RemoveAll();
}

void BattleStageUI::UpdateStageCooldown(int32_t activeTurns, int32_t maxTurns) {
    _activeTurns = activeTurns;
    // The stored maximum is the one the tooltip gets later, so both show an endless stage alike:
    // 255 becomes 0, while 6 stays 6.
    _maxTurns = maxTurns == Endless ? 0 : maxTurns;
    _cooldownUI->Set(_maxTurns - activeTurns, _maxTurns);
}

void BattleStageUI::OnSimulationUpdateView(SimFrame& frame, float /*deltaTime*/) {
    const BattleStage* stage = frame.GetSingleton<BattleStage>();
    BattleStageInstance* instance = nullptr;
    // Without a running stage the panel keeps what it shows, the turn included.
    if (!stage || !stage->TryGetInstance(frame, instance)) return;
    // A duration of 0 hides the button; the endless value 255 isn't 0 and shows it.
    ShowInfoButton(instance->TurnDuration != 0);
    ChangeStage(stage->GetCurrentDefinition(frame), *instance);
    // The simulation counts turns from 0 and the panel from 1: Turn 0 is shown as 1.
    if (const BattleState* state = frame.GetSingleton<BattleState>()) ChangeTurn(state->Turn + 1, *instance);
}

void BattleStageUI::ShowInfoButton(bool show) {
    // Called on view updates; without this test the animation would start over each time and never
    // get far.
    if (show == _infoButtonVisible) return;
    _infoButtonVisible = show;
    KillTween(_infoButtonSequence);
    _infoButtonSequence = TweenExt::Run(ScaleTo(&_infoButton->Owner(), show ? 1 : 0, Duration), this, UpdateMode::Any);
}

void BattleStageUI::ChangeStage(const StageAsset* stage, const BattleStageInstance& instance) {
    // A missing or "default" stage leaves the text as it is, at first the base_stage text. The
    // comparison with the current id keeps the swap from restarting on later updates.
    if (!stage || stage->Id() == "default" || stage->Id() == _currentStage) return;
    _currentStage = stage->Id();
    SetLight(stage->GetCategory());
    Swap(_stageSequence, *_stageText, LocalizationKeys::GetStageTranslation(_currentStage), instance);
}

void BattleStageUI::SetLight(StageCategory category) {
    // Searching from the back makes the last matching entry win. The name is built once in the
    // capture rather than for each entry.
    const auto found = std::find_if(_stages.rbegin(), _stages.rend(),
                                    [name = NameOf(category)](const Stages& stages) { return stages.Stage == name; });
    const bool isKnown = found != _stages.rend();
    _stageLightImage->SetEnabled(isKnown);
    _stageLightImage->SetSprite(isKnown ? found->Sprite : nullptr);
    if (isKnown) {
        _stageLightGlowImage->SetColor(found->Color);
    } else {
        _stageLightGlowImage->SetEnabled(false);
        Logger::LogWarning("No sprite found for key: " + NameOf(category));
    }
}

void BattleStageUI::ChangeTurn(int32_t turn, const BattleStageInstance& instance) {
    // The turn is remembered before the swap ends, so updates during the animation don't start it
    // again.
    if (turn == _currentTurn) return;
    _currentTurn = turn;
    Swap(_turnSequence, *_turnText,
         LocalizationKeys::GetTurnTranslation(LocalizationKeys::LocKeyValue{"turnNumber", std::to_string(turn)}),
         instance);
}

void BattleStageUI::Swap(Engine::TweenRef& sequence, Engine::Text& label, const std::string& text,
                         const BattleStageInstance& instance) {
    KillTween(sequence);
    const auto swap = Engine::Sequence::Make();
    // The old text fades and shrinks from 0 to 0.25, where the callback puts in the new one. From
    // there it fades in until 0.5, growing to 1.1 by 0.4 and settling at 1 by 0.5.
    swap->Append(FadeTo(&label, 0, Duration));
    swap->Join(ScaleTo(&label.Owner(), 0, Duration));
    // The callback runs later, when the label may be gone. A Ref can be tested then; the reference
    // parameter can't.
    const Engine::Ref<Engine::Text> shown = &label;
    // The turn counts are copied now, as the instance belongs to the simulation and may have
    // changed by the time this runs. The cooldown thus changes together with the text.
    swap->AppendCallback([this, shown, text, active = instance.NumberOfTurnsActive, most = instance.TurnDuration] {
        if (shown) shown->SetText(text);
        UpdateStageCooldown(active, most);
    });
    swap->Insert(Duration, FadeTo(&label, 1, Duration));
    swap->Insert(Duration, ScaleTo(&label.Owner(), PopScale, PopDuration));
    swap->Insert(Duration + PopDuration, ScaleTo(&label.Owner(), 1, Duration - PopDuration));
    sequence = TweenExt::Run(swap, this, UpdateMode::Any);
}

// --- StageMessageUI ---

void StageMessageUI::InitialSetup() {
    _canvasGroup->SetAlpha(0);
    _descriptionContainer->SetLocalScale({0, 0, 1});
    // Only x is moved; the height stays as it was laid out, here and in the later moves.
    _container->SetAnchoredPosition({-Outside, _container->AnchoredPosition().y});
    // Has to be read before the first change moves the title and description; Hide brings them
    // back to these places.
    _titleInitialPosition = _titleContainer->AnchoredPosition();
    _descriptionInitialPosition = _descriptionContainer->AnchoredPosition();
}

void StageMessageUI::MonoAwake() {
    // Without a simulation nothing is subscribed, and no stage event reaches the banner.
    if (SimulationModule* simulation = GameCore::Simulation())
        _stageEvents = simulation->Callbacks().Subscribe<EventOnStageChange>(
            [this](EventOnStageChange& event) { OnStageEvent(event); });
}

void StageMessageUI::MonoStart() {
    auto* const mock = Core::GetModule<TimelineEventsMock>();
    if (!mock) return;
    // Leads through the same Show, OnChangeStage and Hide as real events do, with a fixed text.
    _mockListener = mock->OnTimelineEvent.Subscribe([this](const TimelineEventsMock::TimelineEvent& event) {
        if (event.EventName == "stage_change_start") Show();
        if (event.EventName == "stage_change")
            OnChangeStage("Cleanse",
                          "Cleans all current conditions from Ostrels and makes them immune to condition status\n\n");
        if (event.EventName == "stage_change_end") Hide();
    });
}

void StageMessageUI::MonoDestroy() {
    _stageEvents.Dispose();
    KillTween(_sequence);
}

void StageMessageUI::OnStageEvent(const EventOnStageChange& event) {
    SimFrame* frame = nullptr;
    // The definition can be looked up only with a frame, so the stage is null when there is none.
    const StageAsset* stage = BattleUIUtils::TryGetFrame(frame) ? event.Stage.GetDefinition(*frame) : nullptr;
    const std::string id = stage ? stage->Id() : "";
    switch (event.EventType) {
        case StageEventType::Start:
            Show();
            // The banner is already on its way in. Without a category the three decorations keep
            // the state they had.
            if (!stage || stage->GetCategory() == StageCategory::None) return;
            // Switches on the decoration of the stage's category and the other two off: a
            // defensive stage shows only _defenseContainer. Each of them may be left unset.
            for (const auto& [part, category] : {std::pair{_chaoticContainer, StageCategory::Chaotic},
                                                 {_defenseContainer, StageCategory::Defensive},
                                                 {_aggressiveContainer, StageCategory::Aggressive}})
                if (part) part->SetActive(stage->GetCategory() == category);
            return;
        case StageEventType::Changed:
            return OnChangeStage(LocalizationKeys::GetStageTranslation(id),
                                 LocalizationKeys::GetStageTranslation(id + "_description"));
        case StageEventType::End:
            return Hide();
        case StageEventType::None:
            return;
    }
}

void StageMessageUI::Run(const std::shared_ptr<Engine::Sequence>& sequence) {
    // Entering, changing and leaving move the same objects, so just one of these sequences may run
    // at a time.
    KillTween(_sequence);
    _sequence = TweenExt::Run(sequence, this, UpdateMode::Any);
}

void StageMessageUI::Show() {
    // A repeated start doesn't disturb a banner that is already in or has changed its text.
    if (_isEnable) return;
    _isEnable = true;
    _titleText->SetText(LocalizationKeys::GetTextTranslation("New Stage"));
    const auto enter = Engine::Sequence::Make();
    enter->Join(FadeTo(_canvasGroup.Get(), 1, Duration));
    enter->Join(MoveTo(_container, {0, _container->AnchoredPosition().y}));
    Run(enter);
}

void StageMessageUI::OnChangeStage(const std::string& title, const std::string& message) {
    if (!_isEnable) return;
    _descriptionText->SetText(message);
    const auto change = Engine::Sequence::Make();
    change->Append(FadeTo(_titleText.Get(), 0, QuickFade));
    // The title is captured by copy, because the parameter is gone when the callback runs.
    change->AppendCallback([this, title] { _titleText->SetText(title); });
    change->Append(FadeTo(_titleText.Get(), 1, Duration));
    // Joined tweens begin with the last appended one, here the fade-in at 0.1. The title thus
    // moves only after its text was replaced, and the whole change is over at 0.35.
    change->Join(MoveTo(_titleContainer, {0, _stageContainerAnimPosition}));
    change->Join(MoveTo(_descriptionContainer, {0, _textContainerAnimPosition}));
    change->Join(ScaleTo(_descriptionContainer.Get(), 1, Duration));
    // A change in the middle of the way in must not leave the banner outside.
    change->Join(FadeTo(_canvasGroup.Get(), 1, Duration));
    // Run kills the entering sequence, so its two targets, full alpha and x = 0, are set again
    // here.
    change->Join(MoveTo(_container, {0, _container->AnchoredPosition().y}));
    Run(change);
}

void StageMessageUI::Hide() {
    if (!_isEnable) return;
    _isEnable = false;
    const float height = _container->AnchoredPosition().y;
    const auto leave = Engine::Sequence::Make();
    leave->Join(FadeTo(_canvasGroup.Get(), 0, Duration));
    leave->Join(MoveTo(_container, {Outside, height}));
    leave->Join(MoveTo(_titleContainer, _titleInitialPosition));
    leave->Join(MoveTo(_descriptionContainer, _descriptionInitialPosition));
    leave->Join(ScaleTo(_descriptionContainer.Get(), 0, Duration));
    // Back to the left side once faded out, so that the next Show enters from there again. The
    // height is the one read before leaving.
    leave->OnComplete([this, height] { _container->SetAnchoredPosition({-Outside, height}); });
    Run(leave);
}

}  // namespace Ostrels
