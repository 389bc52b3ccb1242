// The choice of a queue.
#pragma once
#include "client/api/services/MatchServices.h"
#include "engine/ui/Button.h"
#include "framework/ui/navigation/UIContent.h"
#include "framework/ui/navigation/UINavigationButtons.h"

namespace Ostrels {

// Offers four queues with one button for each. The handlers added on waking call SelectGameMode,
// which is static because it needs nothing from the screen.
class MatchmakingSelectGameModeUI : public UIContent {
    ENGINE_CLASS(MatchmakingSelectGameModeUI, UIContent) {
        // All four are required, as MonoAwake uses each of them without a test.
        FIELD(_competitiveButton, Engine::Required);
        FIELD(_quickPlayButton, Engine::Required);
        FIELD(_practiceButton, Engine::Required);
        FIELD(_friendlyButton, Engine::Required);
    }

public:
    using QueueType = MatchmakingService::QueueType;

    /// The battle room leads on from here.
    static void SelectGameMode(QueueType queueType);

    void MonoAwake() override;

private:
    Engine::Ref<Engine::Button> _competitiveButton, _quickPlayButton, _practiceButton, _friendlyButton;
};

/// Starts a queue from any screen.
class MatchmakingButton : public UIActionOnClick {
    ENGINE_CLASS(MatchmakingButton, UIActionOnClick) { FIELD(_queueType); }

protected:
    void OnClickAction() override;

private:
    // Chosen for each button through the field. If it is left unset, OnClickAction passes None on
    // to the room.
    MatchmakingService::QueueType _queueType = MatchmakingService::QueueType::None;
};

}  // namespace Ostrels
