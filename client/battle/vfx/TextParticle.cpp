/*
 * Shows a text at a place in the world, shifted sideways so that it stays inside the main camera's
 * picture, then lets it rise, fade and destroy its object. Initialize places and measures the text
 * first and builds one tween sequence after that, with a background plate growing beside the text
 * where there is one.
 */
#include "client/battle/vfx/TextParticle.h"

#include <algorithm>

#include "engine/world/SceneCamera.h"
#include "engine/world/World.h"
#include "framework/core/modules/Core.h"
#include "framework/ui/camera/CameraManager.h"
#include "framework/ui/sequences/TweenManager.h"

namespace Ostrels {

using Engine::Tween;

namespace {

constexpr float FadeTime = 0.25f;     // seconds
constexpr float EdgeMargin = 0.015f;  // share of the picture

Engine::TweenRef Fade(Engine::WorldRenderer* renderer, float alpha) {
    return Tween::To(renderer, &Engine::WorldRenderer::Alpha, &Engine::WorldRenderer::SetAlpha, alpha, FadeTime);
}

/// How far the bounds, where they stand now, reach over the left or the right edge of what the camera sees.
float DistanceInto(const Engine::Bounds& bounds, const Engine::SceneCamera& camera, glm::vec2 screen) {
    const auto pixel = [&](glm::vec3 point) { return camera.View().WorldToScreen(point, screen).x; };
    const glm::vec3 center = bounds.Center();
    // Projecting a second point one unit to the right gives the pixels per world unit at the
    // text's own depth.
    const float middle = pixel(center), perUnit = pixel(center + glm::vec3(1, 0, 0)) - middle;
    if (perUnit <= 0) return 0;
    const float half = (bounds.Max.x - bounds.Min.x) / 2 * perUnit, margin = screen.x * EdgeMargin;
    // On a screen 1000 pixels wide the margin is 15, so a text with a half width of 100 must have
    // its middle between 115 and 885. A middle at 50, with 50 pixels per unit, gives a shift of
    // 1.3 units.
    const float least = margin + half, most = screen.x - least;
    // A text too wide for the picture leaves no such range, and clamp needs an ordered one, so it
    // stays where it is.
    return least < most ? (std::clamp(middle, least, most) - middle) / perUnit : 0;
}

}  // namespace

float TextParticle::DistanceIntoPicture() const {
    CameraManager::CameraObject* camera = nullptr;
    if (!Core::CameraManager() || !Core::CameraManager()->TryGetCameraObject("main", camera) || !camera->Camera())
        return 0;
    return DistanceInto(_text->GetBounds(), *camera->Camera(), glm::vec2(GetWorld().Screen.Size));
}

void TextParticle::Initialize(const std::string& text, glm::vec3 position) {
    _text->SetText(text);
    _text->SetAlpha(0);
    // The bounds are measured in the world, so text and position must be set before the shift is
    // asked for.
    Owner().SetPosition(position);
    position.x += DistanceIntoPicture();
    Owner().SetPosition(position);
    const Engine::Ref<Engine::SceneObject> self = &Owner();
    const auto rise = Tween::Of<float>([self] { return self ? self->Position().y : 0; },
                                       [self](const float& height) {
                                           if (!self) return;
                                           const glm::vec3 place = self->Position();
                                           self->SetPosition({place.x, height, place.z});
                                       },
                                       position.y + _moveDistance, _duration);
    // One second leaves 0.75 here; a duration shorter than the fade gives 0 instead of a negative
    // interval.
    const float interval = std::max(_duration - FadeTime, 0.0f);

    _sequence = Engine::Sequence::Make();
    if (_background) {
        Engine::SceneObject& plate = _background->Owner();
        // Read before the scale goes to zero, as it is the size the plate grows back to.
        const glm::vec3 size = plate.LocalScale();
        _background->SetAlpha(0);
        plate.SetLocalScale({0, 0, 0});
        _sequence->Append(Fade(_background.Get(), 1))
            .Join(Fade(_text.Get(), 1))
            .Join(rise)
            .Join(Tween::Scale(&plate, size, FadeTime))
            .AppendInterval(interval)
            .Join(Fade(_background.Get(), 0));
    } else {
        _sequence->Append(Fade(_text.Get(), 1)).Join(rise).AppendInterval(interval);
    }
    _sequence->Join(Fade(_text.Get(), 0));
    _sequence->OnComplete([self] {
        if (self) self->Destroy();
    });
    TweenExt::Run(_sequence, this, UpdateMode::Update);
}

}  // namespace Ostrels
