// Clips of a VfxTrack. They share what its controller holds: one makes copies of an effect, the others move, freeze and
// end them.
#pragma once
#include <map>

#include "client/battle/timeline/CustomClipBehaviour.h"
#include "client/battle/timeline/VFXSource.h"
#include "client/battle/vfx/VfxTrackController.h"

namespace Ostrels {

/// What becomes of the copies.
enum class VfxEndBehaviour : int32_t { StopEmitting = 0, Destroy = 1, None = 2 };
constexpr std::pair<const char*, VfxEndBehaviour> VfxEndBehaviourNames[] = {
    {"StopEmitting", VfxEndBehaviour::StopEmitting},
    {"Destroy", VfxEndBehaviour::Destroy},
    {"None", VfxEndBehaviour::None}};
constexpr auto& NamesOf(VfxEndBehaviour) {
    return VfxEndBehaviourNames;
}

/// Makes a copy of an effect at each source. A track has at most one.
class SpawnVfxClipBehaviour : public CustomClipBehaviour {
    ENGINE_CLASS(SpawnVfxClipBehaviour, CustomClipBehaviour) {
        FIELD(Source);
        FIELD(CopiesPerSource);
        FIELD(VfxTemplate);
        FIELD(EndBehaviour);
        FIELD(FollowSpawnTransform);
        FIELD(Offset);
        FIELD(Target);
        FIELD(FollowRotation);
        FIELD(FlipRotationY);
        FIELD(UseTargetDirection);
        FIELD(TargetDirectionAngles);
        FIELD(UseSourceScale);
        FIELD(FlipScale);
        FIELD(ScaleMultiplier);
    }

public:
    enum class Number : int32_t { Single = 0, Hits = 1, Opponents = 2 };
    using Axes = FollowTransform::Axes;

    VFXSource Source;
    Number CopiesPerSource = Number::Single;
    VfxTrackController::Template VfxTemplate;
    VfxEndBehaviour EndBehaviour = VfxEndBehaviour::StopEmitting;
    bool FollowSpawnTransform = false;  // each frame while the clip lasts
    glm::vec3 Offset{0};                // in the world
    VFXSource Target;                   // to aim at
    Axes FollowRotation;                // angles of the source in place of the template's
    bool FlipRotationY = false;         // turns round on the other side of the field
    bool UseTargetDirection = false;
    Axes TargetDirectionAngles{true, true, true};
    bool UseSourceScale = true;
    Axes FlipScale;  // mirrors on the other side of the field
    float ScaleMultiplier = 1;

    void OnInstanceDestroy() override;

protected:
    void OnClipEnter(const Engine::ClipFrame& frame, Engine::Object* bound) override;
    void CustomProcessFrame(const Engine::ClipFrame& frame, Engine::Object* bound) override;
    void OnClipExit(const Engine::ClipFrame& frame) override;
    void OnGraphPause() override;
    void OnGraphResume() override;
    void OnEditorPausedEvaluate(const Engine::ClipFrame& frame, Engine::Object* bound) override;

private:
    const std::vector<VFXSource::Source>& GetSources();
    /// Degrees. Null: there is nothing to aim at.
    glm::vec3 GetAngles(const VFXSource::Source& source, const VFXSource::Source* target) const;

    bool _spawned = false;
    Engine::Ref<VfxTrackController> _controller;
};
constexpr std::pair<const char*, SpawnVfxClipBehaviour::Number> SpawnVfxNumberNames[] = {
    {"Single", SpawnVfxClipBehaviour::Number::Single},
    {"Hits", SpawnVfxClipBehaviour::Number::Hits},
    {"Opponents", SpawnVfxClipBehaviour::Number::Opponents}};
constexpr auto& NamesOf(SpawnVfxClipBehaviour::Number) {
    return SpawnVfxNumberNames;
}

/// Carries the copies to the targets; they arrive when the clip ends.
class MoveVfxClipBehaviour : public CustomClipBehaviour {
    ENGINE_CLASS(MoveVfxClipBehaviour, CustomClipBehaviour) {
        FIELD(Target);
        FIELD(Moved);
        FIELD(VfxIndex);
        FIELD(Offset);
        FIELD(InitialScale);
        FIELD(FinalScale);
        FIELD(SimulateTrajectory);
        FIELD(TrajectoryHeight);
    }

public:
    enum class Source : int32_t { All = 0, SingleByIndex = 1, SingleByLoopIndex = 2 };

