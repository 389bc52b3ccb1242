#include "client/api/services/MatchServices.h"

#include <algorithm>
#include <array>

namespace Ostrels {
namespace {

using QueueType = MatchmakingService::QueueType;

constexpr std::array<std::pair<QueueType, std::string_view>, 5> QueueNames = {{
    {QueueType::QuickPlay, "quickplay"},
    {QueueType::Ranked, "ranked"},
    {QueueType::Private, "private"},
    {QueueType::Test, "test"},
    {QueueType::Practice, "practice"},
}};

}  // namespace

std::string MatchmakingExt::GetName(QueueType queueType) {
    const auto* found = std::ranges::find(QueueNames, queueType, [](const auto& entry) { return entry.first; });
    return found == QueueNames.end() ? "" : std::string(found->second);
}

QueueType MatchmakingExt::GetQueueType(std::string_view name) {
    const auto* found = std::ranges::find(QueueNames, name, [](const auto& entry) { return entry.second; });
    return found == QueueNames.end() ? QueueType::None : found->first;
}

BackendService::Handle<bool> MatchmakingService::QueueMatch(QueueType queueType, const std::string& teamId) {
    return Post<bool>("/matchmaking",
                      MakeObject({{"matchType", MatchmakingExt::GetName(queueType)}, {"teamId", teamId}}),
                      HasStatus<201>);
}
BackendService::Handle<bool> MatchmakingService::CancelQueueMatch() {
    return Delete<bool>("/matchmaking", {}, HasStatus<200>);
}
BackendService::Handle<bool> MatchmakingService::QueuePrivateMatch(const std::string& teamId, const std::string& code) {
    return Post<bool>("/private-match", MakeObject({{"matchName", code}, {"teamId", teamId}}), HasStatus<201>);
}
BackendService::Handle<bool> MatchmakingService::CancelPrivateMatch(const std::string& code) {
    return Delete<bool>("/private-match", MakeObject({{"matchName", code}}), HasStatus<200>);
}

void MatchService::MatchRewards::Deserialize(const JsonNode& json) {
    ReadFields(json);
    Rewards = std::make_shared<ModifyItemsResponse>();
    Rewards->Deserialize(json);
    const JsonNode& mmr = JSONObjectExt::GetNode(json, "mmr");
    Mmr = {mmr.GetInt("current_mmr"), mmr.GetInt("new_mmr")};
    const JsonNode& rank = JSONObjectExt::GetNode(json, "rank");
    Rank = {rank.GetText("current_rank"), rank.GetText("new_rank")};
    const JsonNode& division = JSONObjectExt::GetNode(json, "division");
    Division = {division.GetInt("current_division"), division.GetInt("new_division"),
                division.GetInt("current_division_points"), division.GetInt("new_division_points")};
}

BackendService::Handle<BattleSetup> MatchService::GetLastMatch() {
    return Get<BattleSetup>("/match/user/last-match", Member<BattleSetup, "room">);
}

BackendService::Handle<MatchService::MatchRewards> MatchService::GetMatchRewards(const std::string& roomId) {
    return Get<MatchRewards>("/match/rewards/" + Escape(roomId), [](const ResponseHandle& response) {
        MatchRewards rewards;
        if (response.JsonMessage().Find("rewards")) rewards.Deserialize(response.JsonMessage());
        return rewards;
    });
}

}  // namespace Ostrels
