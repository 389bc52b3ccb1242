/*
 * Wires the bar's two buttons to the navigation on awake, for pausing and going back, and lets
 * callers show or hide each button's object.
 */
#include "framework/ui/navigation/UINavigationView.h"

#include "framework/ui/navigation/UINavigation.h"

namespace Ostrels {

void UINavigationView::MonoAwake() {
    _pauseButton->OnClick().Add([] { UINavigation::Instance()->Pause(); });
    _goBackButton->OnClick().Add([this] { UINavigationContextObjectUtils::GoBackToNavigationElement(this); });
}

void UINavigationView::SetButtonVisibility(bool pause, bool goBack) {
    _pauseButton->Owner().SetActive(pause);
    _goBackButton->Owner().SetActive(goBack);
}

}  // namespace Ostrels
