// The main screen of a battle.
#pragma once
#include <string>

#include "client/battle/ui/ActionMenuUI.h"
#include "client/battle/ui/BattleViewObject.h"
#include "client/widgets/HideSequence.h"
#include "framework/ui/navigation/UIContent.h"

namespace Ostrels {

/// One line that types itself.
class DialogueBoxUI : public MonoObject {
    ENGINE_CLASS(DialogueBoxUI, MonoObject) {
        FIELD(_showMessageDuration);
        FIELD(_hideSequence, Engine::Required);
    }

public:
    /// The message that is shown already only starts anew by `force`.
    void ShowMessage(const std::string& message, bool force = false);
    void Hide();
    /// Only if that is the message shown.
    void Hide(const std::string& lastMessage);
    void InitialSetup() override;
    void MonoDestroy() override { _showRef.Kill(); }

private:
    Enumerator Type(std::string message);

    float _showMessageDuration = 1;  // seconds for the whole message, however long
    Engine::Ref<HideSequence> _hideSequence;
    Engine::Ref<Engine::Text> text;
    RoutineRef _showRef;
    std::string _lastMessage;  // empty while hidden
};

/// Shows the cards while there is something to choose, and says when others or the line are waited for.
class BattleUI : public UIContent, public IUpdate, public ISimulationViewUpdate {
    ENGINE_CLASS(BattleUI, UIContent) {
        FIELD(userUI, Engine::Required);
        FIELD(dialogueBoxUI, Engine::Required);
    }

public:
    void MonoUpdate(float deltaTime) override;
    std::string SimulationRunnerId() override;
    void OnSimulationUpdateView(SimFrame& frame, float deltaTime) override;

private:
    void UpdateSelectedMonster(bool immediate);

    Engine::Ref<UserUI> userUI;
    Engine::Ref<DialogueBoxUI> dialogueBoxUI;
    int32_t _previousTurn = -1;
};

}  // namespace Ostrels
