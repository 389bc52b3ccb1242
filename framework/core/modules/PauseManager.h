#pragma once
#include <string>
#include <unordered_set>

#include "engine/world/Event.h"
#include "framework/core/modules/IModule.h"
#include "framework/core/objects/Context.h"
#include "framework/core/objects/ContextObjects.h"
#include "framework/core/routines/Routines.h"

namespace Ostrels {

/// Stops game time and lets it go on. Objects in "unscaled" keep running.
class PauseManager : public IModule, public IContextObject {
public:
    Engine::Event<> OnGamePaused;
    Engine::Event<> OnGameResumed;
    /// A resume was asked for; it may still have to wait.
    Engine::Event<> OnGameStartResume;

    /// Also while a resume waits.
    bool IsPaused() const { return _isPaused; }
    /// False while a scene loads or a loading screen is shown.
    bool CanPause() const;

    /// Does nothing while it cannot pause or somebody forbids it.
    void Pause();
    /// Takes effect as soon as nobody holds it back.
    void Resume();
    void TogglePause() { _isPaused ? Resume() : Pause(); }

    // Told apart by address; adding twice counts once.
    void AddPauseBlocker(const void* blocker) { _pauseBlockers.insert(blocker); }
    void RemovePauseBlocker(const void* blocker) { _pauseBlockers.erase(blocker); }
    void AddResumeBlocker(const void* blocker) { _resumeBlockers.insert(blocker); }
    void RemoveResumeBlocker(const void* blocker) { _resumeBlockers.erase(blocker); }

    std::string GetInitialContextId() override { return Context::UnscaledContextId; }
    void OnCreate() override;
    void Dispose() override;

private:
    Enumerator ResumeRoutine();
    void InternalResume();

    bool _isPaused = false;
    RoutineRef _routine;
    std::unordered_set<const void*> _resumeBlockers;
    std::unordered_set<const void*> _pauseBlockers;
};

}  // namespace Ostrels
