/*
 * Connects the framework's audio interface to the engine's mixer. The module registers itself with
 * the AudioController once that is ready, and both the click handlers and SceneMusic reach it
 * through that controller. A sound's name decides its bus and, for events, whether it loops.
 * Started events are remembered by path so that they can be stopped later.
 */
#include "client/device/AudioEventManager.h"

#include "engine/world/World.h"
#include "framework/core/modules/Core.h"
#include "framework/core/objects/MonoObjects.h"
#include "framework/ui/navigation/UINavigationButtons.h"
#include "framework/ui/widgets/UIButton.h"
#include "framework/ui/widgets/UIToggle.h"

namespace Ostrels {

namespace {

constexpr float FadeSeconds = 1.5f;

struct Bus {
    AudioChannel Channel;
    const char* Path;
};
constexpr Bus Buses[] = {{AudioChannel::Master, "bus:/"},
                         {AudioChannel::Music, "bus:/Music"},
                         {AudioChannel::SFX, "bus:/SFX"},
                         {AudioChannel::Ambience, "bus:/Ambience"},
                         {AudioChannel::System, "bus:/System"}};

// Looked up at each use and null while there is no world or mixer, so callers check it first.
Engine::AudioMixer* Mixer() {
    return Core::World() ? Core::World()->Audio.get() : nullptr;
}

bool IsMusic(const std::string& sound) {
    return sound.starts_with("music/");
}
// "music/town" goes to the music bus, "ui/click" to the system bus and "hit" to the effects.
const char* BusOf(const std::string& sound) {
    return IsMusic(sound) ? "bus:/Music" : sound.starts_with("ui/") ? "bus:/System" : "bus:/SFX";
}

/// Lets a button or toggle be heard.
void AddClick(IContextObject& object) {
    // The manager is looked up at the click, not when the handler is made, so a click without one
    // is silent. The handler keeps only the pointer, so the name must be a literal or live as
    // long.
    const auto play = [](const char* sound) {
        return [sound] {
            AudioController* const controller = Core::AudioController();
            if (IAudioManager* const audio = controller ? controller->AudioManager() : nullptr)
                audio->PlayOneShot(AudioEventClip(sound));
        };
    };
    if (auto* const button = dynamic_cast<UIButton*>(&object)) {
        // Decided once, when the object is added; a back component attached later does not change
        // the sound.
        const bool isBack = button->Get<UIGoBackButton>() || button->Get<UIBackArrow>();
        button->OnClick.Add(play(isBack ? "ui/back" : "ui/click"));
    } else if (auto* const toggle = dynamic_cast<UIToggle*>(&object)) {
        toggle->OnClick.Add(play("ui/tab"));
    }
}

}  // namespace

AudioEventManager::AudioEventManager() {
    for (const AudioChannel channel :
         {AudioChannel::Master, AudioChannel::Music, AudioChannel::SFX, AudioChannel::System}) {
        InitBus(channel);
    }
}

void AudioEventManager::InitBus(AudioChannel channel) {
    const auto bus = std::ranges::find(Buses, channel, &Bus::Channel);
    if (bus != std::end(Buses)) _channelBuses.emplace(channel, bus->Path);
}

std::vector<ModuleType> AudioEventManager::GetDependencies() {
    return {typeid(AudioController)};
}

void AudioEventManager::OnDependenciesReady() {
    Core::AudioController()->SetAudioManager(this);
    if (MonoObjects* const objects = Core::MonoObjects()) _buttonListener = objects->OnAddObject.Subscribe(AddClick);
}

void AudioEventManager::Dispose() {
    _buttonListener.Disconnect();
}

bool AudioEventManager::IsReady() {
    // The mixer's buses are there from the start.
    return true;
}

void AudioEventManager::Unload() {
    // The channels stay in the map with empty paths, which makes SetVolume ignore them from here
    // on.
    for (auto& [channel, path] : _channelBuses) path.clear();
    // The exchange empties the member first, and the loop works on what it held.
    for (const auto& [path, sound] : std::exchange(_eventInstances, {})) {
        if (Engine::AudioMixer* const mixer = Mixer()) mixer->Stop(sound, FadeSeconds);
    }
}

void AudioEventManager::SetVolume(AudioChannel channel, float volume) {
    const auto bus = _channelBuses.find(channel);
    // A channel that is not in the map, was unloaded or has no mixer is passed over.
    if (bus != _channelBuses.end() && !bus->second.empty() && Mixer()) Mixer()->SetBusVolume(bus->second, volume);
}

void AudioEventManager::PlayOneShot(const std::any& clip) {
    // The cast gives null for any other type, a plain string included, and nothing is played.
    const auto* const sound = std::any_cast<AudioEventClip>(&clip);
    if (sound && !sound->IsNull() && Mixer())
        Mixer()->PlayOneShot(sound->EventReference(), BusOf(sound->EventReference()));
}

void AudioEventManager::PlayEvent(const std::any& pathEvent) {
    // The argument must hold a std::string exactly; a string literal put in the any would be
    // ignored.
    const auto* const path = std::any_cast<std::string>(&pathEvent);
    Engine::AudioMixer* const mixer = Mixer();
    if (!path || !mixer) return;
    // Sounds that ended by themselves are dropped here, or the map would grow with each single
    // sound.
    std::erase_if(_eventInstances, [&](const auto& instance) { return !mixer->IsPlaying(instance.second); });
    const Engine::SoundId sound =
        IsMusic(*path) ? mixer->PlayLoop(*path, BusOf(*path), FadeSeconds) : mixer->PlayOneShot(*path, BusOf(*path));
    // One path can be there several times: two calls for "music/town" make two entries, and each
    // needs its own StopEvent.
    if (sound) _eventInstances.emplace(*path, sound);
}

void AudioEventManager::StopEvent(const std::any& pathEvent) {
    const auto* const path = std::any_cast<std::string>(&pathEvent);
    const auto instance = path ? _eventInstances.find(*path) : _eventInstances.end();
    if (instance == _eventInstances.end()) return;
    if (Engine::AudioMixer* const mixer = Mixer()) mixer->Stop(instance->second, FadeSeconds);
    _eventInstances.erase(instance);
}

void SceneMusic::Play() {
    AudioController* const controller = Core::AudioController();
    // Without a manager _isPlaying stays false, so a later call can still start the music.
    if (_isPlaying || !controller || !controller->AudioManager()) return;
    controller->AudioManager()->PlayEvent(_music);
    _isPlaying = true;
}

void SceneMusic::Stop() {
    AudioController* const controller = Core::AudioController();
    // The flag is cleared first and only a successful Play sets it, so a second Stop, or one
    // without a Play, leaves others' music of the same path alone.
    if (std::exchange(_isPlaying, false) && controller && controller->AudioManager())
        controller->AudioManager()->StopEvent(_music);
}

}  // namespace Ostrels
