// What a gacha is, and the best that it may give.
#pragma once
#include <string>
#include <vector>

#include "client/api/services/GachaService.h"
#include "client/state/gamedata/ItemPackages.h"
#include "engine/ui/Text.h"
#include "framework/ui/navigation/UIContent.h"

namespace Ostrels {

/// The items of one kind and rarity. It hides when there are none.
class GachaRewardShowcaseUI : public UIContent {
    ENGINE_CLASS(GachaRewardShowcaseUI, UIContent) {
        FIELD(_rewardsContainer, Engine::Required);
        FIELD(_category, Engine::Required);
        FIELD(_rarity, Engine::Required);
        FIELD(_title, Engine::Required);
    }

public:
    void Setup(const ItemPackageData& package);
    void LoadRewards(const std::vector<const ItemData*>& items);

private:
    Engine::Ref<Engine::SceneObject> _rewardsContainer;
    std::string _category, _rarity;
    Engine::Ref<Engine::Text> _title;
};

class GachaInfoUI : public UIContent {
    ENGINE_CLASS(GachaInfoUI, UIContent) {
        FIELD(_name, Engine::Required);
        FIELD(_description);
        FIELD(_rewardShowcases);
    }

public:
    void Setup(const GachaPtr& gacha);

private:
    Engine::Ref<Engine::Text> _name, _description;
    std::vector<Engine::Ref<GachaRewardShowcaseUI>> _rewardShowcases;
    GachaPtr _gacha;
};

}  // namespace Ostrels
