/*
 * A waiting screen driven in two ways: by the state changes it subscribes to on waking, and by
 * updates for its clock. It keeps no copy of the search data and reads them from the battle room
 * when it needs them.
 */
#pragma once
#include "client/match/room/MatchmakingState.h"
#include "client/menu/team/MyTeamUIModels.h"
#include "engine/ui/Text.h"
#include "framework/core/objects/ContextObjects.h"
#include "framework/ui/navigation/UIContent.h"
#include "framework/ui/widgets/UIButton.h"

namespace Ostrels {

/// Waiting for an opponent. The way out is the button.
class MatchmakingSearchUI : public UIContent, public IUpdate {
    ENGINE_CLASS(MatchmakingSearchUI, UIContent) {
        FIELD(_button, Engine::Required);
        FIELD(_searchText, Engine::Required);
        FIELD(_buttonText, Engine::Required);
        FIELD(_timeInQueueText, Engine::Required);
        FIELD(_codeText, Engine::Required);
        FIELD(_codeContainer, Engine::Required);
        FIELD(_copyCodeButton, Engine::Required);
        // The only optional reference, so it is tested before use.
        FIELD(_models);
    }

public:
    void MonoAwake() override;
    void MonoUpdate(float deltaTime) override;

protected:
    void OnUIInitialized(const InitializationData& initData) override;

private:
    void OnStateChanged(MatchmakingStep state);

    Engine::Ref<UIButton> _button;
    Engine::Ref<Engine::Text> _searchText, _buttonText, _timeInQueueText, _codeText;
    Engine::Ref<Engine::SceneObject> _codeContainer;
    Engine::Ref<Engine::Button> _copyCodeButton;
    Engine::Ref<MyTeamUIModels> _models;  // of the team that waits
    // Connects the matchmaking state to OnStateChanged. It is kept as a member because the handler
    // captures this.
    Engine::Subscription _stateListener;
};

}  // namespace Ostrels
