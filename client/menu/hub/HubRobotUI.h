#pragma once
#include "engine/skeleton/SkeletonGraphic.h"
#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

/// The tin helper that invites players to its training rooms.
class HubRobotUI : public MonoObject {
    ENGINE_CLASS(HubRobotUI, MonoObject) { FIELD(_skeletonGraphic, Engine::Required); }

public:
    void MonoStart() override {
        if (!_skeletonGraphic->IsValid()) return;
        _skeletonGraphic->State().Add(0, "bubble_appear", false);
        _skeletonGraphic->State().Add(0, "bubble_idle", true);
    }

private:
    Engine::Ref<Engine::SkeletonGraphic> _skeletonGraphic;
};

}  // namespace Ostrels
