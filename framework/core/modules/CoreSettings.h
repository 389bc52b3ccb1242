#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/world/ClassInfo.h"
#include "framework/core/build/SupportedPlatforms.h"
#include "framework/services/ConfigurationsManager.h"

namespace Ostrels {

/// How the application starts. Players' own choices of frame rate and the like are kept in the device's preferences and
/// count from the next start on.
class CoreSettings : public IConfigurationInitializer {
    ENGINE_RECORD(CoreSettings) {
        FIELD(_bootSceneName);
        FIELD(_loadingScene);
        FIELD(_offlineMode);
        FIELD(_options);
    }

public:
    static constexpr const char* CORE_SETTINGS_FRAMERATE = "CoreSettingsFrameRate";
    static constexpr const char* CORE_SETTINGS_VSYNC = "CoreSettingsVSync";
    static constexpr const char* CORE_SETTINGS_NEVER_SLEEP = "CoreSettingsNeverSleep";

    class OptionsPerPlatform {
        ENGINE_RECORD(OptionsPerPlatform) {
            FIELD(_platform);
            FIELD(_vSyncCount);
            FIELD(_frameRate);
            FIELD(_neverSleep);
            FIELD(_runInBackground);
        }

    public:
        SupportedPlatforms::Platform Platform() const { return _platform; }
        /// -1 is the platform's own rate.
        int32_t FrameRate() const;
        /// Screen refreshes for each frame, 0 to 4.
        int32_t VSyncCount() const;
        bool NeverSleep() const;
        bool RunInBackground() const { return _runInBackground; }

        // What the player chooses. A value out of range is logged and changes nothing.
        static void SetFrameRate(int32_t frameRate);
        static void SetVSyncCount(int32_t count);
        static void SetNeverSleep(bool neverSleep);

    private:
        friend class CoreSettings;

        SupportedPlatforms::Platform _platform = SupportedPlatforms::Platform::None;
        int32_t _vSyncCount = 1;
        int32_t _frameRate = -1;
        bool _neverSleep = false;
        bool _runInBackground = false;
    };

    void OnInitialize() override;

    const std::string& BootSceneName() const { return _bootSceneName; }
    /// The small scene shown between two scenes; may be empty.
    const std::string& LoadingScene() const { return _loadingScene; }
    /// Play without the online services.
    bool OfflineMode() const { return _offlineMode; }

    /// The entry of exactly that platform, or null. The text is a platform's name in any case.
    const OptionsPerPlatform* TryGetOptions(std::string_view platform) const;
    const OptionsPerPlatform* TryGetOptions(SupportedPlatforms::Platform platform) const;

private:
    std::string _bootSceneName = "BootScene";
    std::string _loadingScene;
    bool _offlineMode = false;
    std::vector<OptionsPerPlatform> _options;
};

}  // namespace Ostrels
