/*
 * Drives a director's playhead in steps no longer than one timeline frame. Initialize binds the
 * tracks and starts the director, and has to come before ManualUpdate can move anything. Before
 * each step the provider is asked first for a pause and then for a loop end, and either one ends
 * the update. Once the duration is reached, End stops the director and resets the provider.
 */
#include "client/battle/timeline/CustomClipUpdater.h"

#include <algorithm>

#include "client/battle/vfx/VfxTrackController.h"
#include "engine/world/VirtualCamera.h"
#include "framework/core/modules/Core.h"
#include "framework/ui/camera/CameraManager.h"

namespace Ostrels {

void CustomClipUpdater::Initialize(Engine::Director& director, std::shared_ptr<IVFXContextProvider> provider, bool loop,
                                   bool manualUpdate, float initialDelay) {
    _initialDelay = initialDelay;
    _loop = loop;
    _director = &director;
    _vfxContextProvider = std::move(provider);
    _manualUpdate = manualUpdate;
    director.SetTime(0);
    // Has to stand before the tracks are bound, because Bind looks this controller up again for
    // skeleton, material and camera activation tracks.
    Owner().Add<VFXContextProviderController>().SetVFXContextProvider(_vfxContextProvider);
    if (const auto& timeline = director.Asset()) {
        _frameRate = timeline->FrameRate;
        for (size_t track = 0; track < timeline->Tracks.size(); ++track) Bind(track, timeline->Tracks[track].Type);
    }
    if (_vfxContextProvider) _vfxContextProvider->BeforePlay();
    director.Play();
}

void CustomClipUpdater::Bind(size_t track, const std::string& type) {
    if (type == "VfxTrack") {
        auto& controller = Owner().Add<VfxTrackController>();
        controller.SetVFXContextProvider(_vfxContextProvider);
        _director->Bind(track, &controller);
    } else if (type == "SkeletonTrack" || type == "MonsterMaterialTrack" || type == "ActivateCameraTrack") {
        _director->Bind(track, Owner().Get<VFXContextProviderController>());
    } else if (type == "CameraTrack") {
        CameraManager::CameraObject* camera = nullptr;
        Engine::CameraBrain* brain = nullptr;
        // Without a main camera or its brain the track stays unbound, and the rest still plays.
        if (Core::CameraManager() && Core::CameraManager()->TryGetCameraObject("main", camera) &&
            camera->TryGetBrain(brain))
            _director->Bind(track, brain);
    }
}

void CustomClipUpdater::ManualUpdate(float deltaTime) {
    // The call that uses up the delay moves nothing, and its surplus is not carried over: with
    // 0.05 left and calls of 0.02, the fourth call is the first to play.
    if (_initialDelay > 0) {
        _initialDelay -= deltaTime;
        return;
    }
    if (!_director || !_director->IsPlaying()) return;
    // The steps below set a later time before they evaluate, so without this the clips would not
    // see time 0.
    if (_director->Time() == 0) _director->Evaluate();
    const double step = 1 / _frameRate;
    // At 60 frames a second an update of 0.04 is split into 0.0167, 0.0167 and 0.0067.
    for (double remaining = deltaTime; remaining > 0; remaining -= step) {
        const double time = _director->Time(), frameDelta = std::min(remaining, step);
        double pauseTime = 0, endTime = 0, jumpToTime = 0;
        bool pause = false;
        if (_vfxContextProvider && _vfxContextProvider->Pause(time, frameDelta, pauseTime)) return MoveTo(pauseTime);
        if (_vfxContextProvider && _vfxContextProvider->CheckLoop(time, frameDelta, endTime, jumpToTime, pause)) {
            MoveTo(endTime);
            if (pause) return;
            _director->SetTime(jumpToTime);
            return _director->Evaluate();
        }
        _director->SetTime(time + frameDelta);
        _director->Evaluate();
        if (!_director || !_director->IsPlaying()) return;
    }
    if (_director->Time() >= _director->Duration()) End();
}

/// After a slow frame the match is ahead. Clips on the way still get their turn.
void CustomClipUpdater::MoveTo(double time) {
    // From 1.0 to 1.04 at 60 frames a second this evaluates 1.0167, 1.0333 and then 1.04. A time
    // at or behind the playhead is set directly.
    const double step = 1 / _frameRate;
    for (double between = _director->Time() + step; between < time; between += step) {
        _director->SetTime(between);
        _director->Evaluate();
    }
    _director->SetTime(time);
    _director->Evaluate();
}

void CustomClipUpdater::End() {
    _director->SetTime(0);
    _director->Stop();
    if (_vfxContextProvider) _vfxContextProvider->ContextReset();
    if (!_loop) OnEnd.Raise();
}

}  // namespace Ostrels
