// Music and sound effects as text.
//
//     {"tempo": 92, "loop": true, "hall": 0.3, "patterns": {"A": "[d4 f#4 a4]:4 [b3 d4 f#4]:4"},
//      "parts": [{"patch": "harp", "play": "A A", "volume": 0.4, "break": "0 1 2 3 2 1", "step": 0.5}]}
//
// A note is a name and an octave, ":" and its length in beats, which later notes keep; "-" is a rest, "!" makes a note
// louder, "~" softer. "[...]" is a chord, "|" only helps the eye. "break" plays chords as single notes: numbers pick
// the chord's notes from below, going on an octave higher, and "." is a rest. "times" repeats a part, "at" is the beat
// it starts on, "transpose" moves it by half tones.
#pragma once
#include <map>
#include <string>

#include "apps/soundmaker/Synth.h"

namespace SoundMaker {

using Patches = std::map<std::string, Patch, std::less<>>;

/// False with a reason when a note, a pattern or a patch is not known.
bool TryPlayScore(const Common::JsonNode& score, const Patches& patches, Stereo& sound, std::string& error);

}  // namespace SoundMaker
