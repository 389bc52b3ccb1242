/*
 * Shows what the current choice of actions means for a creature, and shifts its model when it is
 * defeated. The outline and the select mark look up the selection anew in late update through
 * FindSelection, so both switch off once it returns null. Each keeps a flag of what it shows now,
 * which turns this steady polling into single changes. The team ring needs no selection and is
 * worked out from the battle state alone. The defeat part does not poll: MonoStart resolves names
 * and a duration, then two skeleton callbacks start the moves.
 */
#include "client/battle/creatures/MonsterHighlights.h"

#include <algorithm>

#include "client/GameCore.h"
#include "client/GameTables.h"
#include "client/battle/view/BattleViewController.h"
#include "client/match/session/BattleSimulation.h"
#include "framework/ui/sequences/TweenManager.h"
#include "simulation/rules/battlefield/SimFrame.h"

namespace Ostrels {

namespace {

/// The selection while players choose their actions; null at any other time.
const BattleMonsterSelector* FindSelection() {
    const BattleSimulation* battle = GameCore::BattleSimulation();
    BattleViewController* view = GameCore::BattleViewController();
    SimFrame* frame = nullptr;
    // Without a battle, a view or a frame there is nothing to select from, and callers treat null
    // as "not selected".
    if (!battle || !view || !battle->TryGetFrame(frame, false)) return nullptr;
    const auto* state = frame->GetSingleton<BattleState>();
    // Both phases count, so the marks stay on after Waiting until BeforeExecuting is over.
    const bool isChoosing =
        state && (state->Phase == BattlePhase::Waiting || state->Phase == BattlePhase::BeforeExecuting);
    return isChoosing ? &view->MonsterSelector() : nullptr;
}

// The name stays empty when the configurations or the table cannot be had.
template <class Table>
std::string NameOf(int32_t id) {
    std::shared_ptr<const Table> table;
    std::string name;
    if (Core::Configurations() && Core::Configurations()->TryGetConfiguration(table)) table->TryGetValue(id, name);
    return name;
}

}  // namespace

// --- MonsterHighlight ---

void MonsterHighlight::MonoStart() {
    // Hidden to match _highlighted, which starts false; EnableHighlight makes it active again.
    _renderExistingMesh->Owner().SetActive(false);
    static const Engine::PropertyId outlineColor("_OutlineColor");
    for (const auto& material : _renderer->Materials()) {
        if (!material) continue;
        // A copy for each material, because the tweens write colour and width into it and the
        // shared highlight material must not change. It starts fully transparent, so the first
        // highlight fades in from nothing.
        const std::shared_ptr<Engine::Material> outline = _highlightMaterial->Copy();
        outline->MainTexture = material->MainTexture;
        outline->SetColor(outlineColor, {0, 0, 0, 0});
        _renderExistingMesh->Replacements.push_back({material, outline});
    }
}

void MonsterHighlight::MonoDestroy() {
    // The running sequence may still call back into this object when it completes.
    if (_tween) _tween->Kill();
}

void MonsterHighlight::MonoLateUpdate(float /*deltaTime*/) {
    const BattleMonsterSelector* selection = FindSelection();
    // Selection is tested before targeting, so a creature that is both gets the outline of the
    // selected one.
    if (selection && selection->SelectedMonster == _entityRef) {
        EnableHighlight(_outlineColor, 1);
    } else if (selection && selection->IsPointerOverAnyTargetMonster(_entityRef)) {
        EnableHighlight(_outlineColorTarget, _outlineWidthTargetFactor);
    } else {
        DisableHighlight();
    }
}

// Colour and width change side by side over the same time. Both start from what the material holds
// at that moment, so a fade that was cut short goes on from where it stood. The lambdas hold the
// material by shared pointer, which keeps it alive as long as the tween.
Engine::TweenRef MonsterHighlight::ToOutline(const std::shared_ptr<Engine::Material>& material,
                                             const Engine::Color& color, float width) const {
    static const Engine::PropertyId outlineColor("_OutlineColor"), outlineWidth("_OutlineWidth");
    const auto change = Engine::Sequence::Make();
    change->Append(Engine::Tween::Of<Engine::Color>(
        [material] { return material->GetColor(outlineColor); },
        [material](const Engine::Color& value) { material->SetColor(outlineColor, value); }, color,
        _highlightAnimDuration));
    change->Join(Engine::Tween::Of<float>([material] { return material->GetFloat(outlineWidth); },
                                          [material](const float& value) { material->SetFloat(outlineWidth, value); },
                                          width, _highlightAnimDuration));
    return change;
}

void MonsterHighlight::Run(std::shared_ptr<Engine::Sequence> sequence) {
    // Two sequences must not write to the same outline materials at once. Killing one also drops
    // its completion, so a fade-out that was interrupted no longer hides the outline object.
    if (_tween) _tween->Kill();
    _tween = TweenExt::Run(std::move(sequence), this, UpdateMode::Any);
}

void MonsterHighlight::EnableHighlight(const Engine::Color& color, float outlineFactor) {
    // Late update asks for this frame after frame. Without the flag the tween would start over
    // each time and never get to its end.
    if (std::exchange(_highlighted, true)) return;
    _renderExistingMesh->Owner().SetActive(true);
    const auto sequence = Engine::Sequence::Make();
    // The factor scales the width: with the defaults 3 * 1 gives 3, and a factor of 2 would give
    // 6.
    for (const auto& entry : _renderExistingMesh->Replacements)
        sequence->Join(ToOutline(entry.Outline, color, _outlineWidth * outlineFactor));
    Run(sequence);
}

void MonsterHighlight::DisableHighlight() {
    if (!std::exchange(_highlighted, false)) return;
    constexpr float delay = 0.33f;  // the next creature may be this one again
    const auto sequence = Engine::Sequence::Make();
    // With the defaults the outline waits 0.33 seconds and fades for 0.25, so it is gone after
    // 0.58. A highlight that comes in between takes over from the colour and width reached so far.
    for (const auto& entry : _renderExistingMesh->Replacements)
        sequence->Insert(delay, ToOutline(entry.Outline, {0, 0, 0, 0}, 0));
    // The object may go only after the fade, or the line would vanish at once.
    sequence->OnComplete([this] { _renderExistingMesh->Owner().SetActive(false); });
    Run(sequence);
}

// --- MonsterSelect ---

void MonsterSelect::InitialSetup() {
    // SetSelected acts on a change only and _selected starts false, so the effect has to start
    // hidden too.
    _selectVfx->SetActive(false);
}

void MonsterSelect::SetSelected(bool selected) {
    if (std::exchange(_selected, selected) != selected && _selectVfx) _selectVfx->SetActive(selected);
}

void MonsterSelect::MonoLateUpdate(float /*deltaTime*/) {
    const BattleMonsterSelector* selection = FindSelection();
    // This sets the mark from the selection again, so a state given through EnableSelect or
    // DisableSelect lasts only until the next late update.
    SetSelected(selection && selection->SelectedMonster == _entityRef);
}

// --- MonsterTeamMark ---

void MonsterTeamMark::MonoLateUpdate(float /*deltaTime*/) {
    BattleViewController* view = GameCore::BattleViewController();
    BattleMonsterState* own = nullptr;
    const bool isStanding = view && view->State().TryGetMonster(_entityRef, own) && own->IsOnBattle && own->Alive;
    // A twin has the same key and skin, stands alive in the battle and belongs to the other side.
    // As the sides must differ, a creature never counts as its own twin, and two alike on one team
    // get no ring. When one of a pair falls, the other loses its ring as well. `own` is read only
    // after the lookup succeeded.
    const bool hasTwin = isStanding && std::ranges::any_of(view->State().Teams, [own](const auto& team) {
                             return std::ranges::any_of(team->Monsters, [own](const auto& other) {
                                 return other->IsOnBattle && other->Alive && other->IsLocalTeam != own->IsLocalTeam &&
                                        other->Key == own->Key && other->Skin == own->Skin;
                             });
                         });
    _ring->SetEnabled(hasTwin);
    if (hasTwin) _ring->SetColor(own->IsLocalTeam ? _ownColor : _otherColor);
}

// --- MonsterTargetHighlight ---

void MonsterTargetHighlight::ToggleCollider(bool enabled) {
    if (_collider && _collider->IsEnabled() != enabled) _collider->SetEnabled(enabled);
}

// The neutral share in the weighted mean of MonsterMaterial. If another handler asks for alpha 0
// with weight 3, the result is (1 * 1 + 0 * 3) / 4 = 0.25; as that weight sinks to 0, alpha climbs
// back to 1.
void MonsterTargetHighlight::GetMaterialSetup(MonsterMaterial& /*controller*/, float /*deltaTime*/,
                                              Engine::Color& color, float& fillAmount, float& alpha) {
    color = _defaultColor;
    fillAmount = 0;
    alpha = 1;
}

// --- MonsterDefeated ---

void MonsterDefeated::MonoStart() {
    if (!_skeletonAnimation->IsValid()) return;
    _animationName = NameOf<SkeletonAnimationTypeTable>(_defeatedAnimation);
    _startName = NameOf<WaitEventTable>(_startEvent);
    _endName = NameOf<WaitEventTable>(_endEvent);
    // Read before any move, as this is the height the model returns to.
    _initialHeight = _monsterModel->LocalPosition().y;
    // Needs the names from above, since it searches the movement by them.
    _timeDifferenceBetweenEvents = TimeBetweenEvents();
    Engine::AnimationState& state = _skeletonAnimation->State();
    _eventListener = state.OnEvent.Subscribe([this](const Engine::TrackEntry& entry, const std::string& event) {
        // The same event may occur in other animations, so the name of the track entry has to
        // match as well.
        if (event != _startName || entry.Name() != _animationName) return;
        _activated = true;
        MoveTo(_yOffset);
    });
    // Whatever animation starts next brings the model back, but only if it was moved. The defeat
    // animation does not trigger this by its own start, because its event comes later.
    _startListener = state.OnStart.Subscribe([this](const Engine::TrackEntry&) {
        if (std::exchange(_activated, false)) MoveTo(_initialHeight);
    });
}

void MonsterDefeated::MonoDestroy() {
    // Both callbacks capture this object, so they must be gone before it is.
    _eventListener.Disconnect();
    _startListener.Disconnect();
}

float MonsterDefeated::TimeBetweenEvents() const {
    const auto* movement = _skeletonAnimation->GetSkeletonData()->FindMovement(_animationName);
    if (!movement) return 0;
    // -1 means not found, as 0 is a valid time. Events at 0.4 and 1.0 seconds give 0.6; if a name
    // occurs more than once, the last one counts.
    float start = -1, end = -1;
    for (const auto& event : movement->Events) {
        if (event.Name == _startName) {
            start = event.Time;
        } else if (event.Name == _endName) {
            end = event.Time;
        }
    }
    return start >= 0 && end >= 0 ? end - start : 0;
}

void MonsterDefeated::MoveTo(float height) {
    // The way down and the way back must not run together. Either takes the time between the two
    // events, and the target also puts local x and z at 0.
    if (_sequence) _sequence->Kill();
    _sequence =
        TweenExt::Run(Engine::Tween::LocalPosition(_monsterModel.Get(), {0, height, 0}, _timeDifferenceBetweenEvents),
                      this, UpdateMode::Any);
}

}  // namespace Ostrels
