#pragma once
#include <cstdint>
#include <string>

#include "engine/world/ClassInfo.h"
#include "framework/core/build/SupportedPlatforms.h"

namespace Ostrels {

class UINavigationSettings {
    ENGINE_RECORD(UINavigationSettings) {
        FIELD(_pauseTag);
        FIELD(_navigationAsset);
        FIELD(_navigationViewPlatforms);
        FIELD(_bootSceneName);
    }

public:
    /// The link that a pause follows; what opens during it carries the same tag.
    int32_t PauseTag() const { return _pauseTag; }
    const std::string& NavigationAsset() const { return _navigationAsset; }
    void SetNavigationView(std::string address) { _navigationAsset = std::move(address); }
    /// Where the bar with the buttons for going back and pausing is shown.
    SupportedPlatforms::Platform NavigationViewPlatforms() const { return _navigationViewPlatforms; }

private:
    int32_t _pauseTag = 0;
    std::string _navigationAsset;
    SupportedPlatforms::Platform _navigationViewPlatforms = SupportedPlatforms::Platform::None;
    std::string _bootSceneName;
};

}  // namespace Ostrels
