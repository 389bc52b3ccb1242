#pragma once
#include <any>
#include <map>
#include <string>

#include "engine/audio/AudioMixer.h"
#include "engine/world/ClassInfo.h"
#include "engine/world/Event.h"
#include "framework/core/modules/IModule.h"
#include "framework/core/objects/MonoObject.h"
#include "framework/ui/audio/AudioController.h"

namespace Ostrels {

/// Names a sound in a template: "ui/click".
class AudioEventClip {
    ENGINE_RECORD(AudioEventClip) { FIELD(_eventReference); }

public:
    AudioEventClip() = default;
    explicit AudioEventClip(std::string reference) : _eventReference(std::move(reference)) {}
    const std::string& EventReference() const { return _eventReference; }
    bool IsNull() const { return _eventReference.empty(); }

private:
    std::string _eventReference;
};

/// Plays the game's sounds on the engine's mixer. Single sounds are AudioEventClips; events are addresses as strings,
/// and those below "music/" play until they are stopped. Every button clicks.
class AudioEventManager : public IModule, public IAudioManager {
public:
    AudioEventManager();

    bool IsReady() override;
    void Unload() override;
    void PlayOneShot(const std::any& clip) override;
    void PlayEvent(const std::any& pathEvent) override;
    /// Fades out what was started first of those that still play.
    void StopEvent(const std::any& pathEvent) override;
    void SetVolume(AudioChannel channel, float volume) override;

    void OnCreate() override {}
    void Dispose() override;
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override;

private:
    void InitBus(AudioChannel channel);

    std::map<AudioChannel, std::string> _channelBuses;  // path; empty once unloaded
    std::multimap<std::string, Engine::SoundId> _eventInstances;
    Engine::Subscription _buttonListener;
};

/// Plays a piece of music for as long as its object is there.
class SceneMusic : public MonoObject {
    ENGINE_CLASS(SceneMusic, MonoObject) { FIELD(_music, Engine::Required); }

public:
    void Play();
    void Stop();

    void MonoStart() override { Play(); }
    void MonoDestroy() override { Stop(); }

private:
    std::string _music;
    bool _isPlaying = false;
};

}  // namespace Ostrels
