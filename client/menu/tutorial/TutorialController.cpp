/*
 * Runs the introduction when neither this device nor the player's account has it down as done. A
 * routine waits for the menu and the account's data, checks both records, then has the
 * TutorialManager load and start the tutorial. When that stops, the finish event is raised and
 * both records are written.
 */
#include "client/menu/tutorial/TutorialController.h"

#include "client/GameCore.h"
#include "client/menu/tutorial/TutorialModule.h"
#include "client/menu/tutorial/TutorialRunner.h"
#include "engine/world/World.h"
#include "framework/core/objects/ContextObjectUtils.h"
#include "framework/ui/loading/LoadingScreenManager.h"
#include "framework/ui/navigation/UINavigation.h"

namespace Ostrels {

namespace {

/// From now on this device shows no introduction.
void Remember(Engine::World& world) {
    world.Preferences.SetInt(TutorialController::Introduction, 1);
    world.Preferences.Save();
}

/// The tutorial lies on the menu's first screen.
bool IsMenuShown() {
    return !Core::LoadingScreen()->IsActive() &&
           UINavigation::Instance()->LastHistorySceneObject(Context::DefaultContextId);
}

}  // namespace

Engine::Event<>& TutorialController::OnTutorialStarted() {
    // Made at the first call and shared by the whole program, so listeners can subscribe before a
    // controller exists.
    static Engine::Event<> event;
    return event;
}

Engine::Event<>& TutorialController::OnTutorialFinish() {
    static Engine::Event<> event;
    return event;
}

void TutorialController::MonoStart() {
    ContextObjectUtils::AddRoutine(this, 0, InitializeTutorial(), UpdateMode::Any);
}

Enumerator TutorialController::InitializeTutorial() {
    const auto isLoading = [] {
        const TutorialModule* const module = GameCore::Tutorial();
        // A failed load counts as known too, otherwise the routine would wait for ever.
        const bool isKnown = module && (module->Initialized() || module->IntitError());
        // The order matters: the loading screen and the navigation are asked only after the core
        // is initialized.
        return !Core::Initialized() || !isKnown || !IsMenuShown();
    };
    while (isLoading()) co_yield NextStep;
    if (GetWorld().Preferences.GetInt(Introduction) == 1) co_return;
    if (GameCore::Tutorial()->IsTutorialCompleted(Introduction)) {
        // Done according to the account, perhaps on another device. Copying that here lets the
        // next start end at the check of the preferences.
        Remember(GetWorld());
        co_return;
    }
    TutorialManager* const runner = TutorialManager::Instance();
    if (!runner) co_return;
    runner->Initialize();
    while (!runner->IsInitialized()) co_yield NextStep;
    OnTutorialStarted().Raise();
    if (Tutorial* const tutorial = runner->StartTutorial("Introduction")) {
        _stoppedListener = tutorial->OnStopped.Subscribe([this](Tutorial&) { OnTutorialStopped(); });
    }
}

// Reached through Stop, so a tutorial broken off early counts as done just like one played to its
// last stage.
void TutorialController::OnTutorialStopped() {
    _stoppedListener.Disconnect();
    OnTutorialFinish().Raise();
    // The device remembers without waiting for the backend, whose answer is not looked at here.
    Remember(GetWorld());
    (void)GameCore::Tutorial()->MarkTutorialCompleted(Introduction);
}

}  // namespace Ostrels
