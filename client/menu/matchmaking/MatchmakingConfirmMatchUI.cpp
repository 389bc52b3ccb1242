/*
 * Writes the whole seconds left to accept a found match on each update, as long as the matchmaking
 * state has an expiry time.
 */
#include "client/menu/matchmaking/MatchmakingConfirmMatchUI.h"

#include "client/GameCore.h"
#include "client/match/room/BattleRoom.h"
#include "client/widgets/ClockText.h"

namespace Ostrels {

void MatchmakingConfirmMatchUI::MonoUpdate(float) {
    const auto expireTime = GameCore::BattleRoom()->GetRoomState<MatchmakingState>().AcceptEventData();
    if (!expireTime) return;
    const auto remaining =
        std::chrono::duration_cast<std::chrono::seconds>(*expireTime - MatchmakingState::Clock::now());
    // After the end the last text stays. Full hours are dropped: 3725 seconds become 125.
    if (remaining.count() >= 0) _timeText->SetText(ClockText(remaining % std::chrono::hours(1)));
}

}  // namespace Ostrels
