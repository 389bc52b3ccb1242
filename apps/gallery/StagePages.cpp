#include "apps/gallery/StagePages.h"

#include "engine/stage/Stage.h"
#include "engine/world/Template.h"
#include "engine/world/World.h"

namespace Gallery {

using namespace Engine;

void WorldBehind::OnEnable() {
    // The world is no part of the page's canvas.
    _shown = GetWorld().Instantiate(_scene);
    if (_cover) _cover->SetActive(false);
}

void WorldBehind::OnDisable() {
    if (_shown) _shown->Destroy();
    _shown = nullptr;
    if (_cover) _cover->SetActive(true);
}

// --- Creatures

void CreaturesPage::OnStart() {
    if (_graphics.empty() || !_graphics.front()->IsValid()) return;
    for (const SkeletonMovement& movement : _graphics.front()->Skeleton().Data().Movements) {
        Button* const button = GetWorld().Instantiate(_movement, _row.Get());
        if (!button) return;
        button->Owner().SetName(movement.Name);
        button->Owner().GetInChildren<Text>()->SetText(movement.Name);
        button->OnClick().Add([this, name = movement.Name] { Play(name); });
    }
}

void CreaturesPage::Play(const std::string& movement) {
    for (const Ref<SkeletonGraphic>& graphic : _graphics) {
        if (!graphic || !graphic->IsValid()) continue;
        const bool goesOn = movement == "idle" || movement == "win" || movement == "lose";
        graphic->State().Set(0, movement, goesOn);
        if (!goesOn && movement != "faint") graphic->State().Add(0, "idle", true, movement == "leave" ? 0.5f : 0);
    }
}

// --- Stage

void Showcase::OnCreate() {
    const auto& timeline = _director->Asset();
    if (!timeline) return;
    for (size_t i = 0; i < timeline->Tracks.size(); ++i) {
        const TimelineTrack& track = timeline->Tracks[i];
        if (track.Type == "CameraTrack") _director->Bind(i, _brain.Get());
        for (const Ref<SkeletonAnimation>& creature : _creatures) {
            if (creature->GetSkeletonData() && creature->GetSkeletonData()->Name == track.Name) {
                _director->Bind(i, creature.Get());
            }
        }
    }
    _director->Play();
}

void MovementClip::OnProcess(const ClipFrame&, Object* bound) {
    auto* const creature = dynamic_cast<SkeletonAnimation*>(bound);
    if (_isDone || !creature || !creature->IsValid()) return;
    _isDone = true;
    creature->State().Set(0, _movement, false);
    creature->State().Add(0, "idle", true);
}

void EffectClip::OnProcess(const ClipFrame&, Object* bound) {
    auto* const creature = dynamic_cast<SkeletonAnimation*>(bound);
    if (_made || !creature || !creature->IsValid()) return;
    _made = creature->GetWorld().Instantiate(_effect);
    if (!_made) return;
    const SkeletonBone* const bone = creature->Skeleton().FindBone(_bone);
    const glm::vec3 place = bone ? glm::vec3(bone->WorldX, bone->WorldY, 0) : glm::vec3(0);
    constexpr float inFront = -3;
    _made->SetPosition(creature->Owner().PointToWorld(place) + glm::vec3(0, 0, inFront));
}

void EffectClip::OnPause(const ClipFrame&) {
    if (_made) _made->Destroy();
    _made = nullptr;
}

// --- Particles

void EffectRepeater::OnUpdate(float deltaTime) {
    _wait -= deltaTime;
    if (_wait > 0) return;
    _wait += _interval;
    if (_made) _made->Destroy();
    _made = GetWorld().Instantiate(_effect, &Owner());
}

// --- Effects over the picture

void EffectsPage::OnLateUpdate(float) {
    const SceneObject* const scene = _scene->Scene();
    auto* const volume = scene ? scene->GetInChildren<PostProcessingVolume>() : nullptr;
    if (!volume || !volume->Profile) return;
    PostProcessingProfile& profile = *volume->Profile;
    if (profile.Vignette) profile.Vignette->Intensity = _vignette->Value();
    if (profile.ColorAdjustments) {
        profile.ColorAdjustments->Saturation = _saturation->Value();
        profile.ColorAdjustments->Contrast = _contrast->Value();
        profile.ColorAdjustments->HueShift = _hue->Value();
    }
    if (profile.ChromaticAberration) profile.ChromaticAberration->Intensity = _aberration->Value();
    if (profile.Bloom) profile.Bloom->Intensity = _bloom->Value();
}

void AddStagePages(World& world) {
    ClassTable& classes = world.Classes();
    classes.Add<WorldBehind>();
    classes.Add<CreaturesPage>();
    classes.Add<Showcase>();
    classes.Add<EffectRepeater>();
    classes.Add<EffectsPage>();
    world.Stage->Tracks.Add<MovementClip>("CreatureTrack");
    world.Stage->Tracks.Add<EffectClip>("CreatureTrack");
}

}  // namespace Gallery
