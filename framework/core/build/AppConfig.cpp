/*
 * Locates the build configuration beside the project folder, reads it as text and, for app.json,
 * turns it into an AppConfig with a single comparable build number. TryGetFileContent serves both
 * kinds of file: a missing file is an ordinary false, while an unreadable or malformed one throws.
 * The platform's config.json is handed out as unparsed text.
 */
#include "framework/core/build/AppConfig.h"

#include <charconv>
#include <stdexcept>

#include "engine/world/Files.h"

namespace Ostrels {

// The members are initialised in the order of their declaration: BuildVersion has to be there
// before BuildNumber is computed from it, and BuildJson takes the node over last, after the other
// reads.
AppConfig::AppConfig(Common::JsonNode json)
    : BuildVersion(json.GetText("Version")),
      BuildNumber(GetBuildNumber(BuildVersion, json.GetInt("BuildNumber"))),
      ProductName(json.GetText("ProductName")),
      Tag(json.GetText("Tag")),
      BuildJson(std::move(json)) {}

// Adds each part of the version by its worth to the counter: 2.5.1 with 7 gives 2000000 + 50000 +
// 100 + 7 = 2050107.
int32_t AppConfig::GetBuildNumber(std::string_view version, int32_t buildNumber) {
    std::string_view rest = version;
    for (const int32_t worth : {1'000'000, 10'000, 100}) {
        const std::string_view piece = rest.substr(0, rest.find('.'));
        int32_t number = 0;
        const auto [end, error] = std::from_chars(piece.data(), piece.data() + piece.size(), number);
        // The number has to fill the whole piece, so "3b" is refused. So is "1.2", whose third
        // piece is empty.
        if (error != std::errc() || end != piece.data() + piece.size()) {
            throw std::invalid_argument("\"" + std::string(version) + "\" is no version of the form major.minor.patch");
        }
        buildNumber += number * worth;
        // Skips the piece and its dot. The last piece has no dot, and the minimum keeps the step
        // within the text.
        rest.remove_prefix(std::min(piece.size() + 1, rest.size()));
    }
    return buildNumber;
}

std::filesystem::path BuildPipelineHelpers::GetConfigFolder() {
    return std::filesystem::path("..") / "tuberon-build-pipeline-config";
}

std::filesystem::path BuildPipelineHelpers::GetAppConfigRelativePath() {
    return GetConfigFolder() / "config" / "app.json";
}

std::filesystem::path BuildPipelineHelpers::GetAppPlatformConfigRelativePath(const std::string& platform,
                                                                             const std::string& environment) {
    return GetConfigFolder() / "config" / platform / environment / "config.json";
}

bool BuildPipelineHelpers::TryGetFileContent(const std::filesystem::path& project,
                                             const std::filesystem::path& relativePath, std::string& content) {
    content.clear();
    const std::filesystem::path path = project / relativePath;
    // A folder of that name counts as missing too, and the content stays empty.
    if (!std::filesystem::is_regular_file(path)) return false;
    if (!Engine::TryReadFile(path, content)) throw std::runtime_error("Cannot read " + path.string());
    constexpr std::string_view ByteOrderMark = "\xEF\xBB\xBF";
    // The mark is no part of the text, and a parser that expects JSON from the first byte could
    // stumble over it.
    if (content.starts_with(ByteOrderMark)) content.erase(0, ByteOrderMark.size());
    return true;
}

bool BuildPipelineHelpers::TryGetAppConfig(const std::filesystem::path& project, AppConfig& appConfig) {
    std::string content;
    if (!TryGetFileContent(project, GetAppConfigRelativePath(), content)) return false;
    Common::JsonNode json;
    Common::JsonError error;
    if (!Common::JsonNode::TryParse(content, json, &error))
        throw std::invalid_argument("app.json: " + error.ToString());
    // Assigned only after parsing and the version check have succeeded, so a throw leaves the
    // caller's value as it was.
    appConfig = AppConfig(std::move(json));
    return true;
}

bool BuildPipelineHelpers::TryGetAppPlatformConfig(const std::filesystem::path& project, const std::string& platform,
                                                   const std::string& environment, std::string& content) {
    return TryGetFileContent(project, GetAppPlatformConfigRelativePath(platform, environment), content);
}

}  // namespace Ostrels
