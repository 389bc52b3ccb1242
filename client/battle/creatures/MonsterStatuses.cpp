/*
 * Shows a creature's condition and its volatile statuses through icons, a particle effect and
 * short texts. Two sources feed it: status events start timers and texts, while the view update
 * reads the current battle state and decides what is visible. Both controllers ignore events for
 * other creatures. Icons appear while the battle waits for a choice, and for two seconds after
 * certain events. The condition controller compares the condition with that of the previous
 * update, so the remembered value may be replaced only after effect and icon have been handled.
 */
#include "client/battle/creatures/MonsterStatuses.h"

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/battle/vfx/BattleVFXController.h"
#include "client/battle/view/BattleState.h"
#include "client/widgets/GlobalAssetLoader.h"
#include "engine/world/World.h"
#include "framework/core/objects/ObjectsUtils.h"
#include "simulation/rules/abilities/AbilityAssets.h"
#include "simulation/rules/battlefield/SimFrame.h"

namespace Ostrels {

namespace {

constexpr float ShowSeconds = 2;

/// The status's id; empty without a definition.
std::string IdOf(const SimKit::Session& game, const StatusInstance& status) {
    // Without a frame or a definition the id is empty, and both event handlers then stop before
    // touching timers or texts.
    SimKit::Frame* frame = game.FindFrame(false);
    IStatusDefinition* definition = nullptr;
    return frame && status.TryGetDefinition(static_cast<SimFrame&>(*frame), definition) ? definition->Id()
                                                                                        : std::string();
}

std::string TextOf(const std::string& status, StatusEventType type) {
    // A Start event for "exhausted" looks up "exhausted_start". Other types, such as Activate,
    // have no suffix and give an empty text, which the callers don't show.
    const char* const suffix = type == StatusEventType::Immune  ? "_immune"
                               : type == StatusEventType::End   ? "_end"
                               : type == StatusEventType::Start ? "_start"
                                                                : nullptr;
    return suffix ? LocalizationKeys::GetBattleMessageTranslation(status + suffix) : std::string();
}

bool IsShown(const std::string& volatileStatus) {
    // Also turns down the empty id, which is what the forced status holds when nothing is being
    // forced.
    return !volatileStatus.empty() && volatileStatus != "exhausted";
}

Engine::SceneObject* MakeStretched(const std::shared_ptr<const Engine::Template>& source, Engine::SceneObject& parent) {
    Engine::SceneObject* const made = source ? parent.GetWorld().Instantiate(source, &parent) : nullptr;
    if (made) made->Stretch();
    return made;
}

}  // namespace

// --- The condition's effect and icon ---

void MonsterConditionView::InitialSetup() {
    // Destroy only stops the emitter, and the controller forgets the view right after. This stop
    // action is what finally takes the object out of the world.
    _particleSystem->SetStopAction(Engine::EmitterStopAction::Destroy);
}

void MonsterConditionView::OnActivate() {
    if (_animation) _animation->Play();
    OnActivateEvent.Raise();
}

void MonsterConditionView::Destroy() {
    _particleSystem->Stop(Engine::ParticleEmitter::StopMode::LetFinish);
}

void MonsterConditionIcon::ShowIcon() {
    // Called at each update while the icon should be visible, so the change starts only on the
    // step from hidden to shown.
    if (!std::exchange(_isActive, true)) ChangeTo({1, {1.2f, 1.2f, 1}, glm::vec3(1)});
}

void MonsterConditionIcon::HideIcon(bool destroy, bool force) {
    // Force lets an already hidden icon go through the change too; otherwise its callback would
    // not run and the object would stay behind.
    if (!std::exchange(_isActive, false) && !force) return;
    ChangeTo({0, glm::vec3(0)}, [this, destroy] {
        if (destroy) Owner().Destroy();
    });
}

// --- MonsterConditionController ---

void MonsterConditionController::MonoAwake() {
    ObjectsUtils::DestroyAllChildren(*_iconContainerLeft);
    ObjectsUtils::DestroyAllChildren(*_iconContainerRight);
    Listen<EventOnStatusEvent>([this](const EventOnStatusEvent& event) {
        if (event.MonsterRef == _entityRef) OnStatusEvent(*event.Game, event.Status, event.EventType);
    });
}

void MonsterConditionController::MonoDestroy() {
    // The effect is instantiated without a parent, so it doesn't go away with the creature's own
    // hierarchy and has to be ended here.
    DestroyEffect();
    MonsterIconsController::MonoDestroy();
}

void MonsterConditionController::OnStatusEvent(const SimKit::Session& game, const StatusInstance& status,
                                               StatusEventType type) {
    const std::string id = IdOf(game, status);
    if (status.Category != StatusCategory::Condition || id.empty()) return;
    // Only the start of a condition sets the timers. A condition that is already present without
    // such an event gets its icon while waiting, but no effect.
    if (type == StatusEventType::Start) _forceShowIconTime = _vfxTimer = ShowSeconds;
    if (const std::string text = TextOf(id, type); !text.empty()) ShowText(text, "spine_center");
}

void MonsterConditionController::OnSimulationUpdateView(SimFrame& /*frame*/, float deltaTime) {
    // The timers may run far below zero; they are only ever compared with it.
    _forceShowIconTime -= deltaTime;
    _vfxTimer -= deltaTime;
    const BattleMonsterState* monster = FindState();
    if (!monster) return DestroyEffect();
    const std::string& condition = monster->Condition.Reference.Id;
    UpdateEffect(condition);
    UpdateIcon(condition, *monster);
    // Has to come last: set any earlier, it would hide the change of condition from the two calls
    // above.
    _lastStatusType = condition;
}

void MonsterConditionController::DestroyEffect() {
    if (_conditionView) _conditionView->Destroy();
    _conditionView = nullptr;
}

void MonsterConditionController::UpdateEffect(const std::string& condition) {
    // A change ends the old effect, and the code below can start the new one in the same update if
    // the timer still runs.
    if (condition != _lastStatusType || _vfxTimer <= 0) DestroyEffect();
    auto* model = Owner().GetInParents<MonsterModel>();
    ITransformReferenceProvider::TransformReference place;
    // Without a place to stand no effect is created, and a present one stays where it was.
    if (!model || !model->TryGetTransformReference(_originPoint, place)) return;
    const auto* effects = Core::GetModule<BattleVFXController>();
    std::shared_ptr<const Engine::Template> source;
    if (!_conditionView && _vfxTimer > 0 && !condition.empty() && effects &&
        effects->TryGetTemplate(condition, source)) {
        Engine::SceneObject* const made = GetWorld().Instantiate(source);
        // The scale is applied once, at creation: a template scale of 2 on a place with scale 1.5
        // gives 3. The position below is renewed at each update instead.
        made->SetLocalScale(made->LocalScale() * place.UniformScale);
        _conditionView = made->Get<MonsterConditionView>();
        if (_conditionView) {
            _conditionView->OnActivate();
        } else {
            Logger::LogError("MonsterConditionView not found on " + made->Name());
            // Without its view component the object could not be tracked or stopped later, so it
            // is removed at once.
            made->Destroy();
        }
    }
    if (_conditionView) _conditionView->Owner().SetPosition(place.Position);
}

void MonsterConditionController::UpdateIcon(const std::string& condition, const BattleMonsterState& monster) {
    if (condition.empty() || condition != _lastStatusType) {
        // Forced, because the icon may be hidden at this moment and must still be destroyed. The
        // return leaves the new condition's icon to the next update, when the condition equals the
        // remembered one.
        if (_icon) _icon->HideIcon(true, true);
        _icon = nullptr;
        return;
    }
    const auto entry = std::ranges::find(_icons, condition, &Icon::Status);
    if (!_icon && entry != _icons.end()) {
        // The side is chosen when the icon is made; a later change of slot does not move it.
        Engine::SceneObject& container = monster.BattleSlotIndex == 0 ? *_iconContainerRight : *_iconContainerLeft;
        Engine::SceneObject* const made = MakeStretched(entry->Template, container);
        _icon = made ? made->Get<MonsterConditionIcon>() : nullptr;
        if (made && !_icon) {
            Logger::LogError("MonsterConditionIcon not found on " + made->Name());
            made->Destroy();
        }
    }
    // Outside these times the icon is only hidden and kept, so it can return without being
    // instantiated again.
    if (_icon) IsWaiting() || _forceShowIconTime > 0 ? _icon->ShowIcon() : _icon->HideIcon(false, false);
}

// --- Volatile statuses ---

void MonsterVolatileView::Show(const std::string& status, int32_t remainingTurns, int32_t turnsDuration) {
    const bool wasActive = std::exchange(_isActive, true);
    const std::string last = std::exchange(_statusType, status);
    if (!wasActive) return ShowNow(remainingTurns, turnsDuration);
    // The same status is not drawn again while it stays visible; new turn numbers are taken up
    // when the view next goes through ShowNow.
    if (last.empty() || last == status) return;
    // The turn numbers travel in the callback, while ShowNow reads the status from the member
    // already set above.
    ChangeTo({0, glm::vec3(0)}, [this, remainingTurns, turnsDuration] { ShowNow(remainingTurns, turnsDuration); });
}

void MonsterVolatileView::ShowNow(int32_t remainingTurns, int32_t turnsDuration) {
    _icon->SetEnabled(false);
    std::shared_ptr<const Engine::Template> portrait;
    if (const auto* assets = GameCore::GlobalAssetsLoader()) {
        ObjectsUtils::DestroyAllChildren(_icon->Owner());
        if (assets->TryGetStatusPortrait(_statusType, portrait)) MakeStretched(portrait, _icon->Owner());
    }
    // The parent's sign tells whether the creature is mirrored; a factor of -1 turns portrait and
    // bars back the right way round.
    const glm::vec3 upright(Owner().Parent()->LossyScale().x < 0 ? -1 : 1, 1, 1);
    _icon->Owner().SetLocalScale(upright);
    if (_cooldownBarsUI) {
        _cooldownBarsUI->Owner().SetLocalScale(upright);
        // A status with no turns left to count, zero or less, shows no bars, so Set receives
        // positive numbers only.
        _cooldownBarsUI->Owner().SetActive(remainingTurns > 0);
        if (remainingTurns > 0) _cooldownBarsUI->Set(remainingTurns, turnsDuration);
    }
    ChangeTo({1, {1.1f, 1.1f, 1}, glm::vec3(1)});
}

void MonsterVolatileView::Hide(std::function<void()> onComplete) {
    // On a view that is already hidden nothing happens, and onComplete is not called either.
    if (std::exchange(_isActive, false)) ChangeTo({0, glm::vec3(0)}, std::move(onComplete));
}

void MonsterVolatileController::MonoAwake() {
    Listen<EventOnStatusEvent>([this](const EventOnStatusEvent& event) {
        if (event.MonsterRef == _entityRef) OnStatusEvent(*event.Game, event.Status, event.EventType);
    });
    Listen<EventOnDealDamage>([this](const EventOnDealDamage& event) {
        // Damage dealt by a status counts as its activation, so its icon appears as the creature
        // is hurt; Try gives null for other causes.
        const StatusInstance* cause = event.SourceData.Try<BattleStepSourceData::STATUS>();
        if (cause && event.MonsterRef == _entityRef) OnStatusEvent(*event.Game, *cause, StatusEventType::Activate);
    });
}

void MonsterVolatileController::OnStatusEvent(const SimKit::Session& game, const StatusInstance& status,
                                              StatusEventType type) {
    const std::string id = IdOf(game, status);
    if (status.Category != StatusCategory::Volatile || id.empty()) return;
    if (type == StatusEventType::Start || type == StatusEventType::End || type == StatusEventType::Activate) {
        // A later event replaces the earlier one and restarts the two seconds. Immune is left out,
        // as it brings only a text.
        _forceStatusType = id;
        _showTime = ShowSeconds;
    }
    if (const std::string text = TextOf(id, type); !text.empty()) ShowText(text, "spine_center");
}

void MonsterVolatileController::OnSimulationUpdateView(SimFrame& /*frame*/, float deltaTime) {
    if (_showTime > 0) _showTime -= deltaTime;
    const BattleMonsterState* monster = FindState();
    // Stands in for a creature without state, so the reference below has something to bind to and
    // the views are hidden.
    const std::vector<BattleStatusState> none;
    const std::vector<BattleStatusState>& statuses = monster ? monster->Volatiles : none;
    const auto forced =
        std::ranges::find(statuses, _forceStatusType, [](const auto& status) { return status.Reference.Id; });
    // The iterator may be dereferenced only if this is true: a status that has ended may already
    // be gone from the list.
    const bool isForced = _showTime > 0 && IsShown(_forceStatusType) && forced != statuses.end();
    for (size_t i = 0; i < _volatiles.size(); ++i) {
        if (!_volatiles[i]) continue;
        const BattleStatusState* shown = nullptr;
        // Views and statuses pair up by index without closing gaps: if the first status is
        // "exhausted" and the second is shown, the second keeps the second view. Statuses beyond
        // the last view are not displayed.
        if (IsWaiting() && i < statuses.size() && IsShown(statuses[i].Reference.Id)) {
            shown = &statuses[i];
        } else if (i == 0 && isForced) {
            shown = &*forced;
        }
        if (shown) {
            _volatiles[i]->Show(shown->Reference.Id, shown->TurnDuration, shown->InitialTurnDuration);
        } else {
            _volatiles[i]->Hide();
        }
    }
    // While waiting the list itself is on display, so the forced status is dropped and does not
    // come back when the waiting ends.
    if (IsWaiting() && !statuses.empty()) {
        _showTime = 0;
        _forceStatusType.clear();
    }
}

}  // namespace Ostrels
