#pragma once
#include "client/menu/battlepass/BattlePassStepUI.h"
#include "framework/ui/widgets/BaseGridController.h"

namespace Ostrels {

/// The track: the regular steps, the mark, and the steps that repeat.
class BattlePassStepsUI : public BaseGridController<BattlePassStepUI> {
    ENGINE_CLASS(BattlePassStepsUI, BaseGridController<BattlePassStepUI>) {}

public:
    void SetBattlePass(const UserBattlePassPtr& battlePass) { _battlePass = battlePass; }
    /// To what the player can take, else to where the player is.
    void JumpToFirstUnclaimedUnlockedStep();

protected:
    std::optional<std::vector<std::any>> GetGridElements() override;
    GridSortKey Sort(const std::any&) override { return {}; }
    bool Filter(const std::any&) override { return true; }

private:
    UserBattlePassPtr _battlePass;
};

}  // namespace Ostrels
