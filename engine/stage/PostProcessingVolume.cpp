/*
 * Turns a profile into the effects for the picture, and enters or removes the volume at the stage
 * as it is switched on or off.
 */
#include "engine/stage/PostProcessingVolume.h"

#include "engine/stage/Stage.h"
#include "engine/world/World.h"

namespace Engine {

// Starts from the default effects and overwrites only the groups that are present.
PictureEffects PostProcessingProfile::ToEffects() const {
    PictureEffects effects;
    if (Vignette) {
        effects.VignetteColor = Vignette->Tint;
        effects.VignetteIntensity = Vignette->Intensity;
    }
    if (ColorAdjustments) {
        effects.ColorFilter = ColorAdjustments->Filter;
        effects.Saturation = ColorAdjustments->Saturation;
        effects.Contrast = ColorAdjustments->Contrast;
        effects.HueShift = ColorAdjustments->HueShift;
    }
    if (ChromaticAberration) effects.ChromaticAberration = ChromaticAberration->Intensity;
    if (Bloom) effects.Bloom = Bloom->Intensity;
    return effects;
}

// Does nothing in a world without a stage.
void PostProcessingVolume::OnEnable() {
    if (GetWorld().Stage) GetWorld().Stage->Add(*this);
}

void PostProcessingVolume::OnDisable() {
    if (GetWorld().Stage) GetWorld().Stage->Remove(*this);
}

}  // namespace Engine
