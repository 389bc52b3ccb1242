#include "client/api/services/AccountServices.h"

#include <algorithm>

#include "client/api/services/CountsForMissions.h"

namespace Ostrels {

BackendService::Handle<UserInfo> UserService::GetUser() {
    return Get<UserInfo>("/user", Member<UserInfo, "user">);
}
BackendService::Handle<bool> UserService::UpdateUser(const Json& body) {
    return Put<bool>("/user", body, HasStatus<200>);
}
BackendService::Handle<bool> UserService::ChangeName(const std::string& newName) {
    return UpdateUser(MakeObject({{"nickname", newName}}));
}
BackendService::Handle<bool> UserService::ChangeAvatar(const std::string& newAvatar) {
    return UpdateUser(MakeObject({{"avatarId", newAvatar}}));
}
BackendService::Handle<UserConfig> UserService::GetConfig() {
    return Get<UserConfig>("/user/config", Member<UserConfig, "config">);
}
BackendService::Handle<bool> UserService::UpdateConfig(const std::string& key, const Json& data) {
    return Put<bool>("/user/config", MakeObject({{"key", key}, {"data", data}}), HasStatus<200>);
}

BackendService::Handle<std::vector<UserItemPtr>> ItemsService::GetUserItems() {
    return Get<std::vector<UserItemPtr>>("/inventory", List<UserItemPtr, "inventory">);
}
BackendService::Handle<ModifyItemsResponse> ItemsService::ExchangeUserItems(const std::string& fromId,
                                                                            const std::string& toId, int32_t quantity) {
    return CountsForMissions(PostDeed<ModifyItemsResponse>(
        "/inventory/exchange", MakeObject({{"fromId", fromId}, {"toId", toId}, {"quantity", quantity}}),
        Whole<ModifyItemsResponse>));
}
BackendService::Handle<ModifyItemsResponse> ItemsService::BurnUserItems(const std::string& itemId) {
    return CountsForMissions(
        PostDeed<ModifyItemsResponse>("/inventory/burn", MakeObject({{"itemId", itemId}}), Whole<ModifyItemsResponse>));
}
BackendService::Handle<ModifyItemsResponse> ItemsService::BurnAllUserItems(const std::vector<std::string>& itemsId) {
    return CountsForMissions(PostDeed<ModifyItemsResponse>(
        "/inventory/burn-all", MakeObject({{"itemIds", MakeArray(itemsId)}}), Whole<ModifyItemsResponse>));
}

BackendService::Handle<bool> NotificationService::ReadNotification(int32_t notificationId) {
    return Post<bool>("/notifications/read", MakeObject({{"notificationId", notificationId}}), HasStatus<201>);
}
BackendService::Handle<std::vector<JsonNode>> NotificationService::GetNotifications() {
    Logger::LogWarning("Notification System is temporarily disabled!");
    return nullptr;
}

BackendService::Handle<std::vector<TeamPtr>> TeamsService::GetTeams() {
    return Get<std::vector<TeamPtr>>("/team", [](const ResponseHandle& response) {
        std::vector<TeamPtr> teams = ReadAnswerList<TeamPtr>(response.JsonMessage(), "teams");
        std::ranges::stable_sort(teams, {}, [](const TeamPtr& team) { return team->Order; });
        return teams;
    });
}

namespace {

TeamPtr ReadTeam(const ResponseHandle& response) {
    const JsonNode* json = response.JsonMessage().Find("team");
    if (!json) return Team::DEFAULT();
    auto team = std::make_shared<Team>();
    team->Deserialize(*json);
    return team;
}

}  // namespace

BackendService::Handle<TeamPtr> TeamsService::Create(const Team& team) {
    return PostDeed<TeamPtr>("/team", team.Serialize(), ReadTeam);
}
BackendService::Handle<TeamPtr> TeamsService::UpdateTeam(const Team& team) {
    return Put<TeamPtr>("/team", team.Serialize(), ReadTeam);
}

}  // namespace Ostrels
