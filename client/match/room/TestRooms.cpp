#include "client/match/room/TestRooms.h"

#include "client/LocalizationKeys.h"
#include "client/match/realtime/RealtimeModule.h"
#include "client/match/room/BattleRoom.h"
#include "client/match/session/LocalBattleController.h"
#include "framework/core/modules/Core.h"

namespace Ostrels {

void TestMatchmaking::OnDisconnected(DisconnectCause cause, const std::string& message, bool fatalError) {
    if (!fatalError) return;
    Logger::LogError("Disconnected from the server: " + std::to_string(static_cast<int>(cause)) + " " + message);
    _battleRoom.ChangeState<IdleState>(Disconnected(message));
}

void TestSpectatorState::OnEnterState(RoomState*, const std::any&) {
    _battleRoom.Client()->Disconnect(DisconnectCause::DisconnectByClientLogic);
    const bool hasStarted = Core::GetModule<LocalBattleController>()->StartPracticeBattle("", true);
    _battleRoom.ChangeState<IdleState>(
        {hasStarted ? "" : LocalizationKeys::GetErrorTranslation("error_failed_start_practice")});
}

void TestSpectatorState::OnDisconnected(DisconnectCause, const std::string& message, bool fatalError) {
    if (fatalError) _battleRoom.ChangeState<SelectTeamState>(true, Disconnected(message));
}

}  // namespace Ostrels
