/*
 * Stores the audio manager it is given and at once passes it the volumes from the world's
 * preferences, so the world must exist by then.
 */
#include "framework/ui/audio/AudioController.h"

#include <utility>

#include "engine/world/World.h"
#include "framework/core/modules/Core.h"

namespace Ostrels {

void AudioController::SetAudioManager(IAudioManager* audioManager) {
    _audioManager = audioManager;
    if (!audioManager) return;
    const Engine::Preferences& chosen = Core::World()->Preferences;
    const auto volume = [&chosen](const char* key, const char* mute) {
        // A mute flag of 1 wins over the stored volume, which is left unchanged.
        return mute && chosen.GetInt(mute) == 1 ? 0 : chosen.GetFloat(key, 1);
    };
    if (chosen.Has("UserVolume")) audioManager->SetVolume(AudioChannel::Master, 1);
    audioManager->SetVolume(AudioChannel::SFX, volume("UserVolumeVfx", "MuteVfx"));
    audioManager->SetVolume(AudioChannel::Music, volume("UserVolumeMusic", "MuteMusic"));
    audioManager->SetVolume(AudioChannel::System, volume("UserVolumeSystem", nullptr));
}

void AudioController::Dispose() {
    // The member is cleared before Unload runs, so AudioManager already answers null during the
    // unloading.
    if (IAudioManager* const former = std::exchange(_audioManager, nullptr)) former->Unload();
}

}  // namespace Ostrels
