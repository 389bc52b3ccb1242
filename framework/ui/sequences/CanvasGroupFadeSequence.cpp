/*
 * Fades a canvas group with a tween that calls Finish when it completes.
 */
#include "framework/ui/sequences/CanvasGroupFadeSequence.h"

#include "framework/ui/sequences/TweenManager.h"

namespace Ostrels {

void CanvasGroupFadeSequence::InitialSetup() {
    if (!_canvasGroup) _canvasGroup = Get<Engine::CanvasGroup>();
    // Applied here and not in OnRun, so a later run starts from the alpha the group has then.
    if (_setInitialAlpha && _canvasGroup) _canvasGroup->SetAlpha(_initialAlpha);
}

void CanvasGroupFadeSequence::OnRun() {
    if (_sequence) _sequence->Kill();
    _sequence = Engine::Sequence::Make();
    _sequence->Append(Engine::Tween::To(_canvasGroup.Get(), &Engine::CanvasGroup::Alpha, &Engine::CanvasGroup::SetAlpha,
                                        _finalAlpha, _duration));
    _sequence->OnComplete([this] { Finish(); });
    TweenExt::Run(_sequence, this, UpdateMode::Any);
}

void CanvasGroupFadeSequence::OnFinish() {
    // Finish can also come from outside, and the tween must then stop changing the alpha.
    if (_sequence) _sequence->Kill();
}

}  // namespace Ostrels
