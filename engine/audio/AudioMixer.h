// What the game asks of whoever makes its sound; the world's `Audio` is the one that does.
#pragma once
#include <cstdint>
#include <string_view>

namespace Engine {

/// A sound that was started; 0 is none. Ids are not used again, so that one whose sound has ended names nothing.
using SoundId = uint64_t;

/// Sounds play on buses. A bus has a path, "bus:/Music"; what is below it in the path is mixed through it, and
/// everything through "bus:/". Sounds are named by the address of their file among the assets, "audio:hub/theme".
/// Main thread only; unknown buses, addresses and ids are ignored.
class AudioMixer {
public:
    virtual ~AudioMixer() = default;

    virtual bool HasBus(std::string_view bus) const = 0;
    /// Linear, 0 to 1.
    virtual void SetBusVolume(std::string_view bus, float volume) = 0;
    virtual float BusVolume(std::string_view bus) const = 0;

    /// Plays to its end once.
    virtual SoundId PlayOneShot(std::string_view sound, std::string_view bus, float volume = 1) = 0;
    /// Plays over and over until it is stopped.
    virtual SoundId PlayLoop(std::string_view sound, std::string_view bus, float fadeInSeconds = 0,
                             float volume = 1) = 0;
    virtual void Stop(SoundId sound, float fadeOutSeconds = 0) = 0;
    virtual bool IsPlaying(SoundId sound) const = 0;

    /// Silent while the program is in the background.
    virtual void SetPaused(bool paused) = 0;
};

}  // namespace Engine
