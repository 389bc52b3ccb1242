#include "client/battle/vfx/TextParticle.h"

#include <algorithm>

#include "framework/ui/sequences/TweenManager.h"

namespace Ostrels {

using Engine::Tween;

namespace {

constexpr float FadeTime = 0.25f;  // seconds

Engine::TweenRef Fade(Engine::WorldRenderer* renderer, float alpha) {
    return Tween::To(renderer, &Engine::WorldRenderer::Alpha, &Engine::WorldRenderer::SetAlpha, alpha, FadeTime);
}

}  // namespace

void TextParticle::Initialize(const std::string& text, glm::vec3 position) {
    _text->SetText(text);
    _text->SetAlpha(0);
    Owner().SetPosition(position);
    const Engine::Ref<Engine::SceneObject> self = &Owner();
    const auto rise = Tween::Of<float>([self] { return self ? self->Position().y : 0; },
                                       [self](const float& height) {
                                           if (!self) return;
                                           const glm::vec3 place = self->Position();
                                           self->SetPosition({place.x, height, place.z});
                                       },
                                       position.y + _moveDistance, _duration);
    const float interval = std::max(_duration - FadeTime, 0.0f);

    _sequence = Engine::Sequence::Make();
    if (_background) {
        Engine::SceneObject& plate = _background->Owner();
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
