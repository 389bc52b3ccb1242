#pragma once
#include "client/device/AudioEventManager.h"

namespace Ostrels {

/// Keeps the menu's music silent while a new player is shown around, whose film has sounds of its own.
class MenuMusicController : public MonoObject {
    ENGINE_CLASS(MenuMusicController, MonoObject) {}

public:
    void MonoOnEnable() override;

private:
    Engine::Subscription _startListener, _finishListener;
};

}  // namespace Ostrels
