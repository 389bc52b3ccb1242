// The buttons around the cards.
#pragma once
#include <string>

#include "client/battle/ui/BattleViewObject.h"
#include "client/widgets/Bars.h"
#include "client/widgets/HideSequence.h"
#include "framework/ui/widgets/UIButton.h"

namespace Ostrels {

/// Goes on to the next creature, and after the last one ends the choosing. Shows the time that is left.
class BattleEndOfTurnButtonUI : public BattleViewObject, public IUpdate {
    ENGINE_CLASS(BattleEndOfTurnButtonUI, BattleViewObject) {
        FIELD(_button, Engine::Required);
        FIELD(_pivot, Engine::Required);
        FIELD(_hideSequence, Engine::Required);
        FIELD(_text, Engine::Required);
        FIELD(_timerText);
        FIELD(_timerBar, Engine::Required);
    }

public:
    void Action();
    void SetHighlighted(bool highlighted);
    void SetText(const std::string& text);
    void InitialSetup() override;
    void MonoUpdate(float deltaTime) override;
    void MonoDestroy() override;
    void OnSimulationUpdateView(SimFrame& frame, float deltaTime) override;

private:
    void UpdateTimer(SimFrame& frame, float deltaTime);

    Engine::Ref<UIButton> _button;
    Engine::Ref<Engine::SceneObject> _pivot;
    Engine::Ref<HideSequence> _hideSequence;
    Engine::Ref<Engine::Text> _text, _timerText;
    Engine::Ref<BarUI> _timerBar;
    bool _highlighted = false;
    float _lastTimerValue = 0;  // seconds
    std::string _lastText;
    Engine::TweenRef _highlightTween, _changeTextTween;
};

/// Back to the creature before.
class PreviousButtonUI : public BattleViewObject {
    ENGINE_CLASS(PreviousButtonUI, BattleViewObject) {
        FIELD(_button, Engine::Required);
        FIELD(_pivot, Engine::Required);
    }

public:
    void Show() { Set(true); }
    void Hide() { Set(false); }
    void InitialSetup() override;
    void MonoDestroy() override;
    void OnSimulationUpdateView(SimFrame& frame, float deltaTime) override;

private:
    void Set(bool active);

    Engine::Ref<UIButton> _button;
    Engine::Ref<Engine::SceneObject> _pivot;
    bool _active = false;
    Engine::TweenRef _sequence;
};

/// Takes the selected creature off the field without a card.
class SwitchButtonUI : public MonoObject, public IUpdate {
    ENGINE_CLASS(SwitchButtonUI, MonoObject) {
        FIELD(_button, Engine::Required);
        FIELD(_highlight, Engine::Required);
    }

public:
    void SendSwitchCommand();
    void SetHighlight(bool highlighted);
    void SetInteractable(bool interactable) { _button->SetInteractable(interactable); }
    void InitialSetup() override;
    void MonoDestroy() override;
    void MonoUpdate(float deltaTime) override;

private:
    Engine::Ref<UIButton> _button;
    Engine::Ref<Engine::CanvasGroup> _highlight;
    bool _highlighted = false;
    Engine::TweenRef _tween;
};

/// Asks whether to give up.
class BagButtonUI : public BattleViewObject {
    ENGINE_CLASS(BagButtonUI, BattleViewObject) {
        FIELD(_button, Engine::Required);
        FIELD(_hideSequence, Engine::Required);
    }

public:
    void InitialSetup() override;
    void MonoDestroy() override;
    void OnSimulationUpdateView(SimFrame& frame, float deltaTime) override;

private:
    Engine::Ref<UIButton> _button;
    Engine::Ref<HideSequence> _hideSequence;
};

}  // namespace Ostrels
