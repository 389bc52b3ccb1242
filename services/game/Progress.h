#pragma once
#include <string>

#include "common/json/JsonNode.h"
#include "services/game/Backend.h"
#include "services/game/Inventory.h"

namespace Ostrels::Online {

// How far one player has come: the missions of the day, the battle passes, and what they may still buy and draw.
// Whatever can't be done ends the request with a Refusal.
class Progress {
public:
    Progress(const Backend& backend, std::string user) : _backend(backend), _user(std::move(user)) {}

    // Tells today's missions that something happened, by the event that the economy gives them.
    void Count(const std::string& event, int64_t times = 1);
    // Draws them first when the day is new.
    Common::JsonNode MissionsToJson();
    // The battle-pass experience that the mission brings.
    int64_t ClaimMission(const std::string& id);
    void ClaimDailyReward(Inventory& inventory);

    Common::JsonNode BattlePassesToJson() const;
    void AddExp(const std::string& pass, int64_t exp);
    const GameContent::BattlePass& Unlock(const std::string& pass, Inventory& inventory);
    // Steps are numbered from 1; what comes again and again has the numbers after the last step.
    void ClaimStep(const std::string& pass, int64_t reward, Inventory& inventory);

    struct Purchases {
        int64_t Today = 0;
        int64_t ThisWeek = 0;
        int64_t Ever = 0;
    };
    Purchases PurchasesOf(const GameContent::Offer& offer) const;
    // One more, if the offer's limits allow it. Gives those before.
    Purchases CountPurchase(const GameContent::Offer& offer);
    int64_t DrawsToday(const GameContent::Gacha& gacha) const;
    // So many more, if the gacha's limit allows it.
    void CountDraws(const GameContent::Gacha& gacha, int64_t times);

private:
    struct Standing {
        int64_t Exp = 0;
        bool IsPremium = false;
    };

    void DrawMissions();
    int64_t ClaimedMissions() const;
    const GameContent::BattlePass& GetPass(const std::string& id) const;
    Standing StandingIn(const GameContent::BattlePass& pass) const;
    bool IsClaimed(const GameContent::BattlePass& pass, int64_t reward) const;
    // The repeated rewards on offer: claimed ones make room for new ones.
    int64_t CountRepeats(const GameContent::BattlePass& pass) const;
    Common::JsonNode Describe(const GameContent::BattlePass& pass) const;

    const Backend& _backend;
    const std::string _user;
};

}  // namespace Ostrels::Online
