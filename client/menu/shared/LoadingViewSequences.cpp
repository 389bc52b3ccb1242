#include "client/menu/shared/LoadingViewSequences.h"

#include "engine/world/World.h"

namespace Ostrels {

void LoadingViewShowSequence::OnRun() {
    if (!_loadingView) {
        _loadingView = GetWorld().Instantiate(_loadingViewTemplate, &Owner());
        _isInstance = static_cast<bool>(_loadingView);
        if (!_loadingView) return Finish();
        _loadingView->Owner().Stretch();
    }
    _loadingView->Owner().SetActive(true);
    _loadingView->SetBlockRaycast(_blockRaycast);
    _loadingView->SetAnimDuration(_animDuration);
    _loadingView->Initialize();
    if (!_loadingView->Show([this] { Finish(); })) Finish();
}

void LoadingViewShowSequence::DestroyLoadingView() {
    if (!_loadingView) return;
    if (_isInstance) {
        _loadingView->Owner().Destroy();
        _loadingView = nullptr;
    } else {
        _loadingView->Owner().SetActive(false);
    }
}

void LoadingViewHideSequence::OnRun() {
    LoadingViewUI* view = _loadingViewShowSequence ? _loadingViewShowSequence->LoadingView() : nullptr;
    if (!view || !view->Hide([this] { Finish(); })) Finish();
}

void LoadingViewHideSequence::MonoDestroy() {
    if (_loadingViewShowSequence) _loadingViewShowSequence->DestroyLoadingView();
}

}  // namespace Ostrels
