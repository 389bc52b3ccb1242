/*
 * Adds the component classes of the tutorials to the class table that the caller passes in.
 * TutorialModule is not among them, being a player data module and not a scene component.
 */
#include "client/menu/MenuClasses.h"
#include "client/menu/tutorial/ChatController.h"
#include "client/menu/tutorial/TutorialController.h"
#include "client/menu/tutorial/TutorialRunner.h"
#include "client/menu/tutorial/TutorialSteps.h"
#include "client/menu/tutorial/WelcomeAnimation.h"
#include "engine/world/ClassTable.h"

namespace Ostrels {

void AddTutorialComponents(Engine::ClassTable& classes) {
    // StartTutorial looks for this component on the root of the template that it instantiates.
    classes.Add<Tutorial>();
    classes.Add<TutorialManager>();
    classes.Add<TutorialController>();
    classes.Add<TutorialVideoPlayer>();
    classes.Add<TutorialLanguage>();
    classes.Add<LanguageSelector>();
    classes.Add<SkipTutorialButton>();
    classes.Add<TutorialNextButton>();
    classes.Add<TutorialMarker>();
    classes.Add<CardStep>();
    classes.Add<ChatController>();
    classes.Add<TypewriterEffect>();
    classes.Add<WelcomeAnimation>();
    classes.Add<ProfesorController>();
}

}  // namespace Ostrels
