// Instruments made of a few oscillators, noise, a filter and envelopes.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "common/json/JsonNode.h"

namespace SoundMaker {

inline constexpr int Rate = 32000;

/// Two channels, one behind the other.
struct Stereo {
    std::vector<float> Left, Right;

    explicit Stereo(size_t frames = 0) : Left(frames), Right(frames) {}
    size_t Frames() const { return Left.size(); }
};

struct Patch {
    enum class Shape { Sine, Triangle, Saw, Square };
    struct Oscillator {
        Shape Form = Shape::Sine;
        float Ratio = 1;   // to the note's frequency
        float Detune = 0;  // cents; a second one with the opposite sign makes it wide
        float Level = 1;
    };
    std::vector<Oscillator> Oscillators;
    float Attack = 0.005f, Decay = 0.2f, Sustain = 0.5f, Release = 0.2f;  // seconds, and a level
    // One sine bends all oscillators: bells and plucked strings.
    float BendRatio = 0, BendDepth = 0, BendDecay = 0.2f;
    float Noise = 0;
    // Low pass in Hz, opened by so many octaves at the start of a note.
    float Cutoff = 16000, Resonance = 0.2f, CutoffSweep = 0, CutoffDecay = 0.1f;
    float HighPass = 0;
    // The note starts so many semitones off.
    float Slide = 0, SlideTime = 0.05f;
    float Vibrato = 0, VibratoRate = 5;  // semitones, Hz

    /// False with a reason for a field that does not exist.
    static bool TryRead(const Common::JsonNode& node, Patch& patch, std::string& error);
};

struct Note {
    double Start = 0, Length = 0;  // seconds
    float Frequency = 440;
    float Volume = 1;
    float Pan = 0;  // -1 left to 1 right
};

/// Adds the note to the sound. What rings on beyond the end of a loop is heard at its start.
void Play(const Patch& patch, const Note& note, Stereo& sound, bool isLoop, uint32_t seed);

/// A hall: `amount` of the sound comes back from its walls for about so many seconds.
void AddHall(Stereo& sound, float amount, float seconds, bool isLoop);

/// Brings the loudest place to `peak`, bending what sticks out far.
void Level(Stereo& sound, float peak);

}  // namespace SoundMaker
