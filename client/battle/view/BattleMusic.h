#pragma once
#include <string>

#include "engine/audio/AudioMixer.h"
#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

/// The music of a battle, from the scene's start to the end of the match.
class BattleMusic : public MonoObject {
    ENGINE_CLASS(BattleMusic, MonoObject) {
        FIELD(_sound, Engine::Required);
        FIELD(_bus);
        FIELD(_fadeSeconds);
    }

public:
    void MonoStart() override;
    void MonoDestroy() override { Stop(); }

private:
    void Stop();

    std::string _sound;  // address of the piece
    std::string _bus = "bus:/Music";
    float _fadeSeconds = 2;
    Engine::SoundId _playing = 0;
    Engine::Subscription _endListener;
};

}  // namespace Ostrels
