/*
 * Plays the entrance of one reward frame in two timed sequences. Play hides the frame and its
 * rays, waits out the delay, sounds the clip while the frame fades in and grows to full size, and
 * then calls Land. Land starts a second sequence for the glint, the rays and the shake of the
 * parent object. Both sequences are run with this component as their owner.
 */
#include "client/menu/cells/RewardEntrance.h"

#include "client/widgets/Fades.h"
#include "framework/core/modules/Core.h"
#include "framework/ui/sequences/TweenManager.h"

namespace Ostrels {
namespace {

constexpr float AppearTime = 0.1f;
constexpr float GlintTime = 0.45f;
constexpr float RaysTime = 1;
constexpr float ShakeTime = 0.05f;

}  // namespace

void RewardEntrance::Play(float delay) {
    _group->SetAlpha(0);
    _rays->SetAlpha(0);
    Engine::SceneObject& frame = _group->Owner();
    frame.SetLocalScale({_scale, _scale, 1});
    const auto film = Engine::Sequence::Make();
    film->AppendInterval(delay);
    film->AppendCallback([this] {
        const AudioController* const audio = Core::AudioController();
        if (!_sound.IsNull() && audio && audio->AudioManager()) audio->AudioManager()->PlayOneShot(_sound);
    });
    // The fade and the scaling start together. The scaling usually lasts longer (0.2 s by default
    // against 0.1 s), so the frame is opaque before it has its full size.
    film->Append(FadeTo(_group.Get(), 1, AppearTime));
    film->Join(ScaleTo(&frame, 1, _duration)->SetEase(_ease));
    film->AppendCallback([this] { Land(); });
    TweenExt::Run(film, this, UpdateMode::Any);
}

void RewardEntrance::Land() {
    const auto film = Engine::Sequence::Make();
    if (_glint->IsActive()) {
        const glm::vec2 start = _glint->AnchoredPosition();
        // The target is the start mirrored at x = 0: a glint placed at x = -120 ends at x = 120,
        // at the same height.
        film->Append(Engine::Tween::AnchoredPosition(_glint.Get(), {-start.x, start.y}, GlintTime));
    }
    if (_rays->Owner().IsActive()) {
        film->Insert(0, FadeTo(_rays.Get(), 1, AppearTime));
        // Counted from the landing, not from the end of the fade-in: the rays are full at 0.1 s
        // and begin to fade at 1 s.
        if (!_raysStay) film->Insert(RaysTime, FadeTo(_rays.Get(), 0, AppearTime));
    }
    if (Engine::SceneObject* const all = Owner().Parent(); all && _shake > 0) {
        const glm::vec2 place = all->AnchoredPosition();
        float start = 0;
        // With _shake = 10 the parent is sent to y offsets of -10, 7, -4, 2 and 0 in steps of 0.05
        // s, 0.25 s in total. The closing 0 puts it back where it stood.
        for (const float part : {-1.0f, 0.7f, -0.4f, 0.2f, 0.0f}) {
            film->Insert(start, Engine::Tween::AnchoredPosition(all, place + glm::vec2(0, _shake * part), ShakeTime));
            start += ShakeTime;
        }
    }
    TweenExt::Run(film, this, UpdateMode::Any);
}

}  // namespace Ostrels
