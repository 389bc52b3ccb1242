#pragma once
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <span>
#include <string>
#include <unordered_set>
#include <vector>

#include "engine/audio/AudioMixer.h"
#include "engine/audio/Sound.h"

namespace Engine {

class World;

/// Mixes the sounds that play. Without a device their time passes all the same, so that a game without one behaves as
/// if it were heard.
class SoundMixer final : public AudioMixer {
public:
    using Finder = std::function<std::shared_ptr<const Sound>(std::string_view address)>;

    explicit SoundMixer(Finder find);
    ~SoundMixer() override;

    bool HasBus(std::string_view bus) const override;
    void SetBusVolume(std::string_view bus, float volume) override;
    float BusVolume(std::string_view bus) const override;
    SoundId PlayOneShot(std::string_view sound, std::string_view bus, float volume = 1) override;
    SoundId PlayLoop(std::string_view sound, std::string_view bus, float fadeInSeconds = 0, float volume = 1) override;
    void Stop(SoundId sound, float fadeOutSeconds = 0) override;
    bool IsPlaying(SoundId sound) const override;
    void SetPaused(bool paused) override;

    /// Sends the mix to the system's loudspeakers from now on. False with a reason when there are none.
    bool TryOpenDevice(std::string& error);

    /// The next piece of the mix, two channels behind each other. Any thread.
    void Render(std::span<float> samples);
    /// Lets time pass where no device takes the mix.
    void Advance(float seconds);

private:
    struct Bus {
        std::string Path;
        float Volume = 1;
        int Outer = -1;
    };
    struct Voice {
        SoundId Id;
        std::shared_ptr<const Sound> Source;
        size_t Position = 0;
        int Bus = 0;
        float Volume = 1;
        // From 0 to 1; the step is for one frame of sound. One that fades out ends at 0.
        float Fade = 1, FadeStep = 0;
        float Heard = -1;  // the loudness of the last piece, so that changes do not click
        bool IsLoop = false;
    };

    int FindBus(std::string_view path) const;
    SoundId Start(std::string_view address, std::string_view bus, float volume, float fadeIn, bool isLoop);
    float Loudness(int bus) const;
    /// Adds a voice to the mix; false when it has ended.
    bool Mix(Voice& voice, std::span<float> samples) const;

    Finder _find;
    std::vector<Bus> _buses;
    mutable std::mutex _lock;  // guards all below and the buses' volumes
    std::vector<Voice> _voices;
    SoundId _lastId = 0;
    std::vector<float> _unheard;
    float _owed = 0;  // frames of sound that Advance has not played yet
    std::unordered_set<std::string> _missing;
    uint32_t _device = 0;
};

/// Gives the world its sounds: the files below "audio" in its content folders and beside the program, where the build
/// puts what it has played from the scores. With `isAudible` they are heard, where the machine can.
void InstallAudio(World& world, bool isAudible);

}  // namespace Engine
