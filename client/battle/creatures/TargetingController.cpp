/*
 * Fades marks on the field in and out and decides which of them show. OnSimulationUpdateView reads
 * the player's selector: while a skill target is being chosen, UpdatePreviews shows where the
 * skill can go and MarkPointed collects the marks under the pointer; for a queued action
 * MarkChosen collects those of its targets. Both collect into _showTransform, and the closing loop
 * shows the selected marks found there and hides the rest. Find turns a skill's target kind and
 * slots into marks for all three. Each TargetPreviewView remembers whether it is active, so Show
 * and Hide may be called again at every update.
 */
#include "client/battle/creatures/TargetingController.h"

#include <cmath>

#include "client/GameCore.h"
#include "client/battle/cameras/BattleCameras.h"
#include "client/battle/view/BattleViewController.h"
#include "client/match/session/BattleSimulation.h"
#include "framework/ui/sequences/TweenManager.h"
#include "simulation/rules/abilities/AbilityAssets.h"
#include "simulation/rules/battlefield/BattleSlotsUtils.h"

namespace Ostrels {

// --- A mark ---

void TargetPreviewView::InitialSetup() {
    SetAlpha(0);
    SetVisible(false);
}

void TargetPreviewView::SetAlpha(float alpha) {
    for (const auto& sprite : _sprites)
        if (sprite) sprite->SetAlpha(alpha);
}

void TargetPreviewView::SetVisible(bool visible) {
    for (const auto& sprite : _sprites)
        if (sprite) sprite->SetEnabled(visible);
}

void TargetPreviewView::MonoDestroy() {
    // The fade's callbacks hold a bare pointer to this object and must not run after it is gone.
    if (_tween) _tween->Kill();
}

void TargetPreviewView::FadeTo(float alpha, std::function<void()> onComplete) {
    constexpr float duration = 0.25f;
    // Two fades at once would both write the same alpha, so the earlier one ends here, for
    // instance when Hide comes during the fade of Show.
    if (_tween) _tween->Kill();
    const auto fade = Engine::Sequence::Make();
    for (const auto& sprite : _sprites)
        fade->Join(Engine::Tween::To<Engine::WorldRenderer>(sprite.Get(), &Engine::WorldRenderer::Alpha,
                                                            &Engine::WorldRenderer::SetAlpha, alpha, duration));
    fade->OnComplete(std::move(onComplete));
    _tween = TweenExt::Run(fade, this, UpdateMode::Any);
}

bool TargetPreviewView::Show() {
    if (std::exchange(_active, true)) return false;
    SetVisible(true);
    _initialLerp = 0;
    // The pulse waits for the end of the fade, since both set the alpha.
    FadeTo(1, [this] { _pulses = true; });
    return true;
}

bool TargetPreviewView::Hide() {
    if (!std::exchange(_active, false)) return false;
    // Stops MonoUpdate from writing the alpha while the fade to 0 runs. The sprites are disabled
    // only when that is done.
    _pulses = false;
    FadeTo(0, [this] { SetVisible(false); });
    return true;
}

void TargetPreviewView::MonoUpdate(float deltaTime) {
    if (!_pulses) return;
    constexpr float depth = 0.4f, growth = 2;
    _initialLerp = std::min(1.0f, _initialLerp + growth * deltaTime);
    // Runs from 0 to 2 once a second, and the alpha goes from 1 down to 0.6 and back. At 0.25 s
    // round is 0.5, so a fully grown pulse gives 1 - 0.4 * 0.5 = 0.8. The time is shared, so marks
    // pulse in step, and _initialLerp, which takes half a second to reach 1, keeps one that starts
    // in mid-cycle from jumping.
    const float round = static_cast<float>(std::fmod(2 * Core::Time()->SimulationTime(), 2.0));
    SetAlpha(1 - depth * _initialLerp * (1 - std::abs(round - 1)));
}

// --- All marks of the field ---

std::string TargetingController::SimulationRunnerId() {
    return BattleSimulation::RUNNER_ID;
}

void TargetingController::MonoStart() {
    if (BattleViewController* view = GameCore::BattleViewController())
        _inputListener = view->OnSendInput.Subscribe([this](InputType) { _skipUpdate = true; });
}

void TargetingController::DisableAllPreviews() {
    for (const Group& group : _targetPreviews)
        for (const auto& view : group.Views)
            if (view) view->Hide();
}

void TargetingController::SetCamera(bool isTargeting) {
    auto* cameras = Core::GetModule<BattleCameras>();
    if (!cameras || (!isTargeting && !_isTargeting)) return;
    // Let go of once: each further request would put the release off.
    _isTargeting = isTargeting;
    constexpr int priority = 100;
    BattleCameras::CameraInfo camera;
    if (isTargeting) {
        cameras->ActivateCamera("targeting", nullptr, camera, priority);
    } else {
        cameras->DeactivateCamera("targeting", 0);
    }
}

void TargetingController::OnSimulationUpdateView(SimFrame& frame, float /*deltaTime*/) {
    BattleViewController* view = GameCore::BattleViewController();
    // The exchange comes first, so the flag is used up by one update even when there is no view.
    if (std::exchange(_skipUpdate, false) || !view) return;
    const BattleMonsterSelector& selector = view->MonsterSelector();
    _showTransform.clear();
    SetCamera(selector.Mode == SelectorMode::ActionQueued || selector.Mode == SelectorMode::SelectSkillTarget);
    if (selector.Mode == SelectorMode::SelectSkillTarget) {
        // Previews are rebuilt when the skill changes and otherwise left to their fades and
        // pulses.
        if (selector.SelectedSkill != _lastSelectedSkill) UpdatePreviews(frame, selector);
        MarkPointed(frame, selector);
    } else {
        DisableAllPreviews();
        if (selector.Mode == SelectorMode::ActionQueued) MarkChosen(frame, selector);
    }
    for (const Group& group : _targetSelected)
        for (const auto& mark : group.Views)
            if (mark) _showTransform.contains(mark.Get()) ? mark->Show() : mark->Hide();
    // Null outside of target selection, so that picking the same skill again counts as a change
    // and brings back the previews that were hidden meanwhile.
    _lastSelectedSkill = selector.Mode == SelectorMode::SelectSkillTarget ? selector.SelectedSkill : nullptr;
}

// Gives the marks of `groups` that fit the skill's target kind. `slots` are slot ids and matter
// only for Team and the default case; `selectedSlotIndex` only for AllOther. A view may be listed
// more than once: two slots of one team each add its whole group. Callers cope, as Show ignores an
// active mark and _showTransform is a set.
TargetingController::Views TargetingController::Find(const std::vector<Group>& groups, SimFrame& frame,
                                                     const SkillAsset& skill, std::span<const uint8_t> slots,
                                                     int32_t selectedSlotIndex) {
    Views found;
    const auto add = [&](std::string_view name, int32_t index = -1) {
        const auto group = std::ranges::find(groups, name, &Group::Name);
        if (group == groups.end()) return;
        // A negative index takes the whole group, any other the view at that position. Empty
        // entries are skipped but still count, so the positions keep matching the slots.
        for (size_t i = 0; i < group->Views.size(); ++i)
            if (group->Views[i] && (index < 0 || static_cast<size_t>(index) == i))
                found.push_back(group->Views[i].Get());
    };
    const auto addOfSlots = [&](std::string_view local, std::string_view remote, bool isWhole) {
        for (const uint8_t id : slots) {
            const BattleSlot* slot = BattleSlotsUtils::FindSlot(frame, id);
            if (slot)
                add(BattleStateUtils::IsOnLocalTeam(frame, slot->TeamRef) ? local : remote, isWhole ? -1 : slot->Index);
        }
    };
    switch (skill.Target()) {
        case SkillTarget::None:
            break;
        case SkillTarget::Team:
            addOfSlots("team_local", "team_remote", true);
            break;
        case SkillTarget::TeamOther:
            add("team_remote");
            break;
        case SkillTarget::TeamSelf:
            add("team_local");
            break;
        case SkillTarget::All:
            add("all");
            break;
        case SkillTarget::AllOther:
            if (selectedSlotIndex >= 0) add("all_other", selectedSlotIndex);
            break;
        default:
            addOfSlots("monsters_local", "monsters_remote", false);
    }
    return found;
}

void TargetingController::UpdatePreviews(SimFrame& frame, const BattleMonsterSelector& selector) {
    DisableAllPreviews();
    if (!selector.SelectedSkill) return;
    const std::vector<uint8_t> slots(selector.ValidSlotTargets.begin(), selector.ValidSlotTargets.end());
    for (TargetPreviewView* view :
         Find(_targetPreviews, frame, *selector.SelectedSkill, slots, selector.SelectedMonsterSlotIndex))
        view->Show();
}

void TargetingController::MarkPointed(SimFrame& frame, const BattleMonsterSelector& selector) {
    std::vector<uint8_t> slots;
    for (auto [monster, onBattle] : frame.Each<OnBattle>())
        if (selector.IsValidTarget(monster) && selector.IsPointerOverAnyTargetMonster(monster))
            slots.push_back(onBattle->SlotId);
    // With no valid target under the pointer nothing may be marked, although Find would return
    // marks for kinds such as All even without slots.
    if (slots.empty() || !selector.SelectedSkill) return;
    const Views views = Find(_targetSelected, frame, *selector.SelectedSkill, slots, selector.SelectedMonsterSlotIndex);
    _showTransform.insert(views.begin(), views.end());
}

void TargetingController::MarkChosen(SimFrame& frame, const BattleMonsterSelector& selector) {
    for (auto [entity, attack] : frame.Each<AttackQueued>()) {
        const SkillAsset* skill = frame.FindAsset(attack->Skill);
        const auto chosen = frame.Resolve(attack->TargetSlots);
        // Only attacks queued by the selected monster count. If it has several, their marks add
        // up.
        if (attack->MonsterRef != selector.SelectedMonster || !skill || chosen.Count() == 0) continue;
        const Views views = Find(_targetSelected, frame, *skill, {chosen.Data(), static_cast<size_t>(chosen.Count())},
                                 selector.SelectedMonsterSlotIndex);
        _showTransform.insert(views.begin(), views.end());
    }
}

}  // namespace Ostrels
