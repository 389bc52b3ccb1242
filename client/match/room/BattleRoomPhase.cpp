#include "client/match/room/BattleRoomPhase.h"

#include "client/match/realtime/RealtimeModule.h"
#include "client/match/room/BattleRoom.h"
#include "framework/core/modules/Core.h"
#include "framework/ui/TextTranslation.h"

namespace Ostrels {
namespace {

constexpr float LongestConnect = 30;  // seconds, with joining

}  // namespace

StateInfo BattleRoomPhase::Disconnected(const std::string& message) {
    const std::string reason = message.substr(0, message.find_last_not_of(' ') + 1);  // a cause alone ends with a blank
    return {LocalizationKeys::GetTextTranslation("Disconnected from the server") + ": " +
            LocalizationKeys::GetTextTranslation(reason)};
}

void BattleRoomPhase::Connect(const std::string& userId) {
    const BattleSetup& match = *_battleRoom.BattleSetup();
    _connectionTimeLeft = LongestConnect;
    _battleRoom.Client()->Connect(userId, match.Region, match.GameVersion);
}

bool BattleRoomPhase::WaitUntilConnected() {
    if (_battleRoom.IsConnected()) return true;
    _connectionTimeLeft -= Core::Time()->DeltaTime();
    if (_connectionTimeLeft <= 0) GiveUp("The server does not answer");
    return false;
}

void BattleRoomPhase::GiveUp(const std::string& reason) {
    RealtimeModule& realtime = *_battleRoom.Client();
    if (realtime.Client() && !realtime.Client()->IsDisconnected())
        return realtime.Disconnect(DisconnectCause::DisconnectByClientLogic, reason);  // which is told in a moment
    OnDisconnected(DisconnectCause::DisconnectByClientLogic, reason, true);
}

}  // namespace Ostrels
