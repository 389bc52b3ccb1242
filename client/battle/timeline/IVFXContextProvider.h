#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/world/Component.h"

namespace Ostrels {

/// What a timeline shows. Empty when it plays for no skill.
struct SkillInfo {
    std::string Key;
    std::string Element;  // lower case
    int32_t NumberOfHits = 0;
};

struct LoopInfo {
    int32_t CurrentIteration = 0;
};

/// What a playing timeline knows of its surroundings. The interfaces in creatures/Providers.h tell what its objects can
/// answer. Times are seconds.
class IVFXContextProvider {
public:
    using Objects = std::vector<Engine::Component*>;

    virtual ~IVFXContextProvider() = default;
    // Lists are good until the next call.
    virtual const Objects& GetSources() = 0;
    /// In the order of the targets.
    virtual const Objects& GetTargets() = 0;
    virtual Ostrels::SkillInfo GetSkillInfo() = 0;
    virtual Ostrels::LoopInfo GetLoopInfo() = 0;
    /// True: the playhead has to stand at `pauseTime` now.
    virtual bool Pause(double time, double frameDelta, double& pauseTime) = 0;
    /// True: the playhead is at the end of a loop; it waits there while `pause`, else it goes on at `jumpToTime`.
    virtual bool CheckLoop(double time, double frameDelta, double& endTime, double& jumpToTime, bool& pause) = 0;
    /// The timeline has run to its end.
    virtual void ContextReset() = 0;
    /// Its player is gone.
    virtual void Dispose() = 0;
    /// Whether clips move the skeletons; in a battle the match does.
    virtual bool CanPlayAnimations() = 0;
    virtual void BeforePlay() = 0;
};

/// Carries the provider to the clips of the tracks that are bound to it.
class VFXContextProviderController final : public Engine::Component {
    ENGINE_CLASS(VFXContextProviderController, Component) {}

public:
    IVFXContextProvider* VfxContextProvider() const { return _vfxContextProvider.get(); }
    void SetVFXContextProvider(std::shared_ptr<IVFXContextProvider> provider) {
        _vfxContextProvider = std::move(provider);
    }

private:
    std::shared_ptr<IVFXContextProvider> _vfxContextProvider;
};

}  // namespace Ostrels
