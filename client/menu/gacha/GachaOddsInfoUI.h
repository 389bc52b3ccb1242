#pragma once
#include "client/api/services/GachaService.h"
#include "client/menu/panels/PackageOdds.h"
#include "framework/ui/navigation/UIContent.h"

namespace Ostrels {

/// Tells what a gacha may give, and how likely that is. Takes a GachaPtr.
class GachaOddsInfoUI : public UIContent {
    ENGINE_CLASS(GachaOddsInfoUI, UIContent) {
        FIELD(_rewardsOddsTabTemplate, Engine::Required);
        FIELD(_rewardsOddsContainer, Engine::Required);
    }

public:
    void LoadOdds(const Gacha& gacha);

protected:
    void OnUIUpdateCustomData(std::any& customData) override;

private:
    Engine::Prototype<ItemRewardsOddsTabs> _rewardsOddsTabTemplate;
    Engine::Ref<Engine::SceneObject> _rewardsOddsContainer;
};

}  // namespace Ostrels
