#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>

namespace Ostrels::SupportedPlatforms {

/// Flags.
enum class Platform : int32_t { None = 0, Android = 1, iOS = 2, Linux = 4, Mac = 8, Windows = 16 };

/// The names by which configurations are authored.
constexpr std::pair<const char*, Platform> PlatformNames[] = {{"None", Platform::None}, {"Android", Platform::Android},
                                                              {"iOS", Platform::iOS},   {"Linux", Platform::Linux},
                                                              {"Mac", Platform::Mac},   {"Windows", Platform::Windows}};
constexpr auto& NamesOf(Platform) {
    return PlatformNames;
}

/// "android", "ios", "linux", "mac" or "windows"; empty for None and for several.
std::string GetName(Platform platform);
/// The platform of exactly that name, else None.
Platform GetPlatform(std::string_view name);
/// Reads names in any case, several separated by commas.
bool TryParse(std::string_view text, Platform& platform);

}  // namespace Ostrels::SupportedPlatforms
