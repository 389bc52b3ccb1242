#pragma once
#include <optional>

#include "engine/drawing/PictureEffects.h"
#include "engine/world/Component.h"

namespace Engine {

struct Vignette {
    ENGINE_RECORD(Vignette) {
        FIELD(Tint);
        FIELD(Intensity);
    }
    Color Tint{0, 0, 0};
    float Intensity = 0;  // 0..1
};

struct ColorAdjustments {
    ENGINE_RECORD(ColorAdjustments) {
        FIELD(Filter);
        FIELD(Saturation);
        FIELD(Contrast);
        FIELD(HueShift);
    }
    Color Filter{1, 1, 1};
    float Saturation = 0;  // -100..100
    float Contrast = 0;    // -100..100
    float HueShift = 0;    // degrees
};

struct ChromaticAberration {
    ENGINE_RECORD(ChromaticAberration) { FIELD(Intensity); }
    float Intensity = 0;  // 0..1
};

struct Bloom {
    ENGINE_RECORD(Bloom) { FIELD(Intensity); }
    float Intensity = 0;
};

/// Any of these may be missing; the picture is then left as it is in that respect. All can be changed at any time, up
/// to the drawing of the frame in which it is to show.
struct PostProcessingProfile {
    ENGINE_RECORD(PostProcessingProfile) {
        FIELD(Vignette);
        FIELD(ColorAdjustments);
        FIELD(ChromaticAberration);
        FIELD(Bloom);
    }
    std::optional<Engine::Vignette> Vignette;
    std::optional<Engine::ColorAdjustments> ColorAdjustments;
    std::optional<Engine::ChromaticAberration> ChromaticAberration;
    std::optional<Engine::Bloom> Bloom;

    PictureEffects ToEffects() const;
};

/// What happens to the whole picture of the world, before the screen canvases. The last one that was enabled counts.
class PostProcessingVolume final : public Component {
    ENGINE_CLASS(PostProcessingVolume, Component) { FIELD(Profile); }

public:
    std::optional<PostProcessingProfile> Profile;

    void OnEnable() override;
    void OnDisable() override;
};

}  // namespace Engine
