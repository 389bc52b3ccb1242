// Clips that change how creatures and the whole picture look. Each asks with a weight, goes from what it finds to its
// own values, and leaves again.
#pragma once
#include <map>

#include "client/battle/timeline/CustomClipBehaviour.h"
#include "client/battle/timeline/VFXSource.h"
#include "client/battle/vfx/BattlePostProcessingModule.h"
#include "engine/drawing/Color.h"
#include "framework/core/modules/Core.h"

namespace Ostrels {

// UpdateWeight turns these into a weight: the whole target at once, rising to it from 0, or
// falling from it to 0.
enum class WeightAnimationMode : int32_t { Normal = 0, FadeInWeight = 1, FadeOutWeight = 2 };
constexpr std::pair<const char*, WeightAnimationMode> WeightAnimationModeNames[] = {
    {"Normal", WeightAnimationMode::Normal},
    {"FadeInWeight", WeightAnimationMode::FadeInWeight},
    {"FadeOutWeight", WeightAnimationMode::FadeOutWeight}};
// The argument picks the overload by its type; its value is not used.
constexpr auto& NamesOf(WeightAnimationMode) {
    return WeightAnimationModeNames;
}

/// Base of clips that ask with a weight.
class WeightedClipBehaviour : public CustomClipBehaviour {
    ENGINE_CLASS(WeightedClipBehaviour, CustomClipBehaviour) {
        FIELD(TargetWeight);
        FIELD(WeightMode);
    }

public:
    uint16_t TargetWeight = 100;  // 0 to 100
    WeightAnimationMode WeightMode = WeightAnimationMode::Normal;

protected:
    // Derived classes call this in CustomProcessFrame, since the base does not do it for them.
    void UpdateWeight();

    // Stays 0 until the first UpdateWeight.
    uint16_t _currentWeight = 0;
};

/// Colours creatures and lets them fade. On a MonsterMaterialTrack.
class MonsterMaterialBehaviour : public WeightedClipBehaviour, public IMonsterMaterialHandler {
    ENGINE_CLASS(MonsterMaterialBehaviour, WeightedClipBehaviour) {
        FIELD(Source);
        FIELD(Color);
        FIELD(FillAmount);
        FIELD(Alpha);
    }

public:
    VFXSource Source;
    Engine::Color Color{0, 0, 0, 0};
    float FillAmount = 0;
    float Alpha = 1;

    uint16_t Weight() const override { return _currentWeight; }
    // Gives the look last worked out for this material. The time step is not used, because the
    // mixing follows the clip's progress.
    void GetMaterialSetup(MonsterMaterial& controller, float deltaTime, Engine::Color& color, float& fillAmount,
                          float& alpha) override;

protected:
    void CustomProcessFrame(const Engine::ClipFrame& frame, Engine::Object* bound) override;
    void OnClipExit(const Engine::ClipFrame& frame) override;

private:
    struct Look {
        Engine::Color Color{0, 0, 0, 0};
        float FillAmount = 0, Alpha = 0;
    };
    struct SourceInfo {
        // The qualifier is needed because the member has the same name as its type.
        Engine::Ref<Ostrels::MonsterMaterial> MonsterMaterial;
        // Initial is read once, when the material is first met; Current is mixed from it anew.
        Look Initial, Current;
    };
    // The key only serves to find the entry and is not dereferenced. Whether the material still
    // exists is asked of the reference in the entry.
    std::map<const MonsterMaterial*, SourceInfo> _sourceInfos;
};

/// Moves the black veil behind the action to an opacity. On an OverlayTrack.
class OverlayBehaviour : public Engine::ClipBehaviour {
    ENGINE_CLASS(OverlayBehaviour, ClipBehaviour) { FIELD(Alpha); }

public:
    float Alpha = 0;  // share of the veil's full opacity

    void OnProcess(const Engine::ClipFrame& frame, Engine::Object* bound) override;
    // The next frame after a pause takes start time and opacity afresh, and so mixes from what the
    // veil shows then.
    void OnPause(const Engine::ClipFrame&) override { _initialized = false; }
    void OnInstanceDestroy() override;

private:
    void UpdateProfile(const Engine::ClipFrame& frame) const;

