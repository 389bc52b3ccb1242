/*
 * Resolves an owned tamer to its game data and to a battle setup entry. Lookups go in two steps:
 * Id finds the item among the user's items, and that item's ItemId finds the TamersData entry. The
 * text getters repeat this on each call and give an empty string when either step fails.
 */
#include "client/state/user/UserTamer.h"

#include "client/LocalizationKeys.h"
#include "client/state/gamedata/GameDataModule.h"
#include "client/state/user/User.h"
#include "client/state/user/UserItems.h"
#include "framework/services/Logger.h"

namespace Ostrels {

const TamerData* UserTamer::GetBaseData() const {
    const User* user = GameCore::User();
    UserItemPtr item;
    if (!user || !user->Items().TryGetItem(Id, item)) {
        Logger::LogWarning("Failed to get tamer item '" + Id + "'");
        return nullptr;
    }
    const TamerData* tamer = GameDataModule::FindItem<TamersData>(item->ItemId);
    if (!tamer) Logger::LogWarning("Failed to get tamer data '" + item->ItemId + "'");
    return tamer;
}

std::string UserTamer::Name() const {
    const TamerData* tamer = GetBaseData();
    return tamer ? LocalizationKeys::GetTamerName(tamer->Id()) : "";
}
std::string UserTamer::Description() const {
    const TamerData* tamer = GetBaseData();
    return tamer ? LocalizationKeys::GetTamerDescription(tamer->Id()) : "";
}

BattleSetup::SimTamer UserTamer::GetSimTamer() const {
    BattleSetup::SimTamer tamer;
    // Taken straight from the record, so this works without the user's items or the game data.
    tamer.Id = TamerId;
    return tamer;
}

}  // namespace Ostrels
