/*
 * Starts a looping sound with the object and fades it out at the end of the match or on
 * destruction, whichever comes first.
 */
#include "client/battle/view/BattleMusic.h"

#include "client/GameCore.h"
#include "client/match/session/BattleSimulation.h"
#include "engine/world/World.h"

namespace Ostrels {

void BattleMusic::MonoStart() {
    if (Engine::AudioMixer* mixer = GetWorld().Audio.get()) _playing = mixer->PlayLoop(_sound, _bus, _fadeSeconds);
    if (BattleSimulation* battle = GameCore::BattleSimulation())
        _endListener = battle->OnGameEnd.Subscribe([this](const EventOnGameEnd&) { Stop(); });
}

// Zeroing the handle as it is passed on makes a second call do nothing.
void BattleMusic::Stop() {
    if (Engine::AudioMixer* mixer = GetWorld().Audio.get(); mixer && _playing)
        mixer->Stop(std::exchange(_playing, 0), _fadeSeconds);
}

}  // namespace Ostrels