    bool _initialized = false;
    // Stays set through a pause, since OnInstanceDestroy has to know of any earlier run.
    bool _hasActed = false;
    double _startTime = 0;  // seconds of the clip
    float _initialAlpha = 0;
};

/// Base of those on a PostProcessingTrack.
template <class Handler, class Effect, auto InProfile>
class PostProcessingClip : public WeightedClipBehaviour, public Handler {
    ENGINE_CLASS(PostProcessingClip, WeightedClipBehaviour) {}

public:
    uint16_t Weight() const override { return _currentWeight; }

protected:
    // Asked anew in each frame, so a field changed while the clip runs takes effect.
    virtual Effect Target() const = 0;

    void OnClipEnter(const Engine::ClipFrame&, Engine::Object*) override {
        auto* const module = Core::GetModule<BattlePostProcessingModule>();
        if (!module) return;
        Engine::PostProcessingProfile* profile = nullptr;
        // The start when there is no profile, or when the profile lacks this effect.
        _initial = Scaled(Effect(), 0);
        // The value is copied, so later changes to the profile do not shift the start.
        if (module->TryGetVolumeProfile(profile) && profile->*InProfile) _initial = *(profile->*InProfile);
        _current = _initial;
        // Comes after _current is set, so that a module asking before the first frame gets the
        // look that is already there.
        module->RegisterHandler(*this);
        _initialized = true;
    }
    void CustomProcessFrame(const Engine::ClipFrame&, Engine::Object*) override {
        if (!_initialized) return;
        const float progress = ClampedProgress();
        // A value that goes from 1 to 3 is 0.75 + 0.75 = 1.5 at progress 0.25.
        _current = Sum(Scaled(_initial, 1 - progress), Scaled(Target(), progress));
        UpdateWeight();
    }
    void OnClipExit(const Engine::ClipFrame&) override {
        // If OnClipEnter found no module, nothing was registered and there is nothing to take
        // back. The exchange also lets a second exit pass without effect.
        if (!std::exchange(_initialized, false)) return;
        if (auto* const module = Core::GetModule<BattlePostProcessingModule>()) module->UnregisterHandler(*this);
    }

    // The getters of the derived classes hand this out, so it has to hold a full effect from the
    // moment of registering.
    Effect _current;

private:
    bool _initialized = false;
    Effect _initial;
};

// Only the target and the getter belong to the effect; entering, mixing and leaving are done in
// PostProcessingClip.
class PostProcessingBloomBehaviour final
    : public PostProcessingClip<BattlePostProcessingModule::IBloomHandler, Engine::Bloom,
                                &Engine::PostProcessingProfile::Bloom> {
    ENGINE_CLASS(PostProcessingBloomBehaviour, PostProcessingClip) { FIELD(TargetIntensity); }

public:
    float TargetIntensity = 0;
    Engine::Bloom GetBloom() const override { return _current; }

private:
    Engine::Bloom Target() const override { return {TargetIntensity}; }
};

// The pointer to member in the template arguments decides which effect of the profile the mix
// starts from.
class PostProcessingChromaticAberrationBehaviour final
    : public PostProcessingClip<BattlePostProcessingModule::IChromaticAberrationHandler, Engine::ChromaticAberration,
                                &Engine::PostProcessingProfile::ChromaticAberration> {
    ENGINE_CLASS(PostProcessingChromaticAberrationBehaviour, PostProcessingClip) { FIELD(TargetIntensity); }

public:
    float TargetIntensity = 0;
    Engine::ChromaticAberration GetChromaticAberration() const override { return _current; }

private:
    Engine::ChromaticAberration Target() const override { return {TargetIntensity}; }
};

// Has two values to reach, and both follow the same progress.
class PostProcessingVignetteBehaviour final
    : public PostProcessingClip<BattlePostProcessingModule::IVignetteHandler, Engine::Vignette,
                                &Engine::PostProcessingProfile::Vignette> {
    ENGINE_CLASS(PostProcessingVignetteBehaviour, PostProcessingClip) {
        FIELD(TargetVignetteIntensity);
        FIELD(TargetVignetteColor);
    }

public:
    float TargetVignetteIntensity = 0.5f;
    Engine::Color TargetVignetteColor{1, 1, 1, 1};
    Engine::Vignette GetVignette() const override { return _current; }

private:
    Engine::Vignette Target() const override { return {TargetVignetteColor, TargetVignetteIntensity}; }
};

}  // namespace Ostrels
