// The pages with a world behind them: creatures, a stage with camera moves, particles, effects over the picture.
#pragma once
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/skeleton/SkeletonGraphic.h"
#include "engine/stage/PostProcessingVolume.h"
#include "engine/timeline/Director.h"
#include "engine/ui/Button.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "engine/world/ClassTable.h"
#include "engine/world/Template.h"
#include "engine/world/VirtualCamera.h"

namespace Engine {
class World;
}

namespace Gallery {

/// Opens a world behind its page for as long as the page shows.
class WorldBehind final : public Engine::Component {
    ENGINE_CLASS(WorldBehind, Component) {
        FIELD(_scene, Engine::Required);
        FIELD(_cover, Engine::Required);
    }

public:
    void OnEnable() override;
    void OnDisable() override;
    Engine::SceneObject* Scene() const { return _shown.Get(); }

private:
    std::shared_ptr<const Engine::Template> _scene;
    Engine::Ref<Engine::SceneObject> _cover;  // hides the world otherwise
    Engine::Ref<Engine::SceneObject> _shown;
};

/// One creature at a time, with a button for each of its movements.
class CreaturesPage final : public Engine::Component {
    ENGINE_CLASS(CreaturesPage, Component) {
        FIELD(_graphics, Engine::Required);
        FIELD(_movement, Engine::Required);
        FIELD(_row, Engine::Required);
    }

public:
    void OnStart() override;
    void Play(const std::string& movement);

private:
    std::vector<Engine::Ref<Engine::SkeletonGraphic>> _graphics;
    Engine::Prototype<Engine::Button> _movement;
    Engine::Ref<Engine::SceneObject> _row;
};

/// Plays a timeline with what stands around it.
class Showcase final : public Engine::Component {
    ENGINE_CLASS(Showcase, Component) {
        FIELD(_director, Engine::Required);
        FIELD(_brain, Engine::Required);
        FIELD(_creatures, Engine::Required);
    }

public:
    void OnCreate() override;

private:
    Engine::Ref<Engine::Director> _director;
    Engine::Ref<Engine::CameraBrain> _brain;
    std::vector<Engine::Ref<Engine::SkeletonAnimation>> _creatures;  // found by the names of the tracks
};

/// Lets a creature do something, then go back to its idle movement.
class MovementClip final : public Engine::ClipBehaviour {
    ENGINE_CLASS(MovementClip, ClipBehaviour) { FIELD(_movement, Engine::Required); }

public:
    void OnProcess(const Engine::ClipFrame& frame, Engine::Object* bound) override;
    void OnPause(const Engine::ClipFrame&) override { _isDone = false; }

private:
    std::string _movement;
    bool _isDone = false;
};

/// Makes a copy of an effect on a bone of a creature, and ends it with the clip.
class EffectClip final : public Engine::ClipBehaviour {
    ENGINE_CLASS(EffectClip, ClipBehaviour) {
        FIELD(_effect, Engine::Required);
        FIELD(_bone);
    }

public:
    void OnProcess(const Engine::ClipFrame& frame, Engine::Object* bound) override;
    void OnPause(const Engine::ClipFrame&) override;
    void OnInstanceDestroy() override { OnPause({}); }

private:
    std::shared_ptr<const Engine::Template> _effect;
    std::string _bone = "center_point";
    Engine::Ref<Engine::SceneObject> _made;
};

/// Shows an effect again and again.
class EffectRepeater final : public Engine::Component {
    ENGINE_CLASS(EffectRepeater, Component) {
        FIELD(_effect, Engine::Required);
        FIELD(_interval);
        FIELD(_wait);
    }

public:
    void OnUpdate(float deltaTime) override;

private:
    std::shared_ptr<const Engine::Template> _effect;
    float _interval = 1.6f;
    float _wait = 0;
    Engine::Ref<Engine::SceneObject> _made;
};

/// Moves the values of a post-processing volume by hand.
class EffectsPage final : public Engine::Component {
    ENGINE_CLASS(EffectsPage, Component) {
        FIELD(_scene, Engine::Required);
        FIELD(_vignette, Engine::Required);
        FIELD(_saturation, Engine::Required);
        FIELD(_contrast, Engine::Required);
        FIELD(_hue, Engine::Required);
        FIELD(_aberration, Engine::Required);
        FIELD(_bloom, Engine::Required);
    }

public:
    void OnLateUpdate(float deltaTime) override;

private:
    Engine::Ref<WorldBehind> _scene;
    Engine::Ref<Engine::Slider> _vignette, _saturation, _contrast, _hue, _aberration, _bloom;
};

void AddStagePages(Engine::World& world);

}  // namespace Gallery
