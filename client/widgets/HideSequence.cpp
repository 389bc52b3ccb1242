/*
 * Slides a part between its shown place and a hidden one, or puts it there at once. InitialSetup
 * remembers the shown place unless SetInitialPosition already has, and both ends are worked out
 * from it, so a slide stopped half-way adds no drift.
 */
#include "client/widgets/HideSequence.h"

#include "framework/ui/sequences/TweenManager.h"

namespace Ostrels {

void HideSequence::InitialSetup() {
    if (!_setInitialPosition) SetInitialPosition();
}

void HideSequence::SetInitialPosition() {
    _initialPosition = Owner().AnchoredPosition();
    _setInitialPosition = true;
}

void HideSequence::SetHidden(bool hidden) {
    // A second hide would find touches already off and save that, and the next show would then
    // leave them off.
    if (hidden == _hidden) return;
    _hidden = hidden;
    auto& group = Owner().GetOrAdd<Engine::CanvasGroup>();
    if (hidden) _blocksRaycasts = group.BlocksRaycasts();
    group.SetBlocksRaycasts(!hidden && _blocksRaycasts);
}

void HideSequence::SetOnHidePosition() {
    InitialSetup();
    if (_positionTween) _positionTween->Kill();
    Owner().SetAnchoredPosition(_initialPosition + _hidePosition);
    if (_canvasGroup) _canvasGroup->SetAlpha(0);
    SetHidden(true);
}

void HideSequence::Set(bool hidden, float duration, std::function<void()> onComplete) {
    if (hidden == _hidden) return;
    InitialSetup();
    if (_positionTween) _positionTween->Kill();
    SetHidden(hidden);
    // A hide with a callback ends at alpha 0, so without this the part would slide in unseen.
    if (!hidden && _canvasGroup) _canvasGroup->SetAlpha(1);
    _positionTween = Engine::Tween::AnchoredPosition(
        &Owner(), _initialPosition + (hidden ? _hidePosition : glm::vec2(0)), duration < 0 ? _duration : duration);
    if (onComplete) {
        _positionTween->OnComplete([this, hidden, onComplete = std::move(onComplete)] {
            if (hidden && _canvasGroup) _canvasGroup->SetAlpha(0);
            onComplete();
        });
    }
    TweenExt::Run(_positionTween, this, UpdateMode::Any);
}

void HideSequence::MonoDestroy() {
    if (_positionTween) _positionTween->Kill();
}

}  // namespace Ostrels
