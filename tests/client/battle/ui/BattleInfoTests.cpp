#include "client/LocalizationKeys.h"
#include "client/battle/ui/StageUI.h"
#include "client/battle/ui/TurnOrder.h"
#include "simulation/rules/abilities/AbilityAssets.h"
#include "simulation/rules/battlefield/SimFrame.h"
#include "tests/client/battle/BattleApplication.h"

namespace Ostrels {
namespace {

class BattleInfoTest : public BattleSceneTest {
protected:
    template <class T>
    std::vector<T*> All() {
        std::vector<T*> found;
        for (const Engine::SceneObject* root : World->Roots())
            for (T* component : root->GetAllInChildren<T>()) found.push_back(component);
        return found;
    }
    bool Shows(const Engine::SceneObject& object, const std::string& text) {
        return std::ranges::any_of(object.GetAllInChildren<Engine::Text>(),
                                   [&text](const Engine::Text* label) { return label->GetText() == text; });
    }
};

TEST_F(BattleInfoTest, TheScreenFollowsTurnsStagesAndTheOrderOfActing) {
    ASSERT_TRUE(StartBattle(false));
    const auto stages = All<BattleStageUI>();
    ASSERT_EQ(stages.size(), 1u);
    const Engine::SceneObject& panel = stages.front()->Owner();
    EXPECT_TRUE(Shows(panel, "Turn 1"));

    std::vector<SimKit::EntityRef> acting;
    ASSERT_TRUE(RunUntil([&] {
        const BattleTurnOrder* order = Frame().GetSingleton<BattleTurnOrder>();
        acting.clear();
        if (order && Frame().GetSingleton<BattleState>()->Phase == BattlePhase::Executing)
            for (const TurnAction& action : Frame().Resolve(order->TurnActions))
                if (std::ranges::find(acting, action.MonsterEntityRef) == acting.end())
                    acting.push_back(action.MonsterEntityRef);
        return acting.size() > 1;
    }));
    World->RunFrames(2);
    std::vector<float> places;
    for (const auto* item : All<BattleTurnOrderMonsterUI>()) places.push_back(item->Owner().Position().x);
    std::ranges::sort(places);
    EXPECT_EQ(places.size(), acting.size());
    EXPECT_EQ(std::ranges::adjacent_find(places), places.end()) << "each has a place of its own";

    ASSERT_TRUE(RunUntil([&] {
        BattleStageInstance* instance = nullptr;
        const BattleStage* stage = Frame().GetSingleton<BattleStage>();
        return stage && stage->TryGetInstance(Frame(), instance) && View().State().CurrentState.Turn > 0;
    }));
    World->RunFrames(8, 0.1f);
    const std::string id = Frame().GetSingleton<BattleStage>()->GetCurrentDefinition(Frame())->Id();
    const int turn = Frame().GetSingleton<BattleState>()->Turn + 1;
    EXPECT_TRUE(Shows(panel, LocalizationKeys::GetStageTranslation(id))) << id;
    EXPECT_TRUE(Shows(panel, "Turn " + std::to_string(turn)));
}

}  // namespace
}  // namespace Ostrels
