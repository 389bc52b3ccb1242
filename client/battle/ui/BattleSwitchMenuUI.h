// Choosing who comes onto the field.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "client/match/session/ISimulationViewUpdate.h"
#include "client/widgets/Bars.h"
#include "client/widgets/GrayScaleEffect.h"
#include "engine/ui/Button.h"
#include "framework/ui/navigation/UIContent.h"
#include "framework/ui/widgets/UIButton.h"
#include "simulation/kit/References.h"

namespace Ostrels {

struct BattleMonsterState;

/// One creature of the player.
class BattleSwitchMenuItemUI : public MonoObject {
    // The level and the status are not marked as required, so code that touches them has to allow
    // for an empty reference; the other references may be counted on.
    ENGINE_CLASS(BattleSwitchMenuItemUI, MonoObject) {
        FIELD(_monsterName, Engine::Required);
        FIELD(_monsterLevel);
        FIELD(_hpSlider, Engine::Required);
        FIELD(_button, Engine::Required);
        FIELD(_portrait, Engine::Required);
        FIELD(_status);
        FIELD(_grayScaleEffect, Engine::Required);
        FIELD(_faintBackground, Engine::Required);
        FIELD(_highlight, Engine::Required);
        FIELD(_animDuration);
    }

public:
    enum class State : int32_t { None = 0, Normal = 1, Disabled = 2, Selected = 3, Faint = 4 };

    void UpdateMonster(const BattleMonsterState& monsterState);
    // Selected() answers from the state set here, so the choice is kept in no second flag.
    void SetState(State state, bool force = false);
    // A new action takes the place of the old one and is not added to it; an empty function
    // removes it.
    void SetAction(std::function<void()> onClick) { _onButtonClick = std::move(onClick); }
    SimKit::EntityRef MonsterRef() const { return _monsterRef; }
    // None, Normal, Disabled and Faint alike count as not selected.
    bool Selected() const { return _state == State::Selected; }

    void InitialSetup() override;
    void MonoDestroy() override;

private:
    void SetCondition(const std::string& condition);

    Engine::Ref<Engine::Text> _monsterName, _monsterLevel;
    Engine::Ref<BarUI> _hpSlider;
    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Engine::SceneObject> _portrait, _status;
    Engine::Ref<GrayScaleEffect> _grayScaleEffect;
    Engine::Ref<Engine::Image> _faintBackground;
    Engine::Ref<Engine::CanvasGroup> _highlight;
    float _animDuration = 0.2f;

    // What the function captures is kept alive until the next SetAction or the end of the item.
    std::function<void()> _onButtonClick;
    SimKit::EntityRef _monsterRef;
    // With None at the start, Selected() is false before a state has been set.
    State _state = State::None;
    std::string _condition;
    Engine::TweenRef _sequence;
};

/// Either one creature in place of another, which may be cancelled, or as many as the battle demands.
class BattleSwitchMenuUI : public UIContent, public ISimulationViewUpdate {
    // The list of items is the one field that is not required, so it may be empty and its length
    // is no given.
    ENGINE_CLASS(BattleSwitchMenuUI, UIContent) {
        FIELD(_monsterUIs);
        FIELD(_message, Engine::Required);
        FIELD(_timerBar, Engine::Required);
        FIELD(_manualSwitchButtons, Engine::Required);
        FIELD(_forceSwitchButtons, Engine::Required);
        FIELD(_confirmButton, Engine::Required);
        FIELD(_manualSwitchButton, Engine::Required);
        FIELD(_cancelButton, Engine::Required);
    }

public:
    enum class Mode : int32_t { ManualSwitch = 0, ForceSwitch = 1 };

    std::string SimulationRunnerId() override;
    void OnSimulationUpdateView(SimFrame& frame, float deltaTime) override;
    void MonoAwake() override;
    void MonoDestroy() override;

protected:
    /// Without a line no view update follows until it is back.
    void OnUIInitialized(const InitializationData& /*initData*/) override { ShowMonsters(); }

private:
    using Item = BattleSwitchMenuItemUI;
    // OnUIInitialized calls this when the screen opens, before a view update need have come. It is
    // handed no frame and must not count on OnSimulationUpdateView having run.
    void ShowMonsters();
    void SelectMonster(size_t buttonIndex);
    void SendConfirmSwitchCommand();
    void SendCancelSwitchCommand();
    void SetMessage();
    // The number has to match exactly, it is not a minimum: with two creatures demanded, one
    // selected is too few and three are too many. If none is demanded, an empty selection passes.
    bool IsValidSwitch() const { return _selectedMonsters.size() == GetNumberOfRequestedMonstersForSwitch(); }
    size_t GetNumberOfRequestedMonstersForSwitch() const;
    /// It is promised to another place.
    bool IsMonsterOnOtherPendingSwitch(const BattleMonsterState& monsterState) const;

    std::vector<Engine::Ref<Item>> _monsterUIs;  // in the order of the team
    Engine::Ref<Engine::Text> _message;
    Engine::Ref<BarUI> _timerBar;
    Engine::Ref<Engine::SceneObject> _manualSwitchButtons, _forceSwitchButtons;
    Engine::Ref<UIButton> _confirmButton, _manualSwitchButton, _cancelButton;

    Mode _mode = Mode::ManualSwitch;
    // A creature may stand here only once. IsValidSwitch compares nothing but the size, so the
    // same one entered twice would pass for a demand of two.
    std::vector<SimKit::EntityRef> _selectedMonsters;
    float _lastTimerValue = 0;  // seconds
    bool _sendCancelSwitchCommand = false;
};

}  // namespace Ostrels
