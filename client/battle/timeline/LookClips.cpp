/*
 * Works out what the look clips ask for in each frame. Creature materials get the clip as a
 * controller and fetch their values through GetMaterialSetup, while the overlay is written to
 * directly. Both kinds remember the look they found on their first frame and mix from that, so
 * repeated frames do not add up.
 */
#include "client/battle/timeline/LookClips.h"

#include <algorithm>

#include "client/battle/creatures/MonsterMaterial.h"
#include "client/battle/vfx/BattleBlackOverlay.h"

namespace Ostrels {

void WeightedClipBehaviour::UpdateWeight() {
    const auto target = static_cast<float>(TargetWeight);
    switch (WeightMode) {
        case WeightAnimationMode::Normal:
            _currentWeight = TargetWeight;
            break;
        case WeightAnimationMode::FadeInWeight:
            // The cast cuts off the fraction: 0.999 of 100 gives 99.
            _currentWeight = static_cast<uint16_t>(ClampedProgress() * target);
            break;
        case WeightAnimationMode::FadeOutWeight:
            // At progress 0.25 a target of 100 gives 75.
            _currentWeight = static_cast<uint16_t>((0 - target) * ClampedProgress() + target);
            break;
    }
}

void MonsterMaterialBehaviour::CustomProcessFrame(const Engine::ClipFrame&, Engine::Object* bound) {
    const auto* const controller = dynamic_cast<VFXContextProviderController*>(bound);
    if (!controller || !controller->VfxContextProvider()) return;
    const float progress = ClampedProgress();
    const auto mix = [progress](float from, float to) { return from + (to - from) * progress; };
    for (const VFXSource::Source& source : Source.Get(*controller->VfxContextProvider(), 1)) {
        if (!source.HasMonsterMaterial) continue;
        MonsterMaterial& material = *source.MonsterMaterial;
        SourceInfo& info = _sourceInfos[&material];
        // A new entry has an empty reference. The initial look is read before AddController, so
        // that this clip's own values are not in it.
        if (!info.MonsterMaterial) {
            info = {&material, {material.Color(), material.FillAmount(), material.Alpha()}, {}};
            material.AddController(*this);
        }
        info.Current = {Engine::Color::Mix(info.Initial.Color, Color, progress),
                        mix(info.Initial.FillAmount, FillAmount), mix(info.Initial.Alpha, Alpha)};
    }
    UpdateWeight();
}

void MonsterMaterialBehaviour::GetMaterialSetup(MonsterMaterial& controller, float, Engine::Color& color,
                                                float& fillAmount, float& alpha) {
    // A material that no frame has registered gets the clip's end values.
    const auto known = _sourceInfos.find(&controller);
    const Look look = known == _sourceInfos.end() ? Look{Color, FillAmount, Alpha} : known->second.Current;
    color = look.Color;
    fillAmount = look.FillAmount;
    alpha = look.Alpha;
}

void MonsterMaterialBehaviour::OnClipExit(const Engine::ClipFrame&) {
    // Emptying the map makes the next run read the initial looks afresh.
    for (auto& [key, info] : std::exchange(_sourceInfos, {}))
        if (info.MonsterMaterial) info.MonsterMaterial->RemoveController(*this);
}

// --- The veil ---

void OverlayBehaviour::OnProcess(const Engine::ClipFrame& frame, Engine::Object*) {
    const auto* const overlay = Core::GetModule<BattleBlackOverlay>();
    if (!overlay) return;
    if (!_initialized) {
        _initialized = _hasActed = true;
        _startTime = frame.Time;
        _initialAlpha = overlay->GetAlpha();
    }
    UpdateProfile(frame);
}

void OverlayBehaviour::UpdateProfile(const Engine::ClipFrame& frame) const {
    // Over 2 seconds from 0 to an Alpha of 0.8, half a second after the start gives 0.2.
    const float progress = std::clamp(static_cast<float>((frame.Time - _startTime) / frame.Duration), 0.0f, 1.0f);
    // OnProcess has checked that the overlay is there; a new caller has to do the same.
    Core::GetModule<BattleBlackOverlay>()->SetAlpha(_initialAlpha + (Alpha - _initialAlpha) * progress);
}

/// A timeline that was broken off must not leave the battle in the dark.
void OverlayBehaviour::OnInstanceDestroy() {
    auto* const overlay = Core::GetModule<BattleBlackOverlay>();
    // A clip that never touched the veil leaves it as it is.
    if (_hasActed && overlay) overlay->SetAlpha(0);
}

}  // namespace Ostrels
