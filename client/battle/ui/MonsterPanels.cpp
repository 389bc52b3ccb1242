/*
 * Fills the creature panels of both teams from the battle's view state. BattleTopBarUI goes
 * through the teams on each view update, finds the creature for each panel by bench index, and
 * either updates the panel or empties it. A panel remembers the entity it shows: the same entity
 * only moves the bars, while another one rebuilds picture, elements and bars. Fainting and
 * highlighting on MonsterUI run from its own view update, using that remembered entity. The top
 * bar also fades out while a skill starts.
 */
#include "client/battle/ui/MonsterPanels.h"

#include "client/GameCore.h"
#include "client/battle/assets/BattleSceneAssetsLoader.h"
#include "client/battle/view/BattleViewController.h"
#include "client/match/session/SimulationModule.h"
#include "client/state/gamedata/Extensions.h"
#include "client/widgets/Fades.h"
#include "engine/world/Template.h"
#include "framework/core/objects/ObjectsUtils.h"
#include "framework/ui/sequences/TweenManager.h"
#include "simulation/rules/battlefield/SimFrame.h"

namespace Ostrels {
namespace {

constexpr float BenchDuration = 0.5f, EmptyDuration = 0.15f, FaintDuration = 0.25f;
constexpr float DamageDuration = 1, PreviewDuration = 0.25f;

void ShowElements(const BattleMonsterState& monster, MonsterElementUI* primary, MonsterElementUI* secondary) {
    if (primary) primary->Initialize(monster.PrimaryElement);
    if (secondary) secondary->Initialize(monster.SecondaryElement);
}

template <class Panel>
const BattleMonsterState* FindMonster(const BattleTeamState& team, const Panel& panel) {
    // The cast turns a negative index into a huge one, so the single comparison below rejects both
    // ends: -1 fails it just as 6 does in a team of six. The caller gets null and empties the
    // panel.
    const auto index = static_cast<size_t>(panel.BenchIndex());
    return index < team.MonsterOrderedByBenchIndex.size() ? team.MonsterOrderedByBenchIndex[index].get() : nullptr;
}

}  // namespace

void ShowMonsterPortrait(const BattleMonsterState& monster, Engine::SceneObject& parent, GrayScaleEffect& effect) {
    const auto* assets = Core::GetModule<BattleSceneAssetsLoader>();
    BattleSceneAssetsLoader::TemplatePtr source;
    if (!assets || !assets->TryGetMonsterPortrait(MonsterExt::GetPortraitId(monster), source)) return;
    // Reached only once a new picture is found, so the old one is not lost to a failed lookup.
    // Both removal and addition go through the effect, since it has to know which objects to turn
    // grey.
    effect.DestroyChildren(parent);
    if (const Engine::SceneObject* made = ObjectsUtils::AddStretched(source, parent)) effect.AddObject(*made);
}

// --- BenchMonsterUI ---

void BenchMonsterUI::UpdateMonster(const BattleMonsterState& monster) {
    const auto hp = static_cast<float>(monster.CurrentHP), maxHp = static_cast<float>(monster.HP);
    if (_monsterRef == monster.EntityRef) {
        // Mind the order of the arguments: SetValue takes value, maximum, preview, while
        // Initialize further down takes value, preview, maximum. All are plain numbers, so a swap
        // would compile.
        _hpBar->SetValue(hp, maxHp, 0, BenchDuration, BenchDuration);
    } else {
        ShowMonsterPortrait(monster, *_portrait, _faintUI->Effect());
        _faintUI->Initialize();
        _hpBar->Initialize(hp, 0, maxHp);
        ShowElements(monster, _primaryElementContainer.Get(), _secondaryElementContainer.Get());
    }
    // Follows both branches, so a creature that has already fainted when it first appears is shown
    // so as well. It must come after Initialize, whose first call resets the look.
    monster.Alive ? _faintUI->Deactivate(BenchDuration) : _faintUI->Activate(BenchDuration);
    _monsterRef = monster.EntityRef;
    // The text is rewritten only on a change. _sp starts at -1, so a first value of 0 still
    // differs and gets written.
    if (_spNumber && _sp != monster.CurrentSP) _spNumber->SetText(std::to_string(monster.CurrentSP));
    _sp = monster.CurrentSP;
}

void BenchMonsterUI::SetEmpty() {
    _hpBar->SetValue(0, 0, 0, BenchDuration, BenchDuration);
    if (_spNumber) _spNumber->SetText("0");
    _sp = 0;
    // Forgetting the entity makes the next UpdateMonster take the rebuilding branch, even if the
    // same creature comes back.
    _monsterRef = {};
}

// --- MonsterUI ---

void MonsterUI::MonoStart() {
    // Highlight ignores a mode equal to the current one, and that starts as None, so the normal
    // look has to be sent once from here.
    _listeners.OnUIListenerEvent(ListenerEventType::Normal);
    _onTargetListeners.OnUIListenerEvent(ListenerEventType::Normal);
}

void MonsterUI::UpdateMonster(SimFrame& frame, const BattleMonsterState& monster) {
    const BattleMonsterSelector& selector = GameCore::BattleViewController()->MonsterSelector();
    // Both are filled in by the preview calls below, so those must run before the sliders are set.
    bool spendsNow = false, isHitNow = false;
    const int32_t sp = selector.GetSPPreview(frame, monster, spendsNow);
    const auto lost = static_cast<float>(selector.GetHPPreview(frame, monster, isHitNow));
    const auto hp = static_cast<float>(monster.CurrentHP), maxHp = static_cast<float>(monster.HP);
    // The preview is passed negated: 2 from the selector goes in as -2. This slider has no
    // separate first setup, so the call serves both a new creature and a known one.
    _spSlider->SetValue(monster.CurrentSP, monster.SP, monster.LockedSP, -sp, spendsNow);
    if (_monsterRef == monster.EntityRef) {
        _hpSlider->SetValue(hp, maxHp, lost, DamageDuration, PreviewDuration);
        _hpSlider->SetAnimatePreviewColor(isHitNow);
    } else {
        ShowMonsterPortrait(monster, *_portrait, _faintUI->Effect());
        _monsterName->SetText(monster.GetName());
        if (_monsterLevel) _monsterLevel->SetText(monster.LevelString);
        _hpSlider->Initialize(hp, lost, maxHp);
        _faintUI->Initialize();
        ShowElements(monster, _primaryElementContainer.Get(), _secondaryElementContainer.Get());
    }
    _monsterRef = monster.EntityRef;
}

void MonsterUI::SetEmpty() {
    // The picture and the element badges are left as they were; only the bar, the texts and the
    // remembered entity are cleared.
    _hpSlider->SetValue(0, 0, 0, EmptyDuration, EmptyDuration);
    _monsterName->SetText("");
    if (_monsterLevel) _monsterLevel->SetText("");
    _monsterRef = {};
}

void MonsterUI::OnSimulationUpdateView(SimFrame& frame, float /*deltaTime*/) {
    // Asks the simulation's entity itself, not the view state that the bars use. For an empty
    // panel or a vanished entity there is no monster, and the look stays as it is. Repeating this
    // on each update is fine because the faint display ignores an unchanged state.
    if (const BattleMonster* monster = frame.Get<BattleMonster>(_monsterRef))
        monster->Faint() ? _faintUI->Activate(FaintDuration) : _faintUI->Deactivate(FaintDuration);
    Highlight(FindHighlight());
}

MonsterUI::HighlightMode MonsterUI::FindHighlight() const {
    BattleViewController* view = BattleUIUtils::View();
    if (!_monsterRef || !view || !BattleUIUtils::IsChoosing(view->State().CurrentState.Phase))
        return HighlightMode::None;
    const BattleMonsterSelector& selector = view->MonsterSelector();
    if (selector.Mode == SelectorMode::None || selector.Mode == SelectorMode::EndOfTurn) return HighlightMode::None;
    // Checked before the selection, so a creature that is both selected and pointed at counts as
    // Targeted. One that is not pointed at can still be Selected while a target is being chosen.
    if (selector.Mode == SelectorMode::SelectSkillTarget && selector.IsPointerOverAnyTargetMonster(_monsterRef))
        return HighlightMode::Targeted;
    return selector.SelectedMonster == _monsterRef ? HighlightMode::Selected : HighlightMode::None;
}

void MonsterUI::Highlight(HighlightMode mode) {
    if (mode == _highlighted) return;
    // Whoever goes straight from one to the other keeps both lit.
    if (mode == HighlightMode::None) {
        // Both groups are reset because both may be lit: going from Selected to Targeted lights
        // the second without dimming the first, and only None clears them.
        _listeners.OnUIListenerEvent(ListenerEventType::Normal);
        _onTargetListeners.OnUIListenerEvent(ListenerEventType::Normal);
    } else {
        (mode == HighlightMode::Targeted ? _onTargetListeners : _listeners)
            .OnUIListenerEvent(ListenerEventType::Highlighted);
    }
    _highlighted = mode;
}

// --- BattleTopBarUI ---

void BattleTopBarUI::MonoAwake() {
    if (SimulationModule* simulation = GameCore::Simulation()) {
        _skillEvents = simulation->Callbacks().Subscribe<EventOnSkillEvent>([this](EventOnSkillEvent& event) {
            // None is passed over; Start hides the bar, and any other type brings it back. The
            // callback captures this, which is why MonoDestroy disposes of the subscription.
            if (event.EventType != SkillEventType::None) HideSequence(event.EventType == SkillEventType::Start);
        });
    }
}

void BattleTopBarUI::MonoStart() {
    // Without this module the bar simply has no second source of events. With it, "skill_start"
    // and "skill_launched" play the parts of the skill events above.
    auto* const mock = Core::GetModule<TimelineEventsMock>();
    if (!mock) return;
    _mockListener = mock->OnTimelineEvent.Subscribe([this](const TimelineEventsMock::TimelineEvent& event) {
        if (event.EventName == "skill_start") HideSequence(true);
        if (event.EventName == "skill_launched") HideSequence(false);
    });
}

void BattleTopBarUI::MonoDestroy() {
    _skillEvents.Dispose();
    KillTween(_sequence);
}

void BattleTopBarUI::HideSequence(bool hide) {
    // Several events in a row can ask for the same state; without this the running fade would be
    // killed and started over each time.
    if (hide == _hide) return;
    _hide = hide;
    KillTween(_sequence);
    _sequence = TweenExt::Run(FadeTo(_canvasGroup.Get(), hide ? 0 : 1, _sequenceDuration), this, UpdateMode::Any);
    _hideSequence->Set(hide, _sequenceDuration);
}

void BattleTopBarUI::OnSimulationUpdateView(SimFrame& frame, float /*deltaTime*/) {
    const BattleViewController* view = BattleUIUtils::View();
    if (!view) return;
    UpdateMonstersUI(frame);
    // The perspective is looked up once and kept in the lambda. When nobody is spectating it is
    // -1, which matches neither 0 nor 1, so all four markers go off.
    const auto show = [follows = view->IsSpectating() ? view->SpectatorPerspective() : -1](auto& marker, int player) {
        if (marker) marker->Owner().SetActive(follows == player);
    };
    show(_playerOneSpectatorIcon, 0);
    show(_playerOneSpectatorHighlight, 0);
    show(_playerTwoSpectatorIcon, 1);
    show(_playerTwoSpectatorHighlight, 1);
}

void BattleTopBarUI::UpdateMonstersUI(SimFrame& frame) {
    for (const BattleTeamStatePtr& team : GameCore::BattleViewController()->State().Teams) {
        for (const auto& panel : team->IsLocalTeam ? _userMonsterUIs : _opponentMonsterUIs) {
            if (!panel) continue;
            const BattleMonsterState* monster = FindMonster(*team, *panel);
            // A panel beyond the end of the team is emptied on every update, so a shorter team
            // needs no special setup.
            monster ? panel->UpdateMonster(frame, *monster) : panel->SetEmpty();
        }
        for (const auto& entry : team->IsLocalTeam ? _localMonsterTeamMenuUI : _opponentMonsterTeamMenuUI) {
            if (!entry) continue;
            const BattleMonsterState* monster = FindMonster(*team, *entry);
            monster ? entry->UpdateMonster(*monster) : entry->SetEmpty();
        }
    }
}

}  // namespace Ostrels
