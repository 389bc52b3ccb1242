/*
 * Mixes the playing voices into stereo float samples, for SDL's audio callback or, without a
 * device, for Advance, which drops the result. Both ways to play a sound end in Start, which adds
 * a voice; Render lets Mix add the voices up and removes those that have ended. The callback runs
 * on a thread of SDL's, so voices and bus volumes are touched under the lock, while bus paths stay
 * fixed after construction and are read without it. InstallAudio ties the mixer to the world's
 * files and updates.
 */
#include "engine/audio/SoundMixer.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <cmath>

#include "engine/world/AssetCatalogue.h"
#include "engine/world/Log.h"
#include "engine/world/World.h"

namespace Engine {
namespace {

/// More at once are only noise; the oldest that plays once gives way.
constexpr size_t mostVoices = 48;

}  // namespace

// The inner buses name index 0, "bus:/", as their Outer; its own stays -1, which ends the walk in
// Loudness.
SoundMixer::SoundMixer(Finder find)
    : _find(std::move(find)),
      _buses{{"bus:/"}, {"bus:/Music", 1, 0}, {"bus:/SFX", 1, 0}, {"bus:/Ambience", 1, 0}, {"bus:/System", 1, 0}} {}

SoundMixer::~SoundMixer() {
    if (_device == 0) return;
    // Closing waits for a running callback to return, so it must happen before the members that
    // Render uses are destroyed.
    SDL_CloseAudioDevice(_device);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

int SoundMixer::FindBus(std::string_view path) const {
    const auto found = std::ranges::find(_buses, path, &Bus::Path);
    return found == _buses.end() ? -1 : int(found - _buses.begin());
}

bool SoundMixer::HasBus(std::string_view bus) const {
    return FindBus(bus) >= 0;
}

void SoundMixer::SetBusVolume(std::string_view bus, float volume) {
    const int index = FindBus(bus);
    // NaN would pass through the clamp below, so it is turned away here and the old volume stays.
    if (index < 0 || !std::isfinite(volume)) return;
    const std::scoped_lock lock(_lock);
    _buses[size_t(index)].Volume = std::clamp(volume, 0.f, 1.f);
}

float SoundMixer::BusVolume(std::string_view bus) const {
    const int index = FindBus(bus);
    if (index < 0) return 0;
    const std::scoped_lock lock(_lock);
    return _buses[size_t(index)].Volume;
}

SoundId SoundMixer::Start(std::string_view address, std::string_view bus, float volume, float fadeIn, bool isLoop) {
    const int index = FindBus(bus);
    if (index < 0) return 0;
    // Looked up before the lock is taken, so that the audio thread does not wait for it.
    std::shared_ptr<const Sound> sound = _find(address);
    if (!sound) {
        // The insertion succeeds once for an address, so asking again for a missing sound adds no
        // further warning.
        if (_missing.emplace(address).second) Log::Warning("There is no sound \"" + std::string(address) + "\".");
        return 0;
    }
    const std::scoped_lock lock(_lock);
    if (_voices.size() >= mostVoices) {
        // Voices are added at the back and removal keeps their order, so the first that is no loop
        // is the oldest. If all 48 are loops, the new sound is not started.
        const auto oldest = std::ranges::find(_voices, false, &Voice::IsLoop);
        if (oldest == _voices.end()) return 0;
        _voices.erase(oldest);
    }
    Voice voice{.Id = ++_lastId, .Source = std::move(sound), .Bus = index, .Volume = volume, .IsLoop = isLoop};
    if (fadeIn > 0) {
        voice.Fade = 0;
        // A fade of 2 seconds lasts 64000 frames, which makes the step 1/64000.
        voice.FadeStep = 1 / (fadeIn * Sound::Rate);
    }
    _voices.push_back(std::move(voice));
    return _lastId;
}

SoundId SoundMixer::PlayOneShot(std::string_view sound, std::string_view bus, float volume) {
    return Start(sound, bus, volume, 0, false);
}

SoundId SoundMixer::PlayLoop(std::string_view sound, std::string_view bus, float fadeInSeconds, float volume) {
    return Start(sound, bus, volume, fadeInSeconds, true);
}

// Sets a falling fade; the voice counts as playing until Mix sees it end. With 0 seconds that
// takes 0.01 * 32000 = 320 frames. A voice that is still fading in falls from where it is and so
// ends sooner.
void SoundMixer::Stop(SoundId sound, float fadeOutSeconds) {
    const std::scoped_lock lock(_lock);
    const auto voice = std::ranges::find(_voices, sound, &Voice::Id);
    if (voice == _voices.end()) return;
    // Even a sudden end takes a moment: a cut would click.
    voice->FadeStep = -1 / (std::max(fadeOutSeconds, 0.01f) * Sound::Rate);
}

bool SoundMixer::IsPlaying(SoundId sound) const {
    const std::scoped_lock lock(_lock);
    return std::ranges::find(_voices, sound, &Voice::Id) != _voices.end();
}

float SoundMixer::Loudness(int bus) const {
    float volume = 1;
    // A bus at 0.5 inside an outer one at 0.8 gives 0.4.
    for (; bus >= 0; bus = _buses[size_t(bus)].Outer) volume *= _buses[size_t(bus)].Volume;
    return volume;
}

bool SoundMixer::Mix(Voice& voice, std::span<float> samples) const {
    const std::vector<int16_t>& source = voice.Source->Samples;
    const size_t frames = samples.size() / 2;
    // Dividing by 32768 brings 16-bit samples into -1 to 1. A new voice starts at this loudness at
    // once; later changes are spread evenly over one piece.
    const float wanted = Loudness(voice.Bus) * voice.Volume / 32768;
    if (voice.Heard < 0) voice.Heard = wanted;
    const float change = (wanted - voice.Heard) / float(std::max<size_t>(frames, 1));
    for (size_t i = 0; i < frames; i++) {
        const float volume = voice.Heard * voice.Fade;
        samples[i * 2] += float(source[voice.Position * 2]) * volume;
        samples[i * 2 + 1] += float(source[voice.Position * 2 + 1]) * volume;
        voice.Heard += change;
        if (voice.FadeStep != 0) {
            voice.Fade += voice.FadeStep;
            if (voice.Fade <= 0) return false;
            if (voice.Fade >= 1) voice.Fade = 1, voice.FadeStep = 0;
        }
        if (++voice.Position < voice.Source->Frames()) continue;
        if (!voice.IsLoop) return false;
        // A loop goes on from its start within the same piece, so there is no gap.
        voice.Position = 0;
    }
    voice.Heard = wanted;
    return true;
}

void SoundMixer::Render(std::span<float> samples) {
    std::ranges::fill(samples, 0.f);
    {
        // The lock covers the adding alone; the bending below touches nothing but the caller's
        // samples.
        const std::scoped_lock lock(_lock);
        std::erase_if(_voices, [&](Voice& voice) { return !Mix(voice, samples); });
    }
    // Where many meet, the loud is bent and not cut off.
    constexpr float straight = 0.8f;
    // A sum of 1 becomes 0.8 + 0.2 * tanh(1), about 0.95. The curve leaves 0.8 with slope 1, so it
    // joins the straight part without a kink.
    for (float& sample : samples) {
        const float size = std::abs(sample);
        if (size > straight)
            sample = std::copysign(straight + (1 - straight) * std::tanh((size - straight) / (1 - straight)), sample);
    }
}

void SoundMixer::Advance(float seconds) {
    if (_device != 0) return;
    _owed += std::max(seconds, 0.f) * Sound::Rate;
    _unheard.resize(2048);
    // Renders whole pieces of 1024 frames, 32 ms, and keeps the rest: an update of 1/60 s owes
    // about 533 frames, so the first renders nothing and the second one piece.
    for (const float piece = float(_unheard.size() / 2); _owed >= piece; _owed -= piece) Render(_unheard);
}

bool SoundMixer::TryOpenDevice(std::string& error) {
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) {
        error = SDL_GetError();
        return false;
    }
    SDL_AudioSpec wanted{};
    wanted.freq = Sound::Rate;
    wanted.format = AUDIO_F32SYS;
    wanted.channels = 2;
    wanted.samples = 512;
    wanted.userdata = this;
    wanted.callback = [](void* mixer, Uint8* bytes, int size) {
        static_cast<SoundMixer*>(mixer)->Render({reinterpret_cast<float*>(bytes), size_t(size) / sizeof(float)});
    };
    // With no changes allowed, SDL converts for the hardware and the callback gets the format
    // asked for.
    _device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (_device == 0) {
        error = SDL_GetError();
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        return false;
    }
    // SDL opens a device paused.
    SDL_PauseAudioDevice(_device, 0);
    return true;
}

void SoundMixer::SetPaused(bool paused) {
    if (_device != 0) SDL_PauseAudioDevice(_device, paused);
}

void InstallAudio(World& world, bool isAudible) {
    AssetCatalogue& assets = world.Assets();
    assets.AddFiles<Sound>("audio", "audio", {".wav"}, [](const std::filesystem::path& file) {
        std::string error;
        std::shared_ptr<const Sound> sound = Sound::TryRead(file, error);
        if (!sound) Log::Error(error);
        return sound;
    });
    if (char* const program = SDL_GetBasePath()) {
        // SDL's path ends in a separator: the first parent_path drops that, the second the
        // program's folder. A program in /game/bin/ looks in /game/content.
        const std::filesystem::path played = std::filesystem::path(program).parent_path().parent_path() / "content";
        SDL_free(program);
        std::error_code failure;
        if (std::filesystem::is_directory(played / "audio", failure)) assets.AddFolder(played);
    }
    // Holds a reference to the catalogue, which must therefore outlive the calls made to the
    // mixer.
    auto mixer = std::make_shared<SoundMixer>([&assets](std::string_view address) {
        constexpr std::string_view kind = "audio:";
        if (address.starts_with(kind)) address.remove_prefix(kind.size());
        return assets.Find<Sound>(address);
    });
    std::string error;
    if (isAudible && !mixer->TryOpenDevice(error)) Log::Warning("The game is silent: " + error);
    world.Audio = mixer;
    world.AddSystem(Phase::Update, [&world, mixer] { mixer->Advance(world.Clock.UnscaledDeltaTime()); });
}

}  // namespace Engine
