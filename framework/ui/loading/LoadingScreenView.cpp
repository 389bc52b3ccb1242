/*
 * Moves the bar, the percentage text and the fade one step per call. Advance takes the progress
 * from LoadingScreenManager, or 0 while there is no manager.
 */
#include "framework/ui/loading/LoadingScreenView.h"

#include <cmath>

#include "engine/world/World.h"
#include "framework/core/modules/Core.h"

namespace Ostrels {

template <class Base>
void LoadingScreenViewOn<Base>::SetFill(float progress) {
    // Goes a quarter of the remaining way per call: from 0 towards 1 the bar shows 0.25, then
    // 0.4375.
    const float value = slider->Value() + (progress - slider->Value()) * 0.25f;
    slider->SetWithoutNotify(value);
    const LoadingScreenManager* screens = Core::LoadingScreen();
    const std::string message = screens && !screens->Message().empty() ? screens->Message() + " " : "";
    loadingText->SetText(message + std::to_string(static_cast<int>(std::nearbyint(value * 100))) + "%");
}

template <class Base>
void LoadingScreenViewOn<Base>::Advance() {
    LoadingScreenManager* const screens = Core::LoadingScreen();
    SetFill(screens ? screens->Progress() : 0);
    // The fade may end inside this call, and Disable's callback then destroys the owner; hence the
    // local reference.
    if (const Engine::TweenRef fade = tweener) fade->Advance(this->GetWorld().Clock.UnscaledDeltaTime());
}

template class LoadingScreenViewOn<MonoObject>;
template class LoadingScreenViewOn<Engine::Component>;

void LoadingScreenView::InitialSetup() {
    canvasGroup->SetAlpha(0);
    slider->SetWithoutNotify(0);
    SetFill(0);
}

}  // namespace Ostrels
