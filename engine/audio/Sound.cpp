/*
 * Turns the bytes of a WAV file into the stereo samples that the mixer plays. TryRead walks the
 * file's parts in order, checks the format when it meets it and returns at the first part that
 * holds samples; parts with other names are skipped. Failures go through one lambda that sets the
 * reason.
 */
#include "engine/audio/Sound.h"

#include <algorithm>
#include <cstring>

#include "engine/world/Files.h"

namespace Engine {
namespace {

template <class T>
T Read(const std::string& bytes, size_t at) {
    T value;
    // Copied rather than cast, because the number may lie at an address unfit for T. The caller
    // checks that the bytes are there.
    std::memcpy(&value, bytes.data() + at, sizeof value);
    return value;
}

}  // namespace

std::shared_ptr<const Sound> Sound::TryRead(const std::filesystem::path& file, std::string& error) {
    const auto fail = [&](const std::string& reason) {
        error = file.string() + ": " + reason;
        return nullptr;
    };
    std::string bytes;
    if (!TryReadFile(file, bytes)) return fail("cannot be read");
    constexpr size_t head = 12, partHead = 8, formatSize = 16;
    if (bytes.size() < head || bytes.compare(0, 4, "RIFF") != 0 || bytes.compare(8, 4, "WAVE") != 0)
        return fail("is no WAV file");

    int channels = 0;
    for (size_t at = head; at + partHead <= bytes.size();) {
        const std::string name = bytes.substr(at, 4);
        const size_t size = Read<uint32_t>(bytes, at + 4);
        at += partHead;
        // By the loop's condition the position is still within the file here, so the difference
        // cannot wrap below zero.
        if (size > bytes.size() - at) return fail("ends too early");
        if (name == "fmt ") {
            constexpr int wholeNumbers = 1;
            if (size < formatSize || Read<uint16_t>(bytes, at) != wholeNumbers) return fail("is compressed");
            channels = Read<uint16_t>(bytes, at + 2);
            if (channels < 1 || channels > 2 || Read<uint32_t>(bytes, at + 4) != uint32_t(Rate) ||
                Read<uint16_t>(bytes, at + 14) != 16)
                return fail("must have one or two channels of 16 bits and " + std::to_string(Rate) + " Hz");
        } else if (name == "data") {
            if (channels == 0) return fail("has its sound before its format");
            // A frame is 16 bits for each channel: 400 bytes are 100 frames in two channels and
            // 200 in one.
            const size_t frames = size / 2 / size_t(channels);
            if (frames == 0) return fail("is empty");
            auto sound = std::make_shared<Sound>();
            sound->Samples.resize(frames * 2);
            if (channels == 2) {
                std::memcpy(sound->Samples.data(), bytes.data() + at, frames * 4);
            } else {
                for (size_t i = 0; i < frames; i++)
                    sound->Samples[i * 2] = sound->Samples[i * 2 + 1] = Read<int16_t>(bytes, at + i * 2);
            }
            return sound;
        }
        // Parts start at even offsets, so one of 5 bytes is followed by a filler byte.
        at += size + size % 2;
    }
    return fail("holds no sound");
}

}  // namespace Engine
