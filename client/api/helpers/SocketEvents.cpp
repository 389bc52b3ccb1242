#include "client/api/helpers/SocketEvents.h"

namespace Ostrels {
namespace {

struct Row {
    std::string_view Name;
    SocketEvents::Event SocketEvents::*Event;
};
constexpr Row Rows[] = {
    {SocketEvents::USER_JOINED_PRIVATE_ROOM, &SocketEvents::OnUserJoinedPrivateRoom},
    {SocketEvents::USER_RECONNECTED, &SocketEvents::OnUserReconnected},
    {SocketEvents::ROOM_TURN_CHANGED, &SocketEvents::OnRoomTurnChanged},
    {SocketEvents::ROOM_UPDATED, &SocketEvents::OnRoomUpdated},
    {SocketEvents::MATCH_FOUND, &SocketEvents::OnMatchFound},
    {SocketEvents::BATTLE_START, &SocketEvents::OnBattleStart},
    {SocketEvents::JOIN_ROOM, &SocketEvents::OnJoinRoom},
    {SocketEvents::RECONNECT, &SocketEvents::OnReconnect},
    {SocketEvents::DEPOSIT_PENDING, &SocketEvents::OnDepositPending},
    {SocketEvents::DEPOSIT_CONFIRMED, &SocketEvents::OnDepositConfirmed},
    {SocketEvents::USER_NOTIFICATION, &SocketEvents::OnUserNotification},
    {SocketEvents::USER_ALREADY_ONLINE, &SocketEvents::OnUserAlreadyOnline},
    {SocketEvents::USER_LOGIN, &SocketEvents::OnUserLogin},
    {SocketEvents::HEARBEAT_REQUEST, &SocketEvents::OnHeartbeatRequest},
    {SocketEvents::HEARBEAT_RESPONSE, &SocketEvents::OnHeartbeatResponse},
    {SocketEvents::ACCEPT_MATCH, &SocketEvents::OnAcceptMatch},
    {SocketEvents::MATCH_CANCELED, &SocketEvents::OnMatchCanceled},
    {SocketEvents::RE_QUEUE, &SocketEvents::OnReQueue},
    {SocketEvents::MATCH_REWARDS_READY, &SocketEvents::OnMatchRewardsReady},
};

}  // namespace

void SocketEvents::Raise(std::string_view name, const SocketIOResponse& response) const {
    for (const Row& row : Rows) {
        if (row.Name == name) (this->*row.Event).Raise(response);
    }
}

}  // namespace Ostrels
