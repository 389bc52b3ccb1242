#pragma once
#include <string>

#include "client/widgets/HideSequence.h"
#include "engine/ui/Text.h"
#include "simulation/kit/Subscriptions.h"
#include "simulation/schema/Events.h"

namespace Ostrels {

/// Names the creature that launches a skill, and the skill, until it is on its way.
class CenterMessageUI : public MonoObject {
    ENGINE_CLASS(CenterMessageUI, MonoObject) {
        FIELD(_canvasGroup, Engine::Required);
        FIELD(_message, Engine::Required);
        FIELD(_titleMessage, Engine::Required);
        FIELD(_hideSequence, Engine::Required);
    }

public:
    void Show(const std::string& title, const std::string& message);
    void Hide();
    void InitialSetup() override { _canvasGroup->SetAlpha(0); }
    void MonoAwake() override;
    void MonoStart() override { _hideSequence->SetOnHidePosition(); }
    void MonoDestroy() override;

private:
    void OnSkillEvent(const EventOnSkillEvent& event);
    void Move(bool shown);

    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    Engine::Ref<Engine::Text> _message, _titleMessage;
    Engine::Ref<HideSequence> _hideSequence;
    bool _isEnable = false;
    Engine::TweenRef _sequence;
    SimKit::Subscription _skillEvents;
};

}  // namespace Ostrels
