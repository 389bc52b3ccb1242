/*
 * Builds sound by adding up samples: Patch::TryRead turns JSON into an instrument, and each call
 * of Play mixes one note into a Stereo buffer whose length is fixed beforehand. Within a note
 * every frame goes from the oscillators and the noise through a low pass, an optional high pass
 * and the envelope. AddHall and Level work on the whole mix, so they belong after the last note.
 * Level goes last, because the echoes change where the loudest place is.
 */
#include "apps/soundmaker/Synth.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

namespace SoundMaker {
namespace {

constexpr double turn = 2 * std::numbers::pi;

/// One cycle goes from 0 to 1.
float Wave(Patch::Shape shape, double phase) {
    phase -= std::floor(phase);
    const auto t = float(phase);
    switch (shape) {
        case Patch::Shape::Sine:
            return std::sin(float(turn) * t);
        case Patch::Shape::Triangle:
            return t < 0.5f ? 4 * t - 1 : 3 - 4 * t;
        case Patch::Shape::Saw:
            return 2 * t - 1;
        default:
            return t < 0.5f ? 1.f : -1.f;
    }
}

/// Takes the step out of saws and squares where they jump, so that high notes do not rattle.
float Smoothing(double phase, double step) {
    // Only phases within one step of the jump are changed. For a saw right after its jump t is 0
    // and the result -1, so -1 - (-1) gives 0; right before the jump 1 - 1 gives 0 as well, and
    // both sides meet. A step of 0 passes neither test, so nothing is divided by it.
    phase -= std::floor(phase);
    if (phase < step) {
        const double t = phase / step;
        return float(t + t - t * t - 1);
    }
    if (phase > 1 - step) {
        const double t = (phase - 1) / step;
        return float(t * t + t + t + 1);
    }
    return 0;
}

float Voice(const Patch::Oscillator& oscillator, double phase, double step) {
    float value = Wave(oscillator.Form, phase);
    if (oscillator.Form == Patch::Shape::Saw) value -= Smoothing(phase, step);
    // A square jumps up at phase 0 and down at 0.5, so the second correction is taken half a cycle
    // away and with the opposite sign.
    if (oscillator.Form == Patch::Shape::Square) value += Smoothing(phase, step) - Smoothing(phase + 0.5, step);
    return value * oscillator.Level;
}

// After `length` the note fades from the level it had reached by then, even if it was still in its
// attack: with an attack of 0.1 and a length of 0.05 the fade starts at 0.5. Halfway through the
// release a quarter of that level is left.
float Envelope(const Patch& patch, double time, double length) {
    const auto held = [&](double t) {
        if (t < patch.Attack) return float(t / patch.Attack);
        return patch.Sustain + (1 - patch.Sustain) * float(std::exp(-(t - patch.Attack) * 4 / patch.Decay));
    };
    if (time < length) return held(time);
    const double gone = (time - length) / patch.Release;
    return gone >= 1 ? 0 : held(length) * float((1 - gone) * (1 - gone));
}

}  // namespace

// Writes into the patch it is given, so fields that the JSON leaves out keep their values. It
// stops at the first unknown name, and what was read before that stays in the patch.
bool Patch::TryRead(const Common::JsonNode& node, Patch& patch, std::string& error) {
    const std::pair<const char*, float Patch::*> fields[] = {
        {"attack", &Patch::Attack},           {"decay", &Patch::Decay},
        {"sustain", &Patch::Sustain},         {"release", &Patch::Release},
        {"bendRatio", &Patch::BendRatio},     {"bendDepth", &Patch::BendDepth},
        {"bendDecay", &Patch::BendDecay},     {"noise", &Patch::Noise},
        {"cutoff", &Patch::Cutoff},           {"resonance", &Patch::Resonance},
        {"cutoffSweep", &Patch::CutoffSweep}, {"cutoffDecay", &Patch::CutoffDecay},
        {"highPass", &Patch::HighPass},       {"slide", &Patch::Slide},
        {"slideTime", &Patch::SlideTime},     {"vibrato", &Patch::Vibrato},
        {"vibratoRate", &Patch::VibratoRate}};
    constexpr std::pair<const char*, Shape> shapes[] = {
        {"sine", Shape::Sine}, {"triangle", Shape::Triangle}, {"saw", Shape::Saw}, {"square", Shape::Square}};
    for (size_t i = 0; i < node.Count(); i++) {
        const std::string& key = node.Keys()[i];
        const Common::JsonNode& value = node.Children()[i];
        if (key == "waves") {
            // ["saw", ratio, level, detune]
            for (const Common::JsonNode& wave : value.Children()) {
                const auto part = [&wave](size_t n, float fallback) {
                    return n < wave.Count() ? wave.Children()[n].Float() : fallback;
                };
                const std::string name = wave.Count() ? wave.Children()[0].Text() : "";
                const auto shape = std::ranges::find(shapes, name, [](const auto& entry) { return entry.first; });
                if (shape == std::end(shapes)) {
                    error = "unknown wave \"" + name + "\"";
                    return false;
                }
                // The JSON puts the level before the detune and the struct has them the other way
                // round, hence 3 before 2. ["saw", 2] becomes ratio 2, detune 0, level 1.
                patch.Oscillators.push_back({shape->second, part(1, 1), part(3, 0), part(2, 1)});
            }
            continue;
        }
        const auto field = std::ranges::find(fields, key, [](const auto& entry) { return entry.first; });
        if (field == std::end(fields)) {
            error = "unknown field \"" + key + "\"";
            return false;
        }
        patch.*field->second = value.Float();
    }
    // Envelope divides by both, so a 0 from the JSON must not reach it.
    patch.Decay = std::max(patch.Decay, 0.001f);
    patch.Release = std::max(patch.Release, 0.002f);
    return true;
}

void Play(const Patch& patch, const Note& note, Stereo& sound, bool isLoop, uint32_t seed) {
    const size_t frames = sound.Frames();
    if (frames == 0) return;
    const auto first = size_t(note.Start * Rate);
    const auto count = size_t((note.Length + patch.Release) * Rate);
    // The squares of both sides add up to the square of Volume, so a note is equally strong
    // wherever it sits; in the middle each side gets 0.71 of it. Pan has to stay within -1 and 1,
    // or one root is taken of a negative number.
    const float right = std::sqrt(0.5f * (1 + note.Pan)) * note.Volume;
    const float left = std::sqrt(0.5f * (1 - note.Pan)) * note.Volume;

    std::vector<double> phases(patch.Oscillators.size());
    for (size_t i = 0; i < phases.size(); i++) phases[i] = 0.25 * double(i);
    double bend = 0;
    uint32_t random = seed * 2654435761u + 1;
    // Two steps of a state-variable filter for each frame keep it steady up to high frequencies.
    float low = 0, band = 0, slow = 0;
    for (size_t n = 0; n < count; n++) {
        const size_t frame = first + n;
        if (frame >= frames && !isLoop) return;
        const double time = double(n) / Rate;
        double semitones = patch.Slide * std::exp(-time * 4 / patch.SlideTime);
        if (patch.Vibrato > 0) {
            const double grown = std::min(time / 0.4, 1.0);
            semitones += patch.Vibrato * grown * std::sin(turn * patch.VibratoRate * time);
        }
        const double frequency = note.Frequency * std::exp2(semitones / 12);
        double shift = 0;
        if (patch.BendDepth > 0) {
            bend += frequency * patch.BendRatio / Rate;
            shift = patch.BendDepth * std::exp(-time * 4 / patch.BendDecay) * std::sin(turn * bend) / turn;
        }
        float value = 0;
        for (size_t i = 0; i < phases.size(); i++) {
            const Patch::Oscillator& oscillator = patch.Oscillators[i];
            const double step = frequency * oscillator.Ratio * std::exp2(oscillator.Detune / 1200) / Rate;
            phases[i] += step;
            // A step of 0.5 or more is a tone at or above half the sample rate, 16000 Hz, which
            // would fold back as a wrong lower one, so it stays silent. The cap of 0.25 keeps the
            // two corrections of a square from overlapping.
            if (step < 0.5) value += Voice(oscillator, phases[i] + shift, std::min(step, 0.25));
        }
        if (patch.Noise > 0) {
            random = random * 1664525u + 1013904223u;
            value += patch.Noise * (float(random >> 8) / 8388608.f - 1);
        }
        const double open = patch.Cutoff * std::exp2(patch.CutoffSweep * std::exp(-time * 4 / patch.CutoffDecay));
        // The cutoff ends at 9600 Hz, so the default of 16000 works like 9600. The divisor has
        // Rate * 2 because the filter runs twice for each frame.
        const float f = 2 * std::sin(float(std::numbers::pi * std::clamp(open, 20.0, Rate * 0.3) / (Rate * 2)));
        const float damping = 2 * (1 - std::clamp(patch.Resonance, 0.f, 0.97f));
        for (int half = 0; half < 2; half++) {
            low += f * band;
            band += f * (value - low - damping * band);
        }
        value = low;
        if (patch.HighPass > 0) {
            slow += (value - slow) * std::min(1.f, float(turn) * patch.HighPass / Rate);
            value -= slow;
        }
        value *= Envelope(patch, time, note.Length);
        // In a loop of 1000 frames, frame 1003 lands on 3. Without a loop the note has ended
        // before the modulo could change anything.
        sound.Left[frame % frames] += value * left;
        sound.Right[frame % frames] += value * right;
    }
}

void AddHall(Stereo& sound, float amount, float seconds, bool isLoop) {
    if (amount <= 0 || sound.Frames() == 0) return;
    // Eight echoes feed each other; their lengths share no factor, so that no tone stands out.
    constexpr std::array<int, 8> lengths{1117, 1361, 1559, 1777, 1999, 2203, 2459, 2719};
    std::array<std::vector<float>, 8> lines;
    std::array<float, 8> back{}, dull{};
    std::array<size_t, 8> at{};
    for (size_t i = 0; i < 8; i++) {
        lines[i].resize(size_t(lengths[i]));
        // Scaled by its length, each line falls to a thousandth after `seconds`. For 2 seconds the
        // shortest keeps 0.89 in each round and the longest 0.75.
        back[i] = std::pow(0.001f, float(lengths[i]) / (seconds * Rate));
    }
    const Stereo dry = sound;
    // A loop is heard twice, so that its start carries the echo of its end.
    for (int pass = isLoop ? 0 : 1; pass < 2; pass++)
        for (size_t n = 0; n < dry.Frames(); n++) {
            std::array<float, 8> out;
            float sum = 0;
            for (size_t i = 0; i < 8; i++) {
                dull[i] += (lines[i][at[i]] - dull[i]) * 0.55f;
                out[i] = dull[i];
                sum += out[i];
            }
            for (size_t i = 0; i < 8; i++) {
                const float in = i % 2 == 0 ? dry.Left[n] : dry.Right[n];
                // Taking a quarter of the sum from each of the eight lines mixes them without
                // changing their total energy, so it is only `back` and `dull` that let the hall
                // die away. Eight outputs of 1 have the sum 8 and return as -1 each, before
                // `back`.
                lines[i][at[i]] = in * 0.3f + (out[i] - sum * 0.25f) * back[i];
                at[i] = (at[i] + 1) % lines[i].size();
            }
            if (pass == 0) continue;
            sound.Left[n] += amount * (out[0] + out[2] - out[4] + out[6]);
            sound.Right[n] += amount * (out[1] - out[3] + out[5] + out[7]);
        }
}

void Level(Stereo& sound, float peak) {
    float loudest = 0;
    double power = 0;
    for (const std::vector<float>* side : {&sound.Left, &sound.Right})
        for (const float value : *side) {
            loudest = std::max(loudest, std::abs(value));
            power += double(value) * value;
        }
    if (loudest <= 0) return;
    // A short peak may lie up to three times above the average loudness before it is bent.
    const auto average = float(std::sqrt(power / double(2 * sound.Frames())));
    const float ceiling = std::min(loudest, average * 5);
    for (std::vector<float>* side : {&sound.Left, &sound.Right})
        for (float& value : *side) value = std::tanh(value / ceiling * 1.1f) / std::tanh(1.1f) * peak;
    // Samples above the ceiling come out above `peak`, by up to 1 / tanh(1.1), about 1.25 times.
    // So the result is measured again and scaled to meet `peak` exactly.
    loudest = 0;
    for (const std::vector<float>* side : {&sound.Left, &sound.Right})
        for (const float value : *side) loudest = std::max(loudest, std::abs(value));
    for (std::vector<float>* side : {&sound.Left, &sound.Right})
        for (float& value : *side) value *= peak / loudest;
}

}  // namespace SoundMaker
