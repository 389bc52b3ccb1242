#pragma once
#include "engine/world/Event.h"
#include "engine/world/Tasks.h"
#include "framework/core/objects/MonoObject.h"
#include "framework/core/routines/Enumerator.h"

namespace Ostrels {

class Tutorial;

/// Shows a new player around, once. Stands in the menu's scene.
class TutorialController : public MonoObject {
    ENGINE_CLASS(TutorialController, MonoObject) {}

public:
    static constexpr const char* Introduction = "introduction_tutorial";

    static Engine::Event<>& OnTutorialStarted();
    static Engine::Event<>& OnTutorialFinish();

    void MonoStart() override;

private:
    Enumerator InitializeTutorial();
    void OnTutorialStopped();

    Engine::Subscription _stoppedListener;
};

}  // namespace Ostrels
