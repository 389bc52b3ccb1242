#include "client/menu/hub/MenuMusicController.h"

#include "client/menu/tutorial/TutorialController.h"

namespace Ostrels {

void MenuMusicController::MonoOnEnable() {
    const auto listen = [this](Engine::Event<>& event, void (SceneMusic::*action)()) {
        return event.Subscribe([this, action] {
            if (auto* const music = Get<SceneMusic>()) (music->*action)();
        });
    };
    _startListener = listen(TutorialController::OnTutorialStarted(), &SceneMusic::Stop);
    _finishListener = listen(TutorialController::OnTutorialFinish(), &SceneMusic::Play);
}

}  // namespace Ostrels
