/*
 * Turns the timeline's process and pause calls into enter, process and exit steps for derived
 * clips. Progress is set before OnClipEnter, so that step can already read it.
 */
#include "client/battle/timeline/CustomClipBehaviour.h"

#include <algorithm>

namespace Ostrels {

void CustomClipBehaviour::OnProcess(const Engine::ClipFrame& frame, Engine::Object* bound) {
    constexpr double oneFrame = 1.0f / 60;
    _elapsed = frame.Time;
    _progress = _elapsed / frame.Duration;
    // At 0.49 s of a 0.5 s clip this is about 1.013, which ClampedProgress cuts to 1.
    _predictedProgress = (_elapsed + oneFrame) / frame.Duration;
    if (!_onEnter) {
        _onEnter = true;
        OnClipEnter(frame, bound);
    }
    CustomProcessFrame(frame, bound);
    if (frame.IsGraphPlaying) {
        if (std::exchange(_wasPaused, false)) OnGraphResume();
        return;
    }
    if (!std::exchange(_wasPaused, true)) OnGraphPause();
    OnEditorPausedEvaluate(frame, bound);
}

void CustomClipBehaviour::OnPause(const Engine::ClipFrame& frame) {
    if (!frame.IsPaused) return;
    OnClipExit(frame);
    // Both are cleared so that the next OnProcess enters afresh and reports no resume.
    _wasPaused = _onEnter = false;
}

float CustomClipBehaviour::ClampedProgress() const {
    return std::clamp(static_cast<float>(_predictedProgress), 0.0f, 1.0f);
}

}  // namespace Ostrels
