// Tutorials: stages that follow each other, each with objects that it shows. A tutorial is a template whose root is a
// `Tutorial`; the scene has one `TutorialManager` that makes and runs them.
#pragma once
#include <string>
#include <vector>

#include "engine/world/AssetCatalogue.h"
#include "engine/world/Event.h"
#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

class Tutorial : public MonoObject {
    ENGINE_CLASS(Tutorial, MonoObject) { FIELD(_stages, Engine::Required); }

public:
    struct Stage {
        ENGINE_RECORD(Stage) {
            FIELD(Name);
            FIELD(Objects);
        }

    public:
        std::string Name;
        /// Active during the stage. What the next stage shows as well goes on undisturbed.
        std::vector<Engine::Ref<Engine::SceneObject>> Objects;
    };

    /// Once, after the last stage or when it was stopped. The tutorial is about to be destroyed.
    Engine::Event<Tutorial&> OnStopped;

    /// By name; an empty one is the first. False for an unknown name.
    bool GoToStage(const std::string& name);
    /// The last stage leads to the end.
    void GoToNextStage();
    void Stop();
    const std::string& StageName() const { return _stages[_current].Name; }

private:
    void Show(size_t index);

    std::vector<Stage> _stages;
    size_t _current = 0;
    bool _stopped = false;
};

class TutorialManager : public MonoObject {
    ENGINE_CLASS(TutorialManager, MonoObject) { FIELD(_tutorials, Engine::Required); }

public:
    struct Entry {
        ENGINE_RECORD(Entry) {
            FIELD(Name);
            FIELD(Address);
        }

    public:
        std::string Name;
        std::string Address;  // of the template
    };

    /// Null in a scene without one.
    static TutorialManager* Instance();

    /// Loads what the tutorials need; ready some frames later.
    void Initialize();
    bool IsInitialized() const;
    /// Null, and told in the log, for an unknown tutorial or stage. One at a time: what runs is stopped.
    Tutorial* StartTutorial(const std::string& name, const std::string& stage = {});
    Tutorial* ActiveTutorial() const { return _active.Get(); }

    void MonoAwake() override;

private:
    std::vector<Entry> _tutorials;
    std::vector<Engine::AssetHandle> _templates;  // as the tutorials
    Engine::Ref<Tutorial> _active;
};

}  // namespace Ostrels
