#pragma once
#include <memory>

#include "client/battle/view/BattleInput.h"
#include "client/battle/view/BattleInterface.h"
#include "client/battle/view/BattleMonsterSelector.h"
#include "client/battle/view/BattleSlots.h"
#include "client/battle/view/BattleState.h"
#include "client/match/session/ISimulationViewUpdate.h"
#include "framework/core/modules/MonoModule.h"

namespace Ostrels {

/// The centre of a battle's view, in the battle scene; GameCore::BattleViewController finds it. It refreshes the mirror
/// of the battle, the selection and the user interface, in this order, before any other view object gets its turn.
class BattleViewController : public MonoModule, public ISimulationViewUpdate, public ILateUpdate {
    ENGINE_CLASS(BattleViewController, MonoModule) { FIELD(_uiController); }

public:
    BattleMonsterSelector& MonsterSelector() { return _monsterSelector; }
    BattleInput& Input() { return *_input; }
    Client::BattleState& State() { return *_state; }
    const Client::BattleSlots& Slots() const { return *_slots; }
    // Null in a scene without a user interface.
    IBattleUIController* UIController() const { return _uiController.Get(); }
    IBattleActionController* ActionController() const { return _actionController.get(); }

    /// In the mirror of the running battle; null while that does not know the creature.
    static BattleMonsterState* FindMonster(SimKit::EntityRef monster);

    /// Told after a choice of the player went out.
    Engine::Event<InputType> OnSendInput;

    /// The battle runs and nobody plays it here.
    bool IsSpectating() const;
    /// Which player a spectator follows, in the match's order.
    int32_t SpectatorPerspective() const { return _spectatorPerspective; }
    void SwitchSpectatePerspective(int32_t playerSlot) { _spectatorPerspective = playerSlot; }
    void EndSpectate();

    void Surrender();
    void OpenSurrenderUI();
    void OpenStopSpectatingUI();

    void OnModuleCreate() override;
    void Dispose() override;
    void MonoLateUpdate(float deltaTime) override;
    std::string SimulationRunnerId() override;
    int32_t GetSimulationUpdatePriority() override { return 1000; }
    void OnSimulationUpdateView(SimFrame& frame, float deltaTime) override;

private:
    BattleMonsterSelector _monsterSelector;
    Engine::Ref<IBattleUIController> _uiController;
    std::unique_ptr<BattleInput> _input;
    std::unique_ptr<Client::BattleState> _state;
    std::unique_ptr<Client::BattleSlots> _slots;
    std::unique_ptr<IBattleActionController> _actionController;
    int32_t _spectatorPerspective = 0;
};

}  // namespace Ostrels
