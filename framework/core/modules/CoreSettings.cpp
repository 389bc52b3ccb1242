/*
 * Works out which frame rate, screen sync and sleep setting apply: a stored preference wins over
 * the value authored in the configuration. The setters are static and write one key for each
 * setting, so a choice counts for whichever platform entry is asked. OnInitialize changes authored
 * values alone.
 */
#include "framework/core/modules/CoreSettings.h"

#include "engine/world/World.h"
#include "framework/core/modules/Core.h"
#include "framework/services/Logger.h"

namespace Ostrels {
namespace {

int32_t Chosen(const char* key, int32_t authored) {
    return Core::World()->Preferences.GetInt(key, authored);
}

void Choose(const char* key, int32_t value) {
    Core::World()->Preferences.SetInt(key, value);
    // Saved with each choice, so it does not depend on a later save.
    Core::World()->Preferences.Save();
}

}  // namespace

int32_t CoreSettings::OptionsPerPlatform::FrameRate() const {
    return Chosen(CORE_SETTINGS_FRAMERATE, _frameRate);
}
int32_t CoreSettings::OptionsPerPlatform::VSyncCount() const {
    return Chosen(CORE_SETTINGS_VSYNC, _vSyncCount);
}
bool CoreSettings::OptionsPerPlatform::NeverSleep() const {
    // The authored flag goes in as 1 or 0, the same form SetNeverSleep stores.
    return Chosen(CORE_SETTINGS_NEVER_SLEEP, _neverSleep) == 1;
}

void CoreSettings::OptionsPerPlatform::SetFrameRate(int32_t frameRate) {
    // -1 passes, as it stands for the platform's own rate; -2 is refused.
    if (frameRate < -1) {
        Logger::LogError("Value must be equal or greater than -1");
        return;
    }
    Choose(CORE_SETTINGS_FRAMERATE, frameRate);
}

void CoreSettings::OptionsPerPlatform::SetVSyncCount(int32_t count) {
    if (count < 0 || count > 4) {
        Logger::LogError("Value must be between 0 and 4");
        return;
    }
    Choose(CORE_SETTINGS_VSYNC, count);
}

void CoreSettings::OptionsPerPlatform::SetNeverSleep(bool neverSleep) {
    Choose(CORE_SETTINGS_NEVER_SLEEP, neverSleep ? 1 : 0);
}

void CoreSettings::OnInitialize() {
    for (OptionsPerPlatform& options : _options) {
        const bool isPhone = options._platform == SupportedPlatforms::Platform::Android ||
                             options._platform == SupportedPlatforms::Platform::iOS;
        // Caps the authored count on phones: 3 becomes 1, while 0 stays 0.
        if (isPhone) options._vSyncCount = std::min(options._vSyncCount, 1);
    }
}

const CoreSettings::OptionsPerPlatform* CoreSettings::TryGetOptions(std::string_view platform) const {
    SupportedPlatforms::Platform parsed{};
    return SupportedPlatforms::TryParse(platform, parsed) ? TryGetOptions(parsed) : nullptr;
}

const CoreSettings::OptionsPerPlatform* CoreSettings::TryGetOptions(SupportedPlatforms::Platform platform) const {
    for (const OptionsPerPlatform& options : _options) {
        // With two entries for one platform, the first wins.
        if (options.Platform() == platform) return &options;
    }
    return nullptr;
}

}  // namespace Ostrels
