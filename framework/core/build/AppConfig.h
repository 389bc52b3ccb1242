// The configuration files that the build process keeps beside the project.
#pragma once
#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>

#include "common/json/JsonNode.h"

namespace Ostrels {

/// What app.json says: {"ProductName", "Version": "major.minor.patch", "BuildNumber", "Tag"}.
struct AppConfig {
    std::string BuildVersion;
    /// Version and build counter in one number.
    int32_t BuildNumber = 0;
    std::string ProductName;
    std::string Tag;
    Common::JsonNode BuildJson;

    AppConfig() = default;
    /// Throws std::invalid_argument when the version is not of that form.
    explicit AppConfig(Common::JsonNode json);

    /// 1.2.3 with the counter 45 gives 1020345. From 100 on the counter runs into the patch.
    static int32_t GetBuildNumber(std::string_view version, int32_t buildNumber);
};

namespace BuildPipelineHelpers {

// Relative to the project's folder.
std::filesystem::path GetConfigFolder();
std::filesystem::path GetAppConfigRelativePath();
std::filesystem::path GetAppPlatformConfigRelativePath(const std::string& platform, const std::string& environment);

/// False when there is no such file. Throws when it cannot be read.
bool TryGetFileContent(const std::filesystem::path& project, const std::filesystem::path& relativePath,
                       std::string& content);
/// Throws std::invalid_argument when the file is broken.
bool TryGetAppConfig(const std::filesystem::path& project, AppConfig& appConfig);
bool TryGetAppPlatformConfig(const std::filesystem::path& project, const std::string& platform,
                             const std::string& environment, std::string& content);

}  // namespace BuildPipelineHelpers

}  // namespace Ostrels
