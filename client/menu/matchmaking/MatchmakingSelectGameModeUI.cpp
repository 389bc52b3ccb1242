/*
 * Turns a click on a mode button into a start of the battle room with the matching queue. The
 * screen connects its buttons from one table on waking, while MatchmakingButton takes the queue
 * from its own field.
 */
#include "client/menu/matchmaking/MatchmakingSelectGameModeUI.h"

#include "client/GameCore.h"
#include "client/api/sources/SocketModule.h"
#include "client/match/room/BattleRoom.h"

namespace Ostrels {

void MatchmakingSelectGameModeUI::MonoAwake() {
    // After an outage it would be a while until the next try, and the queues need it.
    if (SocketModule* const socket = GameCore::Socket()) socket->Reconnect();
    const std::pair<Engine::Ref<Engine::Button>, QueueType> modes[] = {{_competitiveButton, QueueType::Ranked},
                                                                       {_quickPlayButton, QueueType::QuickPlay},
                                                                       {_practiceButton, QueueType::Practice},
                                                                       {_friendlyButton, QueueType::Private}};
    // The queue type is copied into the handler, because the table is gone by the time a click
    // arrives.
    for (const auto& [button, queueType] : modes)
        button->OnClick().Add([queueType = queueType] { SelectGameMode(queueType); });
}

void MatchmakingSelectGameModeUI::SelectGameMode(QueueType queueType) {
    GameCore::BattleRoom()->Start(queueType);
}

void MatchmakingButton::OnClickAction() {
    GameCore::BattleRoom()->Start(_queueType);
}

}  // namespace Ostrels
