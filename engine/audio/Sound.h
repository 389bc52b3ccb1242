#pragma once
#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

namespace Engine {

/// A sound file in memory: 16 bits, two channels behind each other.
struct Sound {
    static constexpr int Rate = 32000;

    std::vector<int16_t> Samples;

    size_t Frames() const { return Samples.size() / 2; }

    /// Reads a WAV file of one or two channels, 16 bits and our rate. Null with a reason for all others.
    static std::shared_ptr<const Sound> TryRead(const std::filesystem::path& file, std::string& error);
};

}  // namespace Engine
