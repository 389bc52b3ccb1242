#include "client/match/room/BattleRoomPhase.h"

#include "client/LocalizationKeys.h"
#include "client/match/realtime/RealtimeModule.h"
#include "client/match/room/BattleRoom.h"
#include "framework/core/modules/Core.h"
#include "framework/ui/TextTranslation.h"

namespace Ostrels {
namespace {

constexpr float LongestConnect = 30;  // seconds, with joining

/// The cause that the game's own reasons come behind.
constexpr std::string_view OwnDecision = "Disconnect by client logic ";

}  // namespace

StateInfo BattleRoomPhase::Disconnected(std::string message, const char* result) {
    if (message.starts_with(OwnDecision)) message.erase(0, OwnDecision.size());
    message.erase(message.find_last_not_of(' ') + 1);  // a cause alone ends with a blank
    const std::string told = LocalizationKeys::GetTextTranslation(result);
    std::string reason;
    const bool isForPlayers = LocalizationKeys::TryGetTranslation("Texts/" + message, reason);
    return {isForPlayers ? told + ": " + reason : told};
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
    Logger::Log("Gave up the room: " + reason);
    OnDisconnected(DisconnectCause::DisconnectByClientLogic, reason, true);
}

}  // namespace Ostrels
