#pragma once
#include "engine/timeline/ClipBehaviour.h"

namespace Ostrels {

/// Base of clips that begin, go on and end.
class CustomClipBehaviour : public Engine::ClipBehaviour {
    ENGINE_CLASS(CustomClipBehaviour, ClipBehaviour) {}

public:
    void OnProcess(const Engine::ClipFrame& frame, Engine::Object* bound) final;
    void OnPause(const Engine::ClipFrame& frame) final;
    void OnInstanceDestroy() override { OnClipExit({}); }

protected:
    /// Once each time that the playhead comes over the clip, before the first OnProcess step.
    virtual void OnClipEnter(const Engine::ClipFrame& /*frame*/, Engine::Object* /*bound*/) {}
    virtual void CustomProcessFrame(const Engine::ClipFrame& /*frame*/, Engine::Object* /*bound*/) {}
    /// May come for a clip that never began, and more than once.
    virtual void OnClipExit(const Engine::ClipFrame& /*frame*/) {}
    // The director itself stops or goes on. Holding the playhead in one place is no pause.
    virtual void OnGraphPause() {}
    virtual void OnGraphResume() {}
    /// Each evaluation while the director stands still, for whoever looks at one moment.
    virtual void OnEditorPausedEvaluate(const Engine::ClipFrame& /*frame*/, Engine::Object* /*bound*/) {}

    /// `_predictedProgress` as far as a change can follow it.
    float ClampedProgress() const;

    double _progress = 0;  // of the clip, 0 to 1
    double _elapsed = 0;   // seconds since its start
    /// One frame ahead of `_progress`, so that what moves with it has arrived when the clip ends.
    double _predictedProgress = 0;

private:
    bool _wasPaused = false;
    bool _onEnter = false;
};

}  // namespace Ostrels
