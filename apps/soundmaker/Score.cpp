/*
 * Turns a score in JSON into sound. The text of each part is read into chords, which may be
 * repeated and broken up into single notes; once all parts are known, the length of the sound is
 * fixed and the notes are played into it one by one. Hall and level are applied to the finished
 * mix. Errors in the score travel as exceptions up to TryPlayScore, which turns them into a
 * message.
 */
#include "apps/soundmaker/Score.h"

#include <algorithm>
#include <cmath>
#include <sstream>
#include <stdexcept>

namespace SoundMaker {
namespace {

struct Chord {
    std::vector<int> Pitches;  // half tones, 69 is the a of 440 Hz; none is a rest
    double Beats = 1;
    float Volume = 1;
};

// The place of a letter in the string is its distance from c in half tones, with blanks for the
// black keys: c is 0, e 4, f 5, a 9. So a4 is 9 + 12 * (4 + 1) = 69, c#4 is 61 and bb3 is 58.
int PitchOf(const std::string& name) {
    constexpr std::string_view letters = "c d ef g a b";
    const size_t letter = name.empty() ? std::string_view::npos : letters.find(name[0]);
    size_t at = 1;
    int pitch = int(letter);
    // A blank would be found in letters as well, so it is refused separately.
    if (letter == std::string_view::npos || name[0] == ' ') throw std::invalid_argument("unknown note " + name);
    if (at < name.size() && name[at] == '#') pitch++, at++;
    if (at < name.size() && name[at] == 'b') pitch--, at++;
    // Exactly one digit must be left after the letter and its signs, which limits octaves to 0 to
    // 9.
    if (at + 1 != name.size() || name[at] < '0' || name[at] > '9')
        throw std::invalid_argument("note without an octave: " + name);
    return pitch + 12 * (name[at] - '0' + 1);
}

// Words are parted by blanks, and bars are only for the eye. "[c4 e4 g4]:2 a4" gives a chord of
// three notes and a single one, both of 2 beats, because a length holds until the next one is
// given.
std::vector<Chord> ReadNotes(const std::string& text) {
    std::vector<Chord> chords;
    double beats = 1;
    std::istringstream words(text);
    std::string word;
    Chord open;
    bool isOpen = false;
    while (words >> word) {
        if (word == "|") continue;
        if (word[0] == '[') {
            open = {};
            isOpen = true;
            word.erase(0, 1);
        }
        Chord chord;
        std::string name = word;
        // The endings are taken off from the back: first the length, then the marks, then the
        // bracket. A chord's closing word is therefore written like "g4]!:2".
        if (const size_t length = name.find(':'); length != std::string::npos) {
            beats = std::stod(name.substr(length + 1));
            name.resize(length);
        }
        // Marks multiply, so "!!" is 1.35 * 1.35, about 1.82. Inside brackets they change the
        // whole chord and not one note.
        while (!name.empty() && (name.back() == '!' || name.back() == '~')) {
            (isOpen ? open : chord).Volume *= name.back() == '!' ? 1.35f : 0.7f;
            name.pop_back();
        }
        const bool closes = !name.empty() && name.back() == ']';
        if (closes) name.pop_back();
        Chord& target = isOpen ? open : chord;
        // A rest adds no pitch but still becomes a chord, so that its time passes.
        if (name != "-") target.Pitches.push_back(PitchOf(name));
        if (isOpen && !closes) continue;
        target.Beats = beats;
        chords.push_back(target);
        isOpen = false;
    }
    if (isOpen) throw std::invalid_argument("a chord without its end: " + text);
    return chords;
}

/// The chord's notes one after the other.
std::vector<Chord> Broken(const std::vector<Chord>& chords, const std::string& order, double step) {
    std::vector<std::string> picks;
    std::istringstream words(order);
    for (std::string word; words >> word;) picks.push_back(word);
    std::vector<Chord> broken;
    for (const Chord& chord : chords) {
        const int size = int(chord.Pitches.size());
        // The small margin keeps rounding errors from adding a tiny extra note at the end. The
        // count starts anew with each chord, and so does the order of picks.
        for (int i = 0; i * step < chord.Beats - 1e-6; i++) {
            const std::string& pick = picks[size_t(i) % picks.size()];
            // The last note is cut to what is left of the chord: 1 beat in steps of 0.4 gives 0.4,
            // 0.4 and 0.2.
            Chord note{{}, std::min(step, chord.Beats - i * step), chord.Volume};
            if (pick != "." && size > 0) {
                const int number = std::stoi(pick);
                // Numbers beyond the chord go on an octave higher: in a chord of 60, 64 and 67,
                // pick 3 is 60 + 12 = 72 and pick 4 is 76.
                note.Pitches = {chord.Pitches[size_t(number % size)] + 12 * (number / size)};
            }
            broken.push_back(note);
        }
    }
    return broken;
}

double BeatsOf(const std::vector<Chord>& chords) {
    double beats = 0;
    for (const Chord& chord : chords) beats += chord.Beats;
    return beats;
}

void PlayScore(const Common::JsonNode& score, const Patches& patches, Stereo& sound) {
    // Seconds per beat: a tempo of 120 gives 0.5.
    const double beat = 60 / score.GetDouble("tempo", 60);
    const bool isLoop = score.GetBool("loop");
    const Common::JsonNode* const patterns = score.Find("patterns");
    const Common::JsonNode* const parts = score.Find("parts");
    if (!parts) throw std::invalid_argument("no parts");

    // The pointers lead into the score and the patches, which the caller keeps alive during the
    // whole call.
    struct Part {
        const Common::JsonNode* Source;
        const Patch* Instrument;
        std::vector<Chord> Chords;
    };
    std::vector<Part> all;
    double beats = 0, ringing = 0;
    for (const Common::JsonNode& part : parts->Children()) {
        const auto patch = patches.find(part.GetText("patch"));
        if (patch == patches.end()) throw std::invalid_argument("unknown patch \"" + part.GetText("patch") + "\"");
        std::vector<Chord> chords;
        std::istringstream names(part.GetText("play"));
        for (std::string name; names >> name;) {
            const Common::JsonNode* const pattern = patterns ? patterns->Find(name) : nullptr;
            if (!pattern) throw std::invalid_argument("unknown pattern \"" + name + "\"");
            const std::vector<Chord> more = ReadNotes(pattern->Text());
            chords.insert(chords.end(), more.begin(), more.end());
        }
        // Notes written in the part itself replace the patterns named under "play"; the two are
        // not joined.
        if (part.Find("notes")) chords = ReadNotes(part.GetText("notes"));
        // A copy, because a vector can't insert a range of its own elements. With times at 3 it is
        // appended twice; 1 or less leaves the notes as they are.
        const std::vector<Chord> once = chords;
        for (int times = part.GetInt("times", 1); times > 1; times--)
            chords.insert(chords.end(), once.begin(), once.end());
        if (part.Find("break")) chords = Broken(chords, part.GetText("break"), part.GetDouble("step", 0.5));
        beats = std::max(beats, BeatsOf(chords) + part.GetDouble("at"));
        ringing = std::max(ringing, double(patch->second.Release));
        all.push_back({&part, &patch->second, std::move(chords)});
    }

    // Room for the last notes and the hall to fade. With a release of 0.5 s, a hall and its
    // default length that is 0.5 + 1.2 * 0.7 = 1.34 s. A loop must last exactly its beats, so it
    // gets none.
    const double tail = isLoop ? 0 : ringing + score.GetDouble("hallSeconds", 1.2) * (score.Find("hall") ? 0.7 : 0);
    sound = Stereo(size_t((beats * beat + tail) * Rate));
    uint32_t seed = 1;
    for (const Part& part : all) {
        const Common::JsonNode& source = *part.Source;
        double at = source.GetDouble("at") * beat;
        const int shift = source.GetInt("transpose");
        const double held = source.GetDouble("held", 0.95);
        for (const Chord& chord : part.Chords) {
            for (size_t i = 0; i < chord.Pitches.size(); i++) {
                // Hands are not machines.
                seed = seed * 1103515245u + 12345u;
                // Eight bits of the seed give 0 to 255, so a note is between 0 and "loose" seconds
                // late: with 0.02 and a value of 51 it is 0.004 s.
                const double late = source.GetDouble("loose", 0) * double((seed >> 16) & 255) / 255;
                // Twelve half tones double the frequency: 69 gives 440 Hz and 81 gives 880.
                const auto frequency = float(440 * std::exp2((chord.Pitches[i] + shift - 69) / 12.0));
                // Divides by the root of the number of notes, so that full chords don't drown
                // single notes: each of four plays at half the volume.
                const float share = 1 / std::sqrt(float(chord.Pitches.size()));
                Play(*part.Instrument,
                     {at + late, chord.Beats * beat * held, frequency,
                      source.GetFloat("volume", 0.5f) * chord.Volume * share, source.GetFloat("pan")},
                     sound, isLoop, seed);
            }
            // The beat moves on without the lateness, so small delays never add up.
            at += chord.Beats * beat;
        }
    }
    // The hall comes before the level, so that the level is set for the sound including its hall.
    AddHall(sound, score.GetFloat("hall"), score.GetFloat("hallSeconds", 1.2f), isLoop);
    Level(sound, score.GetFloat("level", 0.8f));
}

}  // namespace

// All parts and notes are read before sound is assigned, so a mistake in them leaves sound as it
// was. Numbers that stod or stoi can't read end up in error in the same way.
bool TryPlayScore(const Common::JsonNode& score, const Patches& patches, Stereo& sound, std::string& error) {
    try {
        PlayScore(score, patches, sound);
        return true;
    } catch (const std::exception& problem) {
        error = problem.what();
        return false;
    }
}

}  // namespace SoundMaker
