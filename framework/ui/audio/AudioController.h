#pragma once
#include <any>
#include <cstdint>

#include "framework/core/modules/IModule.h"

namespace Ostrels {

enum class AudioChannel : int32_t { None = 0, Master = 1, Music = 2, SFX = 3, Ambience = 4, System = 5 };

/// What plays the game's sounds. It decides which kinds of clips and events it knows and ignores all others.
class IAudioManager {
public:
    virtual ~IAudioManager() = default;
    virtual bool IsReady() = 0;
    virtual void Unload() = 0;
    virtual void PlayOneShot(const std::any& clip) = 0;
    virtual void PlayEvent(const std::any& pathEvent) = 0;
    virtual void StopEvent(const std::any& pathEvent) = 0;
    /// Linear, 0 to 1.
    virtual void SetVolume(AudioChannel channel, float volume) = 0;
};

/// Holds what plays the sounds and gives it the volumes that the player has chosen.
class AudioController : public IModule {
public:
    /// Null until one has been set.
    IAudioManager* AudioManager() const { return _audioManager; }
    /// It belongs to the caller and must stay until this module has been disposed.
    void SetAudioManager(IAudioManager* audioManager);

    void OnCreate() override {}
    void Dispose() override;

private:
    IAudioManager* _audioManager = nullptr;
};

}  // namespace Ostrels
