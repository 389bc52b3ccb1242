/*
 * Enters each component class of the navigation in the class table by its type, so that a template
 * can name it. The list is kept in ASCII order, which puts LoadSceneOnCoreInitialized before
 * LoadingScreenView. Bases such as UIScreenBase are not entered, only classes built on them. A new
 * component for templates needs its header above and its own Add here.
 */
#include "framework/ui/navigation/NavigationClasses.h"

#include "engine/world/ClassTable.h"
#include "framework/ui/loading/InitialLoadingPopup.h"
#include "framework/ui/loading/LoadingScreenView.h"
#include "framework/ui/navigation/UIContent.h"
#include "framework/ui/navigation/UINavigationButtons.h"
#include "framework/ui/navigation/UINavigationView.h"
#include "framework/ui/popups/BasePopUpController.h"
#include "framework/ui/scenes/LoadSceneOnCoreInitialized.h"
#include "framework/ui/sequences/CanvasGroupFadeSequence.h"

namespace Ostrels {

void AddNavigationClasses(Engine::ClassTable& classes) {
    classes.Add<BasePopUpController>();
    classes.Add<CanvasGroupFadeSequence>();
    classes.Add<InitialLoadingPopup>();
    classes.Add<InitialLoadingScreenView>();
    classes.Add<InputPopUpController>();
    classes.Add<LoadSceneOnCoreInitialized>();
    classes.Add<LoadingScreenView>();
    classes.Add<SequenceList>();
    classes.Add<UIBackArrow>();
    classes.Add<UIContainer>();
    classes.Add<UIContent>();
    classes.Add<UIGoBackButton>();
    classes.Add<UIGoBackToTagButton>();
    classes.Add<UIGoToNextNodeButton>();
    classes.Add<UIGoToNextTagButton>();
    classes.Add<UINavigationButtonOneClick>();
    classes.Add<UINavigationView>();
}

}  // namespace Ostrels
