#pragma once
#include "client/widgets/LoadingViewUI.h"
#include "engine/world/Prototype.h"
#include "framework/ui/sequences/Sequence.h"

namespace Ostrels {

/// Covers a screen as a part of its own transitions.
class LoadingViewShowSequence : public Sequence {
    ENGINE_CLASS(LoadingViewShowSequence, Sequence) {
        FIELD(_loadingViewTemplate);
        FIELD(_loadingView);
        FIELD(_blockRaycast);
        FIELD(_animDuration);
    }

public:
    /// The one in use; null before the first run.
    LoadingViewUI* LoadingView() const { return _loadingView.Get(); }
    /// One that the scene has of its own is only switched off.
    void DestroyLoadingView();

protected:
    void OnRun() override;

private:
    Engine::Prototype<LoadingViewUI> _loadingViewTemplate;
    Engine::Ref<LoadingViewUI> _loadingView;  // in place of a new one from the template
    bool _blockRaycast = true;
    float _animDuration = 0.25f;
    bool _isInstance = false;
};

/// Takes away what the other sequence has put up.
class LoadingViewHideSequence : public Sequence {
    ENGINE_CLASS(LoadingViewHideSequence, Sequence) { FIELD(_loadingViewShowSequence, Engine::Required); }

public:
    void MonoDestroy() override;

protected:
    void OnRun() override;

private:
    Engine::Ref<LoadingViewShowSequence> _loadingViewShowSequence;
};

}  // namespace Ostrels
