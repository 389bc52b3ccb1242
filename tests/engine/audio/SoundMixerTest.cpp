/*
 * Checks the mixer without a sound device: each mixer gets a function that makes constant sounds,
 * and rendering a stretch of time leaves a last sample that shows the summed volume. Time moves in
 * a mixer only through Render or Advance, so each check depends on the steps before it. The last
 * test writes small WAV files byte by byte and damages them, to see that reading them fails with a
 * reason.
 */
#include "engine/audio/SoundMixer.h"

#include <gtest/gtest.h>

#include <cstring>
#include <filesystem>
#include <fstream>

#include "common/RandomId.h"

namespace Engine {
namespace {

// Two samples for each frame, left and right. 8192 of 32768 is a quarter of full loudness, so
// Constant(8192, 1) renders as 0.25 before any volume.
std::shared_ptr<const Sound> Constant(int16_t value, float seconds) {
    auto sound = std::make_shared<Sound>();
    sound->Samples.assign(size_t(seconds * Sound::Rate) * 2, value);
    return sound;
}

/// The loudness at the end of so many seconds.
float After(SoundMixer& mixer, float seconds) {
    std::vector<float> samples(size_t(seconds * Sound::Rate) * 2);
    mixer.Render(samples);
    return samples.back();
}

TEST(SoundMixer, PlaysThroughItsBusesAndEnds) {
    SoundMixer mixer([](std::string_view name) { return name == "beep" ? Constant(8192, 1) : nullptr; });
    mixer.SetBusVolume("bus:/Music", 0.5f);
    mixer.SetBusVolume("bus:/", 0.5f);
    const SoundId once = mixer.PlayOneShot("beep", "bus:/SFX");
    const SoundId loop = mixer.PlayLoop("beep", "bus:/Music", 0, 0.5f);
    // The single sound gives 0.25 * 0.5 for the main bus = 0.125. The loop gives 0.25 * 0.5 of its
    // own * 0.5 for music * 0.5 for the main bus = 0.03125.
    EXPECT_NEAR(After(mixer, 0.5f), 0.125f + 0.03125f, 1e-4f);
    EXPECT_TRUE(mixer.IsPlaying(once));
    EXPECT_NEAR(After(mixer, 1), 0.03125f, 1e-4f) << "the loop goes on alone";
    EXPECT_FALSE(mixer.IsPlaying(once));
    mixer.SetBusVolume("bus:/", 0);
    // This stretch goes unchecked, so a volume that glides to zero within 0.1 seconds passes too.
    After(mixer, 0.1f);
    EXPECT_EQ(After(mixer, 0.1f), 0);
    EXPECT_TRUE(mixer.IsPlaying(loop));
    // Fades out over one second: after 0.5 seconds the loop still counts as playing, after 1.1 it
    // must be gone.
    mixer.Stop(loop, 1);
    After(mixer, 0.5f);
    EXPECT_TRUE(mixer.IsPlaying(loop));
    After(mixer, 0.6f);
    EXPECT_FALSE(mixer.IsPlaying(loop));

    EXPECT_EQ(mixer.PlayOneShot("beep", "bus:/Nowhere"), 0u);
    EXPECT_EQ(mixer.PlayOneShot("missing", "bus:/SFX"), 0u);
    // An id that was never given out must simply be ignored.
    mixer.Stop(4711);
}

TEST(SoundMixer, StaysWithinBoundsWhenAllPlayAtOnce) {
    SoundMixer mixer([](std::string_view) { return Constant(32767, 1); });
    for (int i = 0; i < 500; i++) mixer.PlayOneShot("beep", "bus:/SFX");
    EXPECT_LE(After(mixer, 0.1f), 1);
    // Without a device, time passes with the game's frames.
    const SoundId last = mixer.PlayOneShot("beep", "bus:/SFX");
    // 55 frames are about 0.92 of the sound's one second, and ten more make 1.08.
    for (int i = 0; i < 55; i++) mixer.Advance(1 / 60.f);
    EXPECT_TRUE(mixer.IsPlaying(last));
    for (int i = 0; i < 10; i++) mixer.Advance(1 / 60.f);
    EXPECT_FALSE(mixer.IsPlaying(last));
}

TEST(Sound, RefusesBrokenFilesWithAReason) {
    const std::filesystem::path file = std::filesystem::temp_directory_path() / (Common::RandomId() + ".wav");
    const auto read = [&](const std::string& bytes, std::string& error) {
        // The stream is a temporary that closes at the end of this statement, so the bytes are in
        // the file before it is read.
        std::ofstream(file, std::ios::binary) << bytes;
        return Sound::TryRead(file, error);
    };
    // Copies the lowest bytes first, as WAV files want them; this needs a little-endian machine.
    const auto number = [](uint32_t value, size_t size) {
        std::string bytes(size, '\0');
        std::memcpy(bytes.data(), &value, size);
        return bytes;
    };
    // The header takes 44 bytes, with the rate at 24 and the length of the data at 40. Four bytes
    // of 16-bit mono make two frames.
    const std::string mono = "RIFF....WAVEfmt " + number(16, 4) + number(1, 2) + number(1, 2) + number(32000, 4) +
                             number(64000, 4) + number(2, 2) + number(16, 2) + "data" + number(4, 4) + "abcd";
    std::string error;
    const auto good = read(mono, error);
    ASSERT_TRUE(good) << error;
    EXPECT_EQ(good->Frames(), 2u);
    struct Case {
        std::string Bytes, Reason;
    };
    std::string fast = mono, endless = mono;
    fast.replace(24, 4, number(44100, 4));
    // A length so large that adding it to an offset in 32 bits would wrap round.
    endless.replace(40, 4, number(0xFFFFFFFF, 4));
    for (const Case& c : {Case{"", "no WAV"}, Case{mono.substr(0, 40), "no sound"}, Case{fast, "32000 Hz"},
                          Case{endless, "ends too early"}, Case{mono.substr(0, mono.size() - 1), "ends too early"}}) {
        EXPECT_FALSE(read(c.Bytes, error));
        EXPECT_NE(error.find(c.Reason), error.npos) << error;
    }
    std::filesystem::remove(file);
}

}  // namespace
}  // namespace Engine
