#pragma once
#include <vector>

#include "client/battle/creatures/MonsterModel.h"
#include "client/battle/timeline/CustomClipBehaviour.h"
#include "client/battle/timeline/VFXSource.h"

namespace Ostrels {

/// Carries creatures to their first target, holds them there and brings them home. On a SkeletonTrack.
class LeapClipBehaviour : public CustomClipBehaviour {
    ENGINE_CLASS(LeapClipBehaviour, CustomClipBehaviour) {
        FIELD(Source);
        FIELD(Target);
        FIELD(Arrival);
        FIELD(Return);
        FIELD(Gap);
        FIELD(Height);
    }

public:
    VFXSource Source;
    VFXSource Target{VFXSource::Type::FirstTargetOfVFX};
    float Arrival = 0.2f;  // shares of the clip
    float Return = 0.5f;
    float Gap = 8;     // world units that stay between them
    float Height = 2;  // of both jumps

protected:
    void OnClipEnter(const Engine::ClipFrame& frame, Engine::Object* bound) override;
    void CustomProcessFrame(const Engine::ClipFrame& frame, Engine::Object* bound) override;
    void OnClipExit(const Engine::ClipFrame& frame) override;

private:
    struct Leap {
        Engine::Ref<MonsterModel> Model;
        glm::vec3 Way;  // in the world
    };
    std::vector<Leap> _leaps;
};

}  // namespace Ostrels
