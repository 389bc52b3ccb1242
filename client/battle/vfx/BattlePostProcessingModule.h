#pragma once
#include <memory>
#include <vector>

#include "engine/stage/PostProcessingVolume.h"
#include "framework/core/modules/MonoModule.h"
#include "framework/core/values/WeightHandlers.h"

namespace Ostrels {

// Sums of effects, value by value.
Engine::Vignette Scaled(const Engine::Vignette& effect, float factor);
Engine::ColorAdjustments Scaled(const Engine::ColorAdjustments& effect, float factor);
Engine::ChromaticAberration Scaled(const Engine::ChromaticAberration& effect, float factor);
Engine::Bloom Scaled(const Engine::Bloom& effect, float factor);
Engine::Vignette Sum(const Engine::Vignette& a, const Engine::Vignette& b);
Engine::ColorAdjustments Sum(const Engine::ColorAdjustments& a, const Engine::ColorAdjustments& b);
Engine::ChromaticAberration Sum(const Engine::ChromaticAberration& a, const Engine::ChromaticAberration& b);
Engine::Bloom Sum(const Engine::Bloom& a, const Engine::Bloom& b);

/// Blends what several ask of the battle's picture. The look that it was authored with keeps a weight of its own, so it
/// comes back when nobody asks any more.
class BattlePostProcessingModule : public MonoModule {
    ENGINE_CLASS(BattlePostProcessingModule, MonoModule) { FIELD(_volume); }

public:
    class IVignetteHandler : public IWeightHandler {
    public:
        virtual Engine::Vignette GetVignette() const = 0;
    };
    class IColorAdjustmentsHandler : public IWeightHandler {
    public:
        virtual Engine::ColorAdjustments GetColorAdjustments() const = 0;
    };
    class IChromaticAberrationHandler : public IWeightHandler {
    public:
        virtual Engine::ChromaticAberration GetChromaticAberration() const = 0;
    };
    class IBloomHandler : public IWeightHandler {
    public:
        virtual Engine::Bloom GetBloom() const = 0;
    };

    /// Asks for the first of the four effects that it is a handler of. It leaves before it goes.
    void RegisterHandler(IWeightHandler& handler);
    void UnregisterHandler(IWeightHandler& handler);
    /// What shows now.
    bool TryGetVolumeProfile(Engine::PostProcessingProfile*& profile) const;

    void OnModuleCreate() override;
    void Dispose() override;
    void ModuleLateUpdate(float deltaTime) override;

private:
    void RegisterBaseValues(const Engine::PostProcessingProfile& profile);
    template <class Call>
    void WithSetOf(IWeightHandler& handler, Call&& call);

    Engine::Ref<Engine::PostProcessingVolume> _volume;
    WeightHandlers<IBloomHandler> _bloomHandlers;
    WeightHandlers<IChromaticAberrationHandler> _chromaticAberrationHandlers;
    WeightHandlers<IColorAdjustmentsHandler> _colorAdjustmentsHandlers;
    WeightHandlers<IVignetteHandler> _vignetteHandlers;
    std::vector<std::unique_ptr<IWeightHandler>> _baseRequests;
};

}  // namespace Ostrels
