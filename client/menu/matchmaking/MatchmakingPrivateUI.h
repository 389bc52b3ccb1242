#pragma once
#include <string>

#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "framework/ui/navigation/UIContent.h"

namespace Ostrels {

/// The code under which friends meet: the player's own, or that of the friend.
class MatchmakingPrivateUI : public UIContent {
    ENGINE_CLASS(MatchmakingPrivateUI, UIContent) {
        FIELD(_codeLengthRange);
        FIELD(_codeInput, Engine::Required);
        FIELD(_confirmButton, Engine::Required);
        FIELD(_typeButton);
    }

public:
    bool IsValidCode(const std::string& code) const;
    void OnInputValueChange(const std::string& text);
    void SelectCode();

    void MonoAwake() override;

protected:
    void OnUIInitialized(const InitializationData& initData) override;
    void OnUIUpdateCustomData(std::any& customData) override;

private:
    glm::ivec2 _codeLengthRange{4, 12};  // both included
    Engine::Ref<Engine::InputField> _codeInput;
    Engine::Ref<Engine::Button> _confirmButton;
    Engine::Ref<Engine::Button> _typeButton;  // for another code in place of the present one
    std::string _teamId;
};

}  // namespace Ostrels
