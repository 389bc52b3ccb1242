// Clips that move skeletons themselves, for timelines that play outside a battle. In a battle the match moves them.
#pragma once
#include "client/battle/timeline/VFXSource.h"
#include "engine/timeline/ClipBehaviour.h"
#include "simulation/schema/Timelines.h"

namespace Engine {
class SkeletonData;
}

namespace Ostrels {

constexpr std::pair<const char*, AnimationMode> AnimationModeNames[] = {{"Set", AnimationMode::Set},
                                                                        {"Add", AnimationMode::Add},
                                                                        {"Pause", AnimationMode::Pause},
                                                                        {"Unpause", AnimationMode::Unpause}};
constexpr auto& NamesOf(AnimationMode) {
    return AnimationModeNames;
}

/// Acts once each time that the playhead comes over it. On a SkeletonTrack.
class SkeletonClipBehaviour : public Engine::ClipBehaviour {
    ENGINE_CLASS(SkeletonClipBehaviour, ClipBehaviour) {
        FIELD(Source);
        FIELD(AnimationId);
        FIELD(FallBackAnimationId);
        FIELD(PlayMode);
        FIELD(Loop);
        FIELD(TrackIndex);
        FIELD(AnimationOnEnd);
        FIELD(LoopOnEnd);
    }

public:
    VFXSource Source;
    int32_t AnimationId = 0;          // in SkeletonAnimationTypeTable, as are the others
    int32_t FallBackAnimationId = 0;  // for skeletons that lack the first; 0: none
    AnimationMode PlayMode = AnimationMode::Set;
    bool Loop = false;
    int32_t TrackIndex = 0;
    int32_t AnimationOnEnd = 0;  // afterwards, on track 0
    bool LoopOnEnd = false;

    void OnProcess(const Engine::ClipFrame& frame, Engine::Object* bound) override;
    void OnPause(const Engine::ClipFrame&) override { _consumed = false; }
    static bool HasAnimation(const Engine::SkeletonData& data, const std::string& name);

private:
    bool _consumed = false;
};

/// Stops the skeletons or lets them go on. On a SkeletonTrack.
class SkeletonPauseClipBehaviour : public Engine::ClipBehaviour {
    ENGINE_CLASS(SkeletonPauseClipBehaviour, ClipBehaviour) {
        FIELD(Source);
        FIELD(PlayMode);
    }

public:
    enum class Mode : int32_t { Pause = 0, Resume = 1 };

    VFXSource Source;
    Mode PlayMode = Mode::Pause;

    void OnProcess(const Engine::ClipFrame& frame, Engine::Object* bound) override;
    void OnPause(const Engine::ClipFrame&) override { _consumed = false; }

private:
    bool _consumed = false;
};
constexpr std::pair<const char*, SkeletonPauseClipBehaviour::Mode> SkeletonPauseModeNames[] = {
    {"Pause", SkeletonPauseClipBehaviour::Mode::Pause}, {"Resume", SkeletonPauseClipBehaviour::Mode::Resume}};
constexpr auto& NamesOf(SkeletonPauseClipBehaviour::Mode) {
    return SkeletonPauseModeNames;
}

}  // namespace Ostrels
