// Plays the game's scores into sound files: soundmaker SCORES-FOLDER OUTPUT-FOLDER
//
// "patches.json" holds the instruments; every other file is a piece of music or, with "sounds", many short scores.
#include <algorithm>
#include <cmath>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <iostream>

#include "apps/soundmaker/Score.h"
#include "common/json/JsonFile.h"

using namespace SoundMaker;
namespace fs = std::filesystem;

namespace {

// Left and right samples alternate, 16 bits each. Clamping comes before the conversion because a
// value beyond 1 would not fit int16_t; 1 becomes 32767 and -1 becomes -32767.
bool TryWriteWave(const fs::path& file, const Stereo& sound) {
    std::vector<int16_t> samples;
    samples.reserve(sound.Frames() * 2);
    for (size_t i = 0; i < sound.Frames(); i++)
        for (const float value : {sound.Left[i], sound.Right[i]})
            samples.push_back(int16_t(std::lrint(std::clamp(value, -1.f, 1.f) * 32767)));
    const auto bytes = uint32_t(samples.size() * 2);
    char head[44];
    // The type of the value decides how many bytes are written, so the casts below are part of the
    // format. The bytes keep the machine's own order, which has to be little-endian for a RIFF
    // file.
    const auto put = [&head](size_t at, const auto& value) { std::memcpy(head + at, &value, sizeof value); };
    std::memcpy(head, "RIFF....WAVEfmt ", 16);
    std::memcpy(head + 36, "data", 4);
    // This size leaves out the first eight bytes of the file: 44 - 8 = 36, plus the samples. Ten
    // frames have 40 bytes of samples and give 76.
    put(4, bytes + 36);
    put(16, uint32_t(16));
    put(20, uint16_t(1));
    put(22, uint16_t(2));
    put(24, uint32_t(Rate));
    put(28, uint32_t(Rate * 4));
    put(32, uint16_t(4));
    put(34, uint16_t(16));
    put(40, bytes);
    fs::create_directories(file.parent_path());
    std::ofstream out(file, std::ios::binary);
    out.write(head, sizeof head);
    out.write(reinterpret_cast<const char*>(samples.data()), bytes);
    return bool(out);
}

bool TryRead(const fs::path& file, Common::JsonNode& node) {
    std::string error;
    if (Common::TryReadJsonFile(file, node, error)) return true;
    std::cerr << error << "\n";
    return false;
}

}  // namespace

// Returns 2 for a wrong call and 1 when something failed. An unreadable patches.json ends the run
// at once, while a bad patch or score is reported and the others are still made.
int main(int count, char** arguments) {
    if (count != 3) {
        std::cerr << "Plays the game's scores into sound files: soundmaker SCORES-FOLDER OUTPUT-FOLDER\n";
        return 2;
    }
    const fs::path scores = arguments[1], output = arguments[2];
    bool isGood = true;
    const auto fail = [&isGood](const std::string& where, const std::string& reason) {
        std::cerr << where << ": " << reason << "\n";
        isGood = false;
    };

    Patches patches;
    Common::JsonNode instruments;
    if (!TryRead(scores / "patches.json", instruments)) return 1;
    std::string error;
    for (size_t i = 0; i < instruments.Count(); i++) {
        const std::string& name = instruments.Keys()[i];
        // The entry is made before it is read, so a patch with an unknown field stays in the map
        // with what was read up to there, and scores can still find its name.
        if (!Patch::TryRead(instruments.Children()[i], patches[name], error)) fail("patches.json, " + name, error);
    }
    const auto play = [&](const std::string& name, const Common::JsonNode& score) {
        Stereo sound;
        if (!TryPlayScore(score, patches, sound, error))
            fail(name, error);
        else if (!TryWriteWave(output / (name + ".wav"), sound))
            fail(name, "cannot be written to " + output.string());
    };
    for (const fs::directory_entry& entry : fs::directory_iterator(scores)) {
        if (entry.path().extension() != ".json" || entry.path().filename() == "patches.json") continue;
        Common::JsonNode score;
        if (!TryRead(entry.path(), score)) {
            isGood = false;
            continue;
        }
        const Common::JsonNode* const sounds = score.Find("sounds");
        if (!sounds) {
            play("music/" + entry.path().stem().string(), score);
            continue;
        }
        for (size_t i = 0; i < sounds->Count(); i++) play(sounds->Keys()[i], sounds->Children()[i]);
    }
    return isGood ? 0 : 1;
}
