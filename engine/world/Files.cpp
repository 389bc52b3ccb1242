/*
 * Reads and replaces whole files as raw bytes; a failure is logged and returned as false. Writing
 * goes to a sibling file first, which takes the real name only when no error is left.
 */
#include "engine/world/Files.h"

#include <fstream>

#include "engine/world/Log.h"

namespace Engine {

bool TryReadFile(const std::filesystem::path& file, std::string& content) {
    std::ifstream stream(file, std::ios::binary | std::ios::ate);
    if (stream) {
        // The stream was opened at its end, so tellg is the size; a failed tellg gives -1 and is
        // raised to 0.
        content.resize(static_cast<size_t>(std::max<std::streamoff>(stream.tellg(), 0)));
        stream.seekg(0);
        stream.read(content.data(), static_cast<std::streamsize>(content.size()));
    }
    if (stream) return true;
    Log::Error("The file cannot be read", file.string());
    return false;
}

bool TryWriteFile(const std::filesystem::path& file, std::string_view content, bool isSecret) {
    std::error_code error;
    if (file.has_parent_path()) std::filesystem::create_directories(file.parent_path(), error);
    std::filesystem::path fresh = file;
    fresh += ".new";
    {
        // A leftover would keep its old permissions, since truncating does not reset them.
        std::filesystem::remove(fresh, error);
        std::ofstream stream(fresh, std::ios::binary | std::ios::trunc);
        // Before the content is in it.
        if (isSecret) {
            std::filesystem::permissions(
                fresh, std::filesystem::perms::owner_read | std::filesystem::perms::owner_write, error);
        }
        stream.write(content.data(), static_cast<std::streamsize>(content.size()));
        stream.flush();
        if (!stream) error = std::make_error_code(std::errc::io_error);
    }
    // The block above has closed the stream, which Windows needs before renaming.
    if (!error) std::filesystem::rename(fresh, file, error);
    if (error) Log::Error("The file cannot be written: " + error.message(), file.string());
    return !error;
}

}  // namespace Engine
