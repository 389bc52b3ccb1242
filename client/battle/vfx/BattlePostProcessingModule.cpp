#include "client/battle/vfx/BattlePostProcessingModule.h"

#include "framework/services/Logger.h"

namespace Ostrels {

namespace {

using Module = BattlePostProcessingModule;

/// What the scene was authored with.
template <class Handler, class Effect>
class BaseRequest : public Handler {
public:
    BaseRequest(uint16_t weight, const Effect& value) : _weight(weight), _value(value) {}
    uint16_t Weight() const override { return _weight; }

protected:
    const uint16_t _weight;
    const Effect _value;
};
struct VignetteHandler final : BaseRequest<Module::IVignetteHandler, Engine::Vignette> {
    using BaseRequest::BaseRequest;
    Engine::Vignette GetVignette() const override { return _value; }
};
struct ColorAdjustmentsHandler final : BaseRequest<Module::IColorAdjustmentsHandler, Engine::ColorAdjustments> {
    using BaseRequest::BaseRequest;
    Engine::ColorAdjustments GetColorAdjustments() const override { return _value; }
};
struct ChromaticAberrationHandler final
    : BaseRequest<Module::IChromaticAberrationHandler, Engine::ChromaticAberration> {
    using BaseRequest::BaseRequest;
    Engine::ChromaticAberration GetChromaticAberration() const override { return _value; }
};
struct BloomHandler final : BaseRequest<Module::IBloomHandler, Engine::Bloom> {
    using BaseRequest::BaseRequest;
    Engine::Bloom GetBloom() const override { return _value; }
};

Engine::Color Times(const Engine::Color& color, float factor) {
    return {color.R * factor, color.G * factor, color.B * factor, color.A * factor};
}
Engine::Color Plus(const Engine::Color& a, const Engine::Color& b) {
    return {a.R + b.R, a.G + b.G, a.B + b.B, a.A + b.A};
}

/// Nothing is written while nobody asks, or where the scene has no such effect.
template <class Handler, class Effect>
void Blend(const WeightHandlers<Handler>& handlers, Effect (Handler::*get)() const, std::optional<Effect>& shown) {
    const auto total = static_cast<float>(handlers.GetTotalWeight());
    if (total == 0 || !shown) return;
    Effect sum = Scaled(Effect(), 0);
    for (const Handler* handler : handlers.Handlers())
        sum = Sum(sum, Scaled((handler->*get)(), static_cast<float>(handler->Weight())));
    *shown = Scaled(sum, 1 / total);
}

}  // namespace

Engine::Vignette Scaled(const Engine::Vignette& effect, float factor) {
    return {Times(effect.Tint, factor), effect.Intensity * factor};
}
Engine::ColorAdjustments Scaled(const Engine::ColorAdjustments& effect, float factor) {
    return {Times(effect.Filter, factor), effect.Saturation * factor, effect.Contrast * factor,
            effect.HueShift * factor};
}
Engine::ChromaticAberration Scaled(const Engine::ChromaticAberration& effect, float factor) {
    return {effect.Intensity * factor};
}
Engine::Bloom Scaled(const Engine::Bloom& effect, float factor) {
    return {effect.Intensity * factor};
}
Engine::Vignette Sum(const Engine::Vignette& a, const Engine::Vignette& b) {
    return {Plus(a.Tint, b.Tint), a.Intensity + b.Intensity};
}
Engine::ColorAdjustments Sum(const Engine::ColorAdjustments& a, const Engine::ColorAdjustments& b) {
    return {Plus(a.Filter, b.Filter), a.Saturation + b.Saturation, a.Contrast + b.Contrast, a.HueShift + b.HueShift};
}
Engine::ChromaticAberration Sum(const Engine::ChromaticAberration& a, const Engine::ChromaticAberration& b) {
    return {a.Intensity + b.Intensity};
}
Engine::Bloom Sum(const Engine::Bloom& a, const Engine::Bloom& b) {
    return {a.Intensity + b.Intensity};
}

void BattlePostProcessingModule::OnModuleCreate() {
    if (!_volume) return Logger::LogError("Volume is not set in BattlePostProcessingModule", this);
    if (!_volume->Profile) return Logger::LogError("Volume profile is not set in BattlePostProcessingModule", this);
    RegisterBaseValues(*_volume->Profile);
}

void BattlePostProcessingModule::RegisterBaseValues(const Engine::PostProcessingProfile& profile) {
    const auto add = [this]<class Request, class Effect>(Request*, uint16_t weight,
                                                         const std::optional<Effect>& authored) {
        if (!authored) return;
        _baseRequests.push_back(std::make_unique<Request>(weight, *authored));
        RegisterHandler(*_baseRequests.back());
    };
    // A vignette that somebody asks for takes over almost wholly.
    add(static_cast<VignetteHandler*>(nullptr), 1, profile.Vignette);
    add(static_cast<ColorAdjustmentsHandler*>(nullptr), 10, profile.ColorAdjustments);
    add(static_cast<ChromaticAberrationHandler*>(nullptr), 10, profile.ChromaticAberration);
    add(static_cast<BloomHandler*>(nullptr), 10, profile.Bloom);
}

template <class Call>
void BattlePostProcessingModule::WithSetOf(IWeightHandler& handler, Call&& call) {
    if (auto* const vignette = dynamic_cast<IVignetteHandler*>(&handler)) {
        call(_vignetteHandlers, vignette);
    } else if (auto* const colors = dynamic_cast<IColorAdjustmentsHandler*>(&handler)) {
        call(_colorAdjustmentsHandlers, colors);
    } else if (auto* const aberration = dynamic_cast<IChromaticAberrationHandler*>(&handler)) {
        call(_chromaticAberrationHandlers, aberration);
    } else if (auto* const bloom = dynamic_cast<IBloomHandler*>(&handler)) {
        call(_bloomHandlers, bloom);
    }
}

void BattlePostProcessingModule::RegisterHandler(IWeightHandler& handler) {
    WithSetOf(handler, [](auto& handlers, auto* added) { handlers.Add(added); });
}

void BattlePostProcessingModule::UnregisterHandler(IWeightHandler& handler) {
    WithSetOf(handler, [](auto& handlers, auto* removed) { handlers.Remove(removed); });
}

bool BattlePostProcessingModule::TryGetVolumeProfile(Engine::PostProcessingProfile*& profile) const {
    profile = _volume && _volume->Profile ? &*_volume->Profile : nullptr;
    return profile != nullptr;
}

void BattlePostProcessingModule::ModuleLateUpdate(float) {
    Engine::PostProcessingProfile* profile = nullptr;
    if (!TryGetVolumeProfile(profile)) return;
    Blend(_vignetteHandlers, &IVignetteHandler::GetVignette, profile->Vignette);
    Blend(_colorAdjustmentsHandlers, &IColorAdjustmentsHandler::GetColorAdjustments, profile->ColorAdjustments);
    Blend(_chromaticAberrationHandlers, &IChromaticAberrationHandler::GetChromaticAberration,
          profile->ChromaticAberration);
    Blend(_bloomHandlers, &IBloomHandler::GetBloom, profile->Bloom);
}

void BattlePostProcessingModule::Dispose() {
    _bloomHandlers.Initialize();
    _chromaticAberrationHandlers.Initialize();
    _colorAdjustmentsHandlers.Initialize();
    _vignetteHandlers.Initialize();
    _baseRequests.clear();
}

}  // namespace Ostrels
