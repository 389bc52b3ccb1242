// The two kinds of loading screens: the one of the first frame, which needs no module, and those that cover scene
// loads.
#pragma once
#include <string>

#include "engine/tween/Tween.h"
#include "engine/ui/CanvasElement.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "framework/core/objects/MonoObject.h"
#include "framework/ui/loading/LoadingScreenManager.h"

namespace Ostrels {

/// What both share: a bar, the percentage and the fade. The owner calls Advance each frame.
template <class Base>
class LoadingScreenViewOn : public Base, public ILoadingScreenView {
    ENGINE_CLASS(LoadingScreenViewOn, Base) {
        FIELD(slider, Engine::Required);
        FIELD(loadingText, Engine::Required);
        FIELD(canvasGroup, Engine::Required);
    }

public:
    Engine::SceneObject* GetSceneObject() override { return &this->Owner(); }
    bool FullyDisplayed() const override { return canvasGroup->Alpha() >= 1; }
    void Disable() override {
        Fade(0)->OnComplete([this] { this->Owner().Destroy(); });
    }
    void SetFill(float progress);

protected:
    static constexpr float FadeSeconds = 0.25f;

    Engine::TweenRef Fade(float alpha) {
        tweener = Engine::Tween::To(canvasGroup.Get(), &Engine::CanvasGroup::Alpha, &Engine::CanvasGroup::SetAlpha,
                                    alpha, FadeSeconds);
        return tweener;
    }
    /// In real time: the screen must go also while the game stands still.
    void Advance();

    Engine::Ref<Engine::Slider> slider;
    Engine::Ref<Engine::Text> loadingText;
    Engine::Ref<Engine::CanvasGroup> canvasGroup;
    Engine::TweenRef tweener;
};

extern template class LoadingScreenViewOn<MonoObject>;
extern template class LoadingScreenViewOn<Engine::Component>;

class LoadingScreenView : public LoadingScreenViewOn<MonoObject>, public IUpdate {
    ENGINE_CLASS(LoadingScreenView, LoadingScreenViewOn<MonoObject>) {}

public:
    void InitialSetup() override;
    void MonoAwake() override { Fade(1); }
    void MonoUpdate(float) override { Advance(); }
};

/// Stands from the first frame on.
class InitialLoadingScreenView : public LoadingScreenViewOn<Engine::Component> {
    ENGINE_CLASS(InitialLoadingScreenView, LoadingScreenViewOn<Engine::Component>) {}

public:
    void OnCreate() override { SetFill(0); }
    void OnUpdate(float) override { Advance(); }
};

}  // namespace Ostrels
