#pragma once
#include <filesystem>
#include <string>
#include <string_view>

namespace Engine {

/// Reads a whole file; a failure is logged.
bool TryReadFile(const std::filesystem::path& file, std::string& content);
/// Replaces a file as a whole, making its folder when needed: after a crash either the old or the new content is there.
/// A secret one can be read by this user alone. A failure is logged.
bool TryWriteFile(const std::filesystem::path& file, std::string_view content, bool isSecret = false);

}  // namespace Engine
