// The changes that everything on the battle's screens is made of. The caller runs them.
#pragma once
#include "engine/tween/Tween.h"
#include "engine/ui/CanvasElement.h"
#include "engine/ui/Graphic.h"

namespace Ostrels {

// Only alpha is written, so the hue stays, which is what SpBarItem relies on when a pip becomes
// locked.
inline Engine::TweenRef FadeTo(Engine::CanvasGroup* group, float alpha, float duration) {
    return Engine::Tween::To(group, &Engine::CanvasGroup::Alpha, &Engine::CanvasGroup::SetAlpha, alpha, duration);
}
inline Engine::TweenRef FadeTo(Engine::Graphic* graphic, float alpha, float duration) {
    return Engine::Tween::To(graphic, &Engine::Graphic::Alpha, &Engine::Graphic::SetAlpha, alpha, duration);
}
// Writes the whole colour including alpha, so it shouldn't run beside a FadeTo on the same
// graphic: both would set alpha.
inline Engine::TweenRef ColorTo(Engine::Graphic* graphic, const Engine::Color& color, float duration) {
    return Engine::Tween::To(graphic, &Engine::Graphic::GetColor, &Engine::Graphic::SetColor, color, duration);
}
/// Leaves depth alone.
inline Engine::TweenRef ScaleTo(Engine::SceneObject* object, float scale, float duration) {
    return Engine::Tween::Scale(object, {scale, scale, 1}, duration);
}

// Accepts an empty reference. The caller's reference isn't cleared and still points to the killed
// tween.
inline void KillTween(const Engine::TweenRef& tween) {
    if (tween) tween->Kill();
}

}  // namespace Ostrels
