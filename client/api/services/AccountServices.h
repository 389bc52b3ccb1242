// The player's account: profile, inventory, notifications and teams.
#pragma once
#include <string>
#include <vector>

#include "client/api/BackendService.h"
#include "client/api/services/ModifyItemsResponse.h"
#include "client/state/user/Team.h"
#include "client/state/user/UserConfig.h"
#include "client/state/user/UserInfo.h"

namespace Ostrels {

class UserService : public BackendService {
public:
    static Handle<UserInfo> GetUser();
    static Handle<bool> UpdateUser(const Json& body);
    static Handle<bool> ChangeName(const std::string& newName);
    static Handle<bool> ChangeAvatar(const std::string& newAvatar);
    static Handle<UserConfig> GetConfig();
    static Handle<bool> UpdateConfig(const std::string& key, const Json& data);
};

class ItemsService : public BackendService {
public:
    static Handle<std::vector<UserItemPtr>> GetUserItems();
    /// By the keys of the items. Loads the missions anew, too.
    static Handle<ModifyItemsResponse> ExchangeUserItems(const std::string& fromId, const std::string& toId,
                                                         int32_t quantity);
    // By the ids of inventory entries.
    static Handle<ModifyItemsResponse> BurnUserItems(const std::string& itemId);
    static Handle<ModifyItemsResponse> BurnAllUserItems(const std::vector<std::string>& itemsId);
};

class NotificationService : public BackendService {
public:
    static Handle<bool> ReadNotification(int32_t notificationId);
    /// Switched off: there is no request, and the handle is null.
    static Handle<std::vector<Json>> GetNotifications();
};

class TeamsService : public BackendService {
public:
    /// By their order.
    static Handle<std::vector<TeamPtr>> GetTeams();
    // The backend's team, or Team::DEFAULT().
    static Handle<TeamPtr> Create(const Team& team);
    static Handle<TeamPtr> UpdateTeam(const Team& team);
};

}  // namespace Ostrels
