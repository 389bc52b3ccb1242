/*
 * Registers with a world what battle timelines and templates refer to by name: component classes,
 * the clips of each track and the symbols that stand for ids in the game's tables. Small templates
 * do the repeated work, so a new class usually needs only its name in one of the lists. Classes
 * and clips are registered at once, whereas a symbol is resolved against its table only when it is
 * asked for.
 */
#include "client/battle/timeline/TimelineClasses.h"

#include "client/GameTables.h"
#include "client/battle/cameras/AdjustCameraToTargetBounds.h"
#include "client/battle/cameras/BattleCameras.h"
#include "client/battle/cameras/CameraSequences.h"
#include "client/battle/cameras/LeaningCamera.h"
#include "client/battle/timeline/CameraClips.h"
#include "client/battle/timeline/LeapClipBehaviour.h"
#include "client/battle/timeline/LookClips.h"
#include "client/battle/timeline/MarkerClips.h"
#include "client/battle/timeline/SimTimelineController.h"
#include "client/battle/timeline/SkeletonClips.h"
#include "client/battle/vfx/BattleBlackOverlay.h"
#include "client/battle/vfx/BattleVFXController.h"
#include "client/battle/vfx/SkeletonBoneFollower.h"
#include "client/battle/vfx/TextParticle.h"
#include "client/battle/vfx/VFXComponents.h"
#include "client/battle/vfx/VFXTrajectory.h"
#include "client/battle/vfx/VfxClips.h"
#include "engine/stage/Stage.h"
#include "engine/world/AssetCatalogue.h"
#include "engine/world/ClassTable.h"
#include "engine/world/World.h"
#include "framework/core/values/IntUtils.h"

namespace Ostrels {

namespace {

// The fold over the comma operator makes one Add call per class, from left to right.
template <class... Classes>
void AddComponents(Engine::ClassTable& classes) {
    (classes.Add<Classes>(), ...);
}

// Does the same for clips, putting all of them under one track name.
template <class... Clips>
void AddClips(Engine::TrackTable& tracks, std::string_view track) {
    (tracks.Add<Clips>(track), ...);
}

/// The ids of a table by their names.
template <class Table>
void AddNames(Engine::AssetCatalogue& assets, std::string kind) {
    // The table is looked up inside the callback and not here, so it need not be loaded when the
    // symbols are registered. The callback holds the catalogue by reference, so it must not be run
    // after the catalogue is gone.
    assets.AddSymbols(std::move(kind), [&assets](std::string_view name, Common::JsonNode& value) {
        const auto table = assets.Find<Table>(Table::ClassName);
        // False leaves `value` untouched, both for a missing table and for an unknown name.
        if (!table) return false;
        for (const NamedIds::Item& item : table->List()) {
            if (item.Name != name) continue;
            // An explicit id wins: an item with UniqueID 7 yields 7, while one with 0 yields the
            // hash of its name. The first item with a matching name decides, even if a later one
            // has the same name.
            value = Common::JsonNode(
                int64_t{item.UniqueID != 0 ? item.UniqueID : IntUtils::GetDeterministicHashCode(item.Name)});
            return true;
        }
        return false;
    });
}

}  // namespace

void AddBattleTimelineComponents(Engine::World& world) {
    AddComponents<SimTimelineController, BattleCameras, AdjustCameraToTargetBounds, LeaningCamera>(world.Classes());
    AddComponents<CameraSequencesList, DollyTrackCameraSequence, SplitScreenCameraSequence>(world.Classes());
    AddComponents<BattlePostProcessingModule, BattleBlackOverlay, BattleVFXController, TextParticle>(world.Classes());
    AddComponents<VFXAnimationSystem, VFXAnimatorSystem, VFXShaderPause, MaterialPropertyAnimation>(world.Classes());
    AddComponents<SetMaterialWorldPositionOnStart, ParticleSortingLayerOffset, SkeletonBoneFollower>(world.Classes());
    AddComponents<VFXTrajectoryController, VFXLaserController>(world.Classes());

    // A clip class has to be listed under the track on which it is used. One track can carry
    // several classes, as the tracks for effects, post-processing and skeletons do.
    Engine::TrackTable& tracks = world.Stage->Tracks;
    AddClips<SpawnVfxClipBehaviour, MoveVfxClipBehaviour, DestroyVfxClipBehaviour, PauseVFXClipBehaviour>(tracks,
                                                                                                          "VfxTrack");
    AddClips<ActivateCameraBehaviour>(tracks, "ActivateCameraTrack");
    AddClips<ShakeCameraBehaviour>(tracks, "ShakeCameraTrack");
    AddClips<EventClipBehaviour>(tracks, "EventTrack");
    AddClips<LoopClipBehaviour>(tracks, "LoopTrack");
    AddClips<WaitClipBehaviour>(tracks, "WaitTrack");
    AddClips<SoundClipBehaviour>(tracks, "SoundTrack");
    AddClips<MonsterMaterialBehaviour>(tracks, "MonsterMaterialTrack");
    AddClips<OverlayBehaviour>(tracks, "OverlayTrack");
    AddClips<PostProcessingBloomBehaviour, PostProcessingChromaticAberrationBehaviour, PostProcessingVignetteBehaviour>(
        tracks, "PostProcessingTrack");
    AddClips<SkeletonClipBehaviour, SkeletonPauseClipBehaviour, LeapClipBehaviour>(tracks, "SkeletonTrack");

    // The second argument is the prefix before the colon. With "place", a name becomes an id of
    // the kind that VFXSource keeps for its transform, and "movement" gives the ids that
    // SkeletonClipBehaviour looks up.
    AddNames<TransformReferenceTable>(world.Assets(), "place");
    AddNames<EventTypeTable>(world.Assets(), "event");
    AddNames<WaitEventTable>(world.Assets(), "wait");
    AddNames<SkeletonAnimationTypeTable>(world.Assets(), "movement");
}

}  // namespace Ostrels
