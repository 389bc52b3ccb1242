/*
 * Keeps the paused flag and the engine's time scale in step: Pause sets the scale to 0,
 * InternalResume puts it back to 1. Resume finishes at once or, while there are resume blockers,
 * leaves that to a routine that waits for the last one to go.
 */
#include "framework/core/modules/PauseManager.h"

#include "framework/core/modules/Core.h"
#include "framework/core/objects/ContextObjectUtils.h"
#include "framework/core/objects/MonoObjects.h"
#include "framework/ui/loading/LoadingScreenManager.h"
#include "framework/ui/scenes/SceneManager.h"

namespace Ostrels {

void PauseManager::OnCreate() {
    if (MonoObjects* objects = Core::MonoObjects()) objects->AddObject(*this);
}

void PauseManager::Dispose() {
    // The next start takes the engine's clock as it finds it.
    if (_isPaused) Core::Time()->SetTimeScale(1);
    _isPaused = false;
    if (MonoObjects* objects = Core::MonoObjects()) objects->RemoveObject(*this);
    // Stops a waiting resume, which would otherwise raise OnGameResumed after disposal.
    _routine.Kill();
    _resumeBlockers.clear();
    _pauseBlockers.clear();
}

bool PauseManager::CanPause() const {
    const SceneManager* scenes = Core::SceneManager();
    const LoadingScreenManager* loadingScreen = Core::LoadingScreen();
    // A manager that does not exist does not stand in the way of a pause.
    return !(scenes && scenes->IsLoadingScene()) && !(loadingScreen && loadingScreen->IsActive());
}

void PauseManager::Pause() {
    if (!_pauseBlockers.empty() || _isPaused || !CanPause()) return;
    _isPaused = true;
    Core::Time()->SetTimeScale(0);
    OnGamePaused.Raise();
}

void PauseManager::Resume() {
    // A running routine means a resume already waits, so asking again raises no second event.
    if (!_isPaused || _routine.IsRunning()) return;
    if (!_resumeBlockers.empty()) {
        _routine = ContextObjectUtils::AddRoutine(this, 0, ResumeRoutine(), UpdateMode::Any);
    }
    OnGameStartResume.Raise();
    if (!_routine.IsRunning()) InternalResume();
}

Enumerator PauseManager::ResumeRoutine() {
    while (!_resumeBlockers.empty()) co_yield NextStep;
    InternalResume();
}

void PauseManager::InternalResume() {
    // Cleared before the event, so listeners already see IsPaused as false.
    _isPaused = false;
    Core::Time()->SetTimeScale(1);
    OnGameResumed.Raise();
}

}  // namespace Ostrels
