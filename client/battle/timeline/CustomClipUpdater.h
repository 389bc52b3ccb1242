#pragma once
#include <functional>
#include <memory>

#include "client/battle/timeline/IVFXContextProvider.h"
#include "engine/timeline/Director.h"
#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

/// Moves the playhead of a timeline frame by frame, and asks the provider where it has to wait or to jump.
class CustomClipUpdater : public MonoObject, public IUpdate {
    ENGINE_CLASS(CustomClipUpdater, MonoObject) {}

public:
    /// A timeline that does not loop has ended, and stands stopped at 0.
    Engine::Event<> OnEnd;

    /// Binds the tracks and starts to play. With `manualUpdate` only ManualUpdate moves it. `initialDelay` in seconds.
    void Initialize(Engine::Director& director, std::shared_ptr<IVFXContextProvider> provider, bool loop,
                    bool manualUpdate, float initialDelay);
    /// Seconds of the timeline.
    void ManualUpdate(float deltaTime);

    void MonoUpdate(float deltaTime) override {
        if (!_manualUpdate) ManualUpdate(deltaTime);
    }
    void MonoDestroy() override {
        if (_vfxContextProvider) _vfxContextProvider->Dispose();
    }

private:
    void Bind(size_t track, const std::string& type);
    void MoveTo(double time);
    void End();

    Engine::Ref<Engine::Director> _director;
    std::shared_ptr<IVFXContextProvider> _vfxContextProvider;
    bool _loop = false;
    bool _manualUpdate = false;
    double _frameRate = 60;
    float _initialDelay = 0;  // seconds left
};

}  // namespace Ostrels
