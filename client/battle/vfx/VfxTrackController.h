#pragma once
#include <map>
#include <memory>
#include <vector>

#include "client/battle/timeline/IVFXContextProvider.h"
#include "client/battle/vfx/IVFX.h"
#include "engine/world/Template.h"
#include "framework/core/objects/FollowTransform.h"

namespace Ostrels {

/// The copies of effects that the clips of one track have made.
class VfxTrackController : public MonoObject {
    ENGINE_CLASS(VfxTrackController, MonoObject) {}

public:
    struct Index {
        int32_t SourceIndex = 0;
        int32_t TransformIndex = 0;  // number of the hit or of the opponent
        auto operator<=>(const Index&) const = default;
    };
    struct InstancedObject {
        Engine::Ref<Engine::SceneObject> Holder;    // has the place, the rotation and the scale
        Engine::Ref<Engine::SceneObject> Instance;  // the copy below it
        std::shared_ptr<IVFX> Effect;
    };
    using Template = std::shared_ptr<const Engine::Template>;

    IVFXContextProvider* VfxContextProvider() const { return _vfxContextProvider.get(); }
    void SetVFXContextProvider(std::shared_ptr<IVFXContextProvider> provider) {
        _vfxContextProvider = std::move(provider);
    }
    /// Clips change it by the functions below: go over a copy of the keys.
    const std::map<Index, InstancedObject>& Instances() const { return _instances; }

    /// Takes the place of what has the same key. `flip` mirrors the copy along these axes. Returns the holder, or null
    /// when there is nothing to copy.
    Engine::SceneObject* Instantiate(Index index, const Template& source, FollowTransform::Axes flip,
                                     glm::vec3 position, glm::vec3 offset, glm::quat rotation, float uniformScale);
    void FollowPosition(Index index, glm::vec3 position, glm::vec3 offset, glm::quat rotation);
    /// `waitForEmitters`: no more is emitted, and it goes when the last particle has.
    void DestroyInstance(Index index, bool waitForEmitters);
    void DestroyAllInstances();

    std::string GetInitialContextId() override { return "vfx"; }
    void MonoDestroy() override { DestroyAllInstances(); }

private:
    std::map<Index, InstancedObject> _instances;
    std::shared_ptr<IVFXContextProvider> _vfxContextProvider;
    std::vector<Engine::Ref<Engine::SceneObject>> _removedInstances;  // finish by themselves
};

}  // namespace Ostrels
