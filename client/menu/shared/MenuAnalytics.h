#pragma once
#include <string>

#include "common/json/JsonNode.h"
#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

/// Reports what is done in the menus.
class MenuAnalytics : public MonoObject {
    ENGINE_CLASS(MenuAnalytics, MonoObject) {}

public:
    static constexpr const char* kEventCategory = "menu_event";

    static void SendMenuEvent(const std::string& eventName, const Common::JsonNode& eventData);
    static void SendTeamUnlocked(int32_t roomId);
    /// Clicks are not reported.
    static void SendButtonClicked(const std::string& /*buttonId*/) {}
};

}  // namespace Ostrels
