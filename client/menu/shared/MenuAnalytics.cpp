#include "client/menu/shared/MenuAnalytics.h"

#include "client/api/AnswerRecord.h"
#include "framework/services/analytics/AnalyticsModule.h"

namespace Ostrels {

void MenuAnalytics::SendMenuEvent(const std::string& eventName, const Common::JsonNode& eventData) {
    if (AnalyticsModule* const analytics = AnalyticsModule::Instance())
        analytics->SendEvent(kEventCategory, eventName, eventData, true);
}

void MenuAnalytics::SendTeamUnlocked(int32_t roomId) {
    SendMenuEvent("team_unlocked", MakeObject({{"team_index", roomId}}));
}

}  // namespace Ostrels
