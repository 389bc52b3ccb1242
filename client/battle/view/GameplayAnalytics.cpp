#include "client/battle/view/GameplayAnalytics.h"

#include "client/GameCore.h"
#include "client/api/AnswerRecord.h"
#include "client/battle/view/BattleState.h"
#include "client/battle/view/BattleViewController.h"
#include "client/match/session/BattleSimulation.h"
#include "framework/services/Logger.h"
#include "framework/services/analytics/AnalyticsModule.h"
#include "simulation/rules/abilities/AbilityAssets.h"
#include "simulation/rules/battlefield/SimFrame.h"

namespace Ostrels {

using Common::JsonNode;

namespace {

constexpr const char* BattleId = "TBD";

const std::vector<BattleTeamStatePtr>& Teams() {
    static const std::vector<BattleTeamStatePtr> none;
    BattleViewController* const view = GameCore::BattleViewController();
    return view ? view->State().Teams : none;
}

SimFrame& FrameOf(const SimKit::Event& event, bool verified) {
    return static_cast<SimFrame&>(verified ? event.Game->VerifiedFrame() : event.Game->PredictedFrame());
}

/// Null for a missing asset.
template <class Asset>
JsonNode IdOf(const Asset* asset) {
    return asset ? JsonNode(asset->Id()) : JsonNode();
}

int32_t TeamIdOf(const SimFrame& frame, const BattleMonster* monster) {
    const BattleTeam* const team = monster ? frame.Get<BattleTeam>(monster->BattleTeamRef) : nullptr;
    return team ? team->Id : 0;
}

}  // namespace

void GameplayAnalytics::MonoAwake() {
    SimulationModule* const simulation = GameCore::Simulation();
    BattleSimulation* const battle = GameCore::BattleSimulation();
    if (!simulation || !battle) return;
    SimKit::Notifications& told = simulation->Callbacks();
    _subscriptions.push_back(told.Subscribe<EventAnalyticsOnGameEnd>(EventOnGameEnd));
    _subscriptions.push_back(told.Subscribe<EventAnalyticsOnSkillEvent>(EventOnUseSkill));
    _subscriptions.push_back(told.Subscribe<EventAnalyticsOnStageChange>(EventOnStageChange));
    _subscriptions.push_back(told.Subscribe<EventAnalyticsOnMonsterFaint>(EventOnMonsterFaint));
    _startListener = battle->OnGameStartEvent.Subscribe(EventOnBattleStart);
}

void GameplayAnalytics::SendGameplayEvent(const std::string& eventName, const Json& eventData) {
    if (AnalyticsModule* const analytics = AnalyticsModule::Instance())
        analytics->SendEvent(kEventCategory, eventName, eventData, true);
}

// --- What events say

JsonNode GameplayAnalytics::GetBaseEventData(SimFrame& frame) {
    const BattleSimulation* const battle = GameCore::BattleSimulation();
    const bool isOnline = battle && battle->Mode() == BattleSimulation::BattleMode::Online;
    return MakeObject({{"battle_id", BattleId},
                       {"turn", GetTurn(frame)},
                       {"battle_time", ""},
                       {"battle_mode", isOnline ? "Online" : "Local"},
                       {"teams", GetTeamsData(frame)}});
}

JsonNode GameplayAnalytics::GetTeamsData(SimFrame& frame) {
    JsonNode teams(JsonNode::Kind::Array);
    for (const BattleTeamStatePtr& team : Teams()) {
        JsonNode players(JsonNode::Kind::Array), monsters(JsonNode::Kind::Array);
        for (const BattlePlayerStatePtr& player : team->Players) {
            players.Append(MakeObject(
                {{"player_id", player->Id}, {"player_index", player->Index}, {"is_local", player->IsLocalTeam}}));
        }
        for (const BattleMonsterStatePtr& monster : team->Monsters) monsters.Append(GetMonsterData(*monster, frame));
        teams.Append(MakeObject({{"index", team->Index},
                                 {"is_local", team->IsLocalTeam},
                                 {"players", std::move(players)},
                                 {"monsters", std::move(monsters)}}));
    }
    return teams;
}

JsonNode GameplayAnalytics::GetMonsterData(const BattleMonsterState& monster, SimFrame& frame) {
    const BattleMonster* const inFrame = frame.Get<BattleMonster>(monster.EntityRef);
    return MakeObject({{"id", monster.Index},
                       {"key", monster.Key},
                       {"alive", monster.Alive},
                       {"hp", monster.CurrentHP},
                       {"sp", monster.CurrentSP},
                       {"level", monster.Level},
                       {"has_queued_action", monster.HasQueuedAction},
                       {"bench_index", monster.BenchIndex},
                       {"skills", inFrame ? GetMonsterSkills(*inFrame, frame) : JsonNode(JsonNode::Kind::Array)}});
}

JsonNode GameplayAnalytics::GetMonsterSkills(const BattleMonster& monster, SimFrame& frame) {
    JsonNode skills(JsonNode::Kind::Array);
    for (const SkillInstance& skill : frame.Resolve(monster.Skills)) {
        const SkillAsset* const definition = skill.GetSkillDefinition(frame);
        const std::string tier = definition ? definition->Tier() : "";
        skills.Append(MakeObject({{"key", IdOf(definition)}, {"tier", tier.empty() ? "0" : tier}}));
    }
    return skills;
}

int32_t GameplayAnalytics::GetTurn(SimFrame& frame) {
    const auto* const battle = frame.GetSingleton<BattleState>();
    return battle ? battle->Turn + 1 : 0;
}

// --- When

void GameplayAnalytics::EventOnBattleStart() {
    SimFrame* frame = nullptr;
    const BattleSimulation* const battle = GameCore::BattleSimulation();
    if (!battle || !battle->TryGetFrame(frame, true)) {
        Logger::LogError("Analytics couldn't be sent. Frame not found.");
        return;
    }
    SendGameplayEvent("battle_start", GetBaseEventData(*frame));
}

void GameplayAnalytics::EventOnGameEnd(EventAnalyticsOnGameEnd& end) {
    JsonNode data = GetBaseEventData(FrameOf(end, true));
    data.Add("draw", end.Draw);
    data.Add("winner_team_index", static_cast<int32_t>(end.WinnerTeam));
    SendGameplayEvent("battle_end", data);
}

void GameplayAnalytics::EventOnUseSkill(EventAnalyticsOnSkillEvent& event) {
    BattleViewController* const view = GameCore::BattleViewController();
    BattleMonsterState* monster = nullptr;
    if (!view || !view->State().TryGetMonster(event.MonsterRef, monster)) {
        Logger::LogError("Analytics couldn't be sent. Monster not found.");
        return;
    }
    if (event.EventType == SkillEventType::Launched) return;
    SimFrame& frame = FrameOf(event, true);
    JsonNode data = GetBaseEventData(frame);
    if (event.EventType == SkillEventType::Start) {
        data.Add("monster_key", monster->GetName());
        data.Add("skill_key", IdOf(event.SourceData.GetSkillDefinition(FrameOf(event, false))));
        data.Add("team_id", TeamIdOf(frame, frame.Get<BattleMonster>(event.MonsterRef)));
    }
    SendGameplayEvent("battle_use_skill", data);
}

void GameplayAnalytics::EventOnStageChange(EventAnalyticsOnStageChange& change) {
    if (change.EventType != StageEventType::Changed) return;
    JsonNode data = GetBaseEventData(FrameOf(change, true));
    data.Add("stage_key", IdOf(change.Stage.GetDefinition(FrameOf(change, false))));
    SendGameplayEvent("battle_stage_changed", data);
}

void GameplayAnalytics::EventOnMonsterFaint(EventAnalyticsOnMonsterFaint& faint) {
    SimFrame& frame = FrameOf(faint, true);
    const BattleMonster* const monster = frame.Get<BattleMonster>(faint.MonsterRef);
    JsonNode data = GetBaseEventData(frame);
    data.Add("monster_key", monster ? monster->Key.ToString() : "");
    data.Add("team_id", TeamIdOf(frame, monster));
    SendGameplayEvent("battle_monster_defeated", data);
}

}  // namespace Ostrels
