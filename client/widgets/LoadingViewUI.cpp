/*
 * Fades a cover in and out over a screen and keeps its object active only while it is needed. Show
 * and Hide flip _shown first, finish a fade still under way, then start their own through FadeTo.
 */
#include "client/widgets/LoadingViewUI.h"

#include "framework/ui/sequences/TweenManager.h"

namespace Ostrels {

void LoadingViewUI::Initialize() {
    _canvasGroup->SetAlpha(0);
}

void LoadingViewUI::SetBlockRaycast(bool blockRaycast) {
    // Kept, because InitialSetup applies it again and would otherwise undo an earlier call.
    _blockRaycast = blockRaycast;
    if (_blockCollider) _blockCollider->SetActive(blockRaycast);
}

bool LoadingViewUI::Show(std::function<void()> action) {
    if (_shown) return false;
    _shown = true;
    // What a fade under way ends with may switch the object off.
    if (_sequence && _sequence->IsActive()) _sequence->Complete();
    Owner().SetActive(true);
    FadeTo(1, std::move(action));
    return true;
}

bool LoadingViewUI::Hide(std::function<void()> action) {
    if (!_shown) return false;
    _shown = false;
    if (_sequence && _sequence->IsActive()) _sequence->Complete();
    // The object goes off before the action runs, so an action that calls Show isn't undone
    // afterwards.
    FadeTo(0, [this, action = std::move(action)] {
        Owner().SetActive(false);
        if (action) action();
    });
    return true;
}

void LoadingViewUI::FadeTo(float alpha, std::function<void()> onEnd) {
    _sequence = Engine::Tween::To(_canvasGroup.Get(), &Engine::CanvasGroup::Alpha, &Engine::CanvasGroup::SetAlpha,
                                  alpha, _showAnimDuration);
    if (onEnd) _sequence->OnComplete(std::move(onEnd));
    TweenExt::Run(_sequence, this, UpdateMode::Any);
}

}  // namespace Ostrels
