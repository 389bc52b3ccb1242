#pragma once
#include "engine/drawing/Sprite.h"
#include "engine/ui/Graphic.h"

namespace Engine {

constexpr std::pair<const char*, ImageKind> ImageKindNames[] = {
    {"Simple", ImageKind::Simple}, {"Sliced", ImageKind::Sliced}, {"Filled", ImageKind::Filled}};
constexpr auto& NamesOf(ImageKind) {
    return ImageKindNames;
}
constexpr std::pair<const char*, FillMethod> FillMethodNames[] = {
    {"Horizontal", FillMethod::Horizontal}, {"Vertical", FillMethod::Vertical}, {"Radial", FillMethod::Radial}};
constexpr auto& NamesOf(FillMethod) {
    return FillMethodNames;
}

/// A sprite, or a plain coloured rectangle without one.
class Image final : public Graphic {
    ENGINE_CLASS(Image, Graphic) {
        FIELD(_sprite);
        FIELD(_type);
        FIELD(_preserveAspect);
        FIELD(_fillMethod);
        FIELD(_fillAmount);
        FIELD(_fillReversed);
        FIELD(_pixelsPerUnitMultiplier);
    }

public:
    const SpriteRef& GetSprite() const { return _sprite; }
    void SetSprite(SpriteRef sprite) { _sprite = std::move(sprite); }
    /// Sliced keeps the edges of sprites that have some and draws all others as they are.
    ImageKind Type() const { return _type; }
    void SetType(ImageKind type) { _type = type; }
    /// 0 to 1; shows when the type is Filled.
    float FillAmount() const { return _fillAmount; }
    void SetFillAmount(float amount) { _fillAmount = amount; }
    float PixelsPerUnitMultiplier() const { return _pixelsPerUnitMultiplier; }
    void SetPixelsPerUnitMultiplier(float multiplier) { _pixelsPerUnitMultiplier = multiplier; }
    /// Takes the size of the sprite.
    void SetNativeSize();

    void Draw(DrawList& list, const Placement& placement, float alpha) override;

private:
    SpriteRef _sprite;
    ImageKind _type = ImageKind::Sliced;
    bool _preserveAspect = false;
    FillMethod _fillMethod = FillMethod::Horizontal;
    float _fillAmount = 1;
    bool _fillReversed = false;
    float _pixelsPerUnitMultiplier = 1;
};

}  // namespace Engine
