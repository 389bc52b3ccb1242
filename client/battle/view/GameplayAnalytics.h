#pragma once
#include <string>
#include <vector>

#include "common/json/JsonNode.h"
#include "engine/world/Event.h"
#include "framework/core/objects/MonoObject.h"
#include "simulation/kit/Subscriptions.h"
#include "simulation/schema/Events.h"

namespace Ostrels {

struct BattleMonsterState;

/// Reports the course of a battle to the analytics service, each event with the state of both teams. Lives in the
/// battle scene.
class GameplayAnalytics : public MonoObject {
    ENGINE_CLASS(GameplayAnalytics, MonoObject) {}

public:
    using Json = Common::JsonNode;
    static constexpr const char* kEventCategory = "gameplay_event";

    static void SendGameplayEvent(const std::string& eventName, const Json& eventData);

    // What the events consist of.
    static Json GetBaseEventData(SimFrame& frame);
    static Json GetTeamsData(SimFrame& frame);
    static Json GetMonsterData(const BattleMonsterState& monster, SimFrame& frame);
    static Json GetMonsterSkills(const BattleMonster& monster, SimFrame& frame);
    /// From 1; 0 before the battle has begun.
    static int32_t GetTurn(SimFrame& frame);

    void MonoAwake() override;
    void MonoDestroy() override { _subscriptions.clear(); }

private:
    static void EventOnBattleStart();
    static void EventOnGameEnd(EventAnalyticsOnGameEnd& end);
    static void EventOnUseSkill(EventAnalyticsOnSkillEvent& event);
    static void EventOnStageChange(EventAnalyticsOnStageChange& change);
    static void EventOnMonsterFaint(EventAnalyticsOnMonsterFaint& faint);

    std::vector<SimKit::Subscription> _subscriptions;
    Engine::Subscription _startListener;
};

}  // namespace Ostrels