    VFXSource Target;
    Source Moved = Source::All;
    int32_t VfxIndex = 0;  // for SingleByIndex
    glm::vec3 Offset{0};   // from the target, in the world
    float InitialScale = 1, FinalScale = 1;
    bool SimulateTrajectory = false;  // in an arc
    float TrajectoryHeight = 0;       // in the middle of it

protected:
    void OnClipEnter(const Engine::ClipFrame& frame, Engine::Object* bound) override;
    void CustomProcessFrame(const Engine::ClipFrame& frame, Engine::Object* bound) override;
    void OnEditorPausedEvaluate(const Engine::ClipFrame& frame, Engine::Object* bound) override;

private:
    struct VFXData {
        glm::vec3 StartPosition, InitialScale;
        float ParticleStartTime;
    };
    bool Moves(const VfxTrackController::Index& index) const;

    Engine::Ref<VfxTrackController> _controller;
    std::map<VfxTrackController::Index, VFXData> _started;
};
constexpr std::pair<const char*, MoveVfxClipBehaviour::Source> MoveVfxSourceNames[] = {
    {"All", MoveVfxClipBehaviour::Source::All},
    {"SingleByIndex", MoveVfxClipBehaviour::Source::SingleByIndex},
    {"SingleByLoopIndex", MoveVfxClipBehaviour::Source::SingleByLoopIndex}};
constexpr auto& NamesOf(MoveVfxClipBehaviour::Source) {
    return MoveVfxSourceNames;
}

class DestroyVfxClipBehaviour : public Engine::ClipBehaviour {
    ENGINE_CLASS(DestroyVfxClipBehaviour, ClipBehaviour) {
        FIELD(DestroyMode);
        FIELD(Index);
        FIELD(EndBehaviour);
    }

public:
    enum class Mode : int32_t { All = 0, Index = 1 };

    Mode DestroyMode = Mode::All;
    int32_t Index = 0;  // number of the hit or of the opponent
    VfxEndBehaviour EndBehaviour = VfxEndBehaviour::StopEmitting;

    void OnProcess(const Engine::ClipFrame& frame, Engine::Object* bound) override;
};
constexpr std::pair<const char*, DestroyVfxClipBehaviour::Mode> DestroyVfxModeNames[] = {
    {"All", DestroyVfxClipBehaviour::Mode::All}, {"Index", DestroyVfxClipBehaviour::Mode::Index}};
constexpr auto& NamesOf(DestroyVfxClipBehaviour::Mode) {
    return DestroyVfxModeNames;
}

/// Acts once each time that the playhead comes over it.
class PauseVFXClipBehaviour : public Engine::ClipBehaviour {
    ENGINE_CLASS(PauseVFXClipBehaviour, ClipBehaviour) { FIELD(PauseMode); }

public:
    enum class Mode : int32_t { Pause = 0, Unpause = 1 };

    Mode PauseMode = Mode::Pause;

    void OnProcess(const Engine::ClipFrame& frame, Engine::Object* bound) override;
    void OnPause(const Engine::ClipFrame&) override { _consumed = false; }

private:
    bool _consumed = false;
};
constexpr std::pair<const char*, PauseVFXClipBehaviour::Mode> PauseVFXModeNames[] = {
    {"Pause", PauseVFXClipBehaviour::Mode::Pause}, {"Unpause", PauseVFXClipBehaviour::Mode::Unpause}};
constexpr auto& NamesOf(PauseVFXClipBehaviour::Mode) {
    return PauseVFXModeNames;
}

}  // namespace Ostrels
