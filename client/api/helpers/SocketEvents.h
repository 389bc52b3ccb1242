#pragma once
#include <string_view>

#include "client/api/sources/SocketIOResponse.h"
#include "engine/world/Event.h"

namespace Ostrels {

/// The events that the backend sends, each for anybody to listen to. Main thread.
class SocketEvents {
public:
    using Event = Engine::Event<const SocketIOResponse&>;

    static constexpr const char* USER_JOINED_PRIVATE_ROOM = "user_joined_private_room";
    static constexpr const char* USER_RECONNECTED = "user_reconnected";
    static constexpr const char* ROOM_TURN_CHANGED = "room_turn_changed";
    static constexpr const char* ROOM_UPDATED = "room_updated";
    static constexpr const char* MATCH_FOUND = "match_found";
    static constexpr const char* BATTLE_START = "battle_start";
    static constexpr const char* JOIN_ROOM = "join_room";
    static constexpr const char* RECONNECT = "reconnect";
    static constexpr const char* DEPOSIT_PENDING = "deposit_pending";
    static constexpr const char* DEPOSIT_CONFIRMED = "deposit_confirmed";
    static constexpr const char* USER_NOTIFICATION = "user_notification";
    static constexpr const char* USER_ALREADY_ONLINE = "user_already_online";
    static constexpr const char* USER_LOGIN = "login";
    static constexpr const char* HEARBEAT_REQUEST = "heartbeat-request";
    static constexpr const char* HEARBEAT_RESPONSE = "heartbeat-response";
    static constexpr const char* ACCEPT_MATCH = "accept_match";
    static constexpr const char* MATCH_CANCELED = "match_canceled";
    static constexpr const char* RE_QUEUE = "re_queue";
    static constexpr const char* MATCH_REWARDS_READY = "match_rewards_ready";

    Engine::Event<> OnConnect;
    Engine::Event<> OnDisconnect;

    Event OnUserJoinedPrivateRoom;
    Event OnUserReconnected;
    Event OnRoomTurnChanged;
    Event OnRoomUpdated;
    /// With the description of the match: BattleSetup::Deserialize reads the first value.
    Event OnMatchFound;
    Event OnBattleStart;
    Event OnJoinRoom;
    Event OnReconnect;
    Event OnDepositPending;
    Event OnDepositConfirmed;
    /// With a Notification.
    Event OnUserNotification;
    Event OnUserAlreadyOnline;
    Event OnUserLogin;
    Event OnHeartbeatRequest;
    Event OnHeartbeatResponse;
    Event OnAcceptMatch;
    Event OnMatchCanceled;
    Event OnReQueue;
    /// With MatchService::MatchRewards.
    Event OnMatchRewardsReady;

    /// Raises the event of that name. False when it has none.
    bool Raise(std::string_view name, const SocketIOResponse& response) const;
};

}  // namespace Ostrels
