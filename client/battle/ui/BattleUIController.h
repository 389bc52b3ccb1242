#pragma once
#include <cstdint>

#include "client/battle/view/BattleInterface.h"
#include "framework/core/objects/MonoObject.h"
#include "simulation/schema/Events.h"

namespace Ostrels {

/// Leads through the screens of a battle: each state is a node of the navigation graph, and the course of the battle
/// says which.
class BattleUIController : public MonoObject, public IBattleUIController {
    ENGINE_CLASS(BattleUIController, MonoObject) {}

public:
    enum class State : int32_t {
        None = 0,
        InGame = 1,
        Switch = 2,
        // Until they are answered, the battle does not change them.
        Surrender = 3,
        ConfirmEndTurn = 4,
        End = 5,  // for good
        StopSpectating = 6
    };

    State CurrentState() const { return _currentState; }
    void SwitchState(State state);
    void OpenConfirmEndTurnUI() { SwitchState(State::ConfirmEndTurn); }

    void OnBattleCreate() override;
    void OnBattleDispose() override;
    void Update() override;
    void OpenSurrenderUI() override { SwitchState(State::Surrender); }
    void OpenStopSpectatingUI() override { SwitchState(State::StopSpectating); }

private:
    void Ask(State state);
    void OnGameEnd(const EventOnGameEnd& end);

    State _currentState = State::None;
    bool _isDisposed = false;
    Engine::Subscription _endListener;
};

}  // namespace Ostrels
