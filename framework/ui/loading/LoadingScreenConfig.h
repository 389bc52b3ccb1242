#pragma once
#include <string>
#include <vector>

#include "engine/world/ClassInfo.h"

namespace Ostrels {

/// Which templates cover the player's waiting. Must come with the program.
class LoadingScreenConfig {
    ENGINE_RECORD(LoadingScreenConfig) {
        FIELD(InitialLoadingScreenResourcePath);
        FIELD(InitialLoadingPopupResourcePath);
        FIELD(LoadingTemplates);
    }

public:
    struct LoadingTemplate {
        ENGINE_RECORD(LoadingTemplate) {
            FIELD(Key);
            FIELD(Template);
        }

    public:
        std::string Key;
        /// The address of a template with an ILoadingScreenView.
        std::string Template;
    };

    std::string InitialLoadingScreenResourcePath = "InitialLoadingScreen/InitialLoadingView";
    std::string InitialLoadingPopupResourcePath = "InitialLoadingScreen/InitialLoadingPopup";
    std::vector<LoadingTemplate> LoadingTemplates;
};

}  // namespace Ostrels
