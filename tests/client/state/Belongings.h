#pragma once
#include <map>
#include <string>

#include "client/state/user/Teams.h"
#include "client/state/user/TrainingCenterModule.h"
#include "client/state/user/User.h"
#include "client/state/user/UserBattlePasses.h"
#include "client/state/user/UserInfo.h"
#include "client/state/user/UserItems.h"
#include "client/state/user/UserMissions.h"

namespace Ostrels {

/// All that a player would miss, in words: a line for each thing.
inline std::string TellBelongings() {
    const User& user = *GameCore::User();
    std::map<std::string, int64_t> items;
    for (const UserItemPtr& item : user.Items().List()) items[item->ItemId] += item->Quantity();
    std::string text = user.Info().Name() + " " + user.Info().Avatar() + "\n";
    for (const auto& [key, quantity] : items) {
        text += key + " " + std::to_string(quantity);
        if (user.Items().GetTotalItemQuantity(key) != quantity) text += ", counted otherwise";
        text += "\n";
    }
    for (const UserMonsterPresetPtr& preset : user.TrainingCenter().Presets().List()) {
        text += "preset " + preset->Serialize().ToText() + "\n";
    }
    for (const UserMonsterPtr& monster : user.TrainingCenter().UserMonsters().List()) {
        text += monster->MonsterId + " knows " + std::to_string(monster->Skills.size()) + "\n";
    }
    for (const TeamPtr& team : user.Teams().List()) text += "team " + team->Serialize().ToText() + "\n";
    for (const MissionPtr& mission : user.Missions().List()) {
        text += mission->MissionId + " " + std::to_string(mission->CalculateProgress().first) +
                (mission->Claimed ? " claimed\n" : "\n");
    }
    for (const UserBattlePassPtr& pass : user.BattlePasses().BattlePasses()) {
        text += "pass " + std::to_string(pass->CurrentExp) + (pass->IsPremium ? " premium" : "");
        for (const UserBattlePassStep& step : pass->Steps) text += " " + std::to_string(static_cast<int>(step.State));
        text += "\n";
    }
    return text;
}

}  // namespace Ostrels
