#include "client/api/helpers/SocketEvents.h"

#include <algorithm>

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

bool SocketEvents::Raise(std::string_view name, const SocketIOResponse& response) const {
    const auto row = std::ranges::find(Rows, name, &Row::Name);
    if (row == std::end(Rows)) return false;
    (this->*row->Event).Raise(response);
    return true;
}

}  // namespace Ostrels
