/*
 * A screen that turns the expiry time of a found match into a countdown text on each update, while
 * its buttons and description are only held as references.
 */
#pragma once
#include "client/match/room/MatchmakingState.h"
#include "engine/ui/Text.h"
#include "framework/core/objects/ContextObjects.h"
#include "framework/ui/navigation/UIContent.h"
#include "framework/ui/widgets/UIButton.h"

namespace Ostrels {

/// How long a match that was found can still be accepted.
class MatchmakingConfirmMatchUI : public UIContent, public IUpdate {
    ENGINE_CLASS(MatchmakingConfirmMatchUI, UIContent) {
        FIELD(_acceptButton, Engine::Required);
        FIELD(_cancelButton, Engine::Required);
        FIELD(_descriptionText, Engine::Required);
        // Required like the other three, so MonoUpdate writes to it without a test.
        FIELD(_timeText, Engine::Required);
    }

public:
    void MonoUpdate(float deltaTime) override;

private:
    Engine::Ref<UIButton> _acceptButton, _cancelButton;
    Engine::Ref<Engine::Text> _descriptionText, _timeText;
};

}  // namespace Ostrels
