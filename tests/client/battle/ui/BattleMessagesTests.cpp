#include "client/LocalizationKeys.h"
#include "client/battle/ui/BattleMessages.h"
#include "client/battle/vfx/TextParticle.h"
#include "client/match/session/SimulationModule.h"
#include "simulation/rules/abilities/AbilityAssets.h"
#include "simulation/rules/battlefield/SimFrame.h"
#include "tests/client/battle/BattleApplication.h"

namespace Ostrels {
namespace {

using Source = BattleStepSourceData;
using Custom = BattleStepCustomData;

class BattleMessagesTest : public BattleSceneTest {
protected:
    bool Start() {
        if (!StartBattle(true) || !RunUntilPhase(BattlePhase::Waiting)) return false;
        for (const BattleTeamStatePtr& team : View().State().Teams)
            (team->IsLocalTeam ? Own : Other) = team->Monsters.front()->EntityRef;
        return true;
    }
    template <class T, class Instance>
    Instance Made(const std::string& path, SimKit::EntityRef owner) {
        Instance instance;
        T* const asset = Frame().FindAssetByPath<T>(path);
        EXPECT_TRUE(asset) << path;
        instance.Asset = asset;
        instance.OwnerRef = owner;
        return instance;
    }
    StatusInstance Status(const std::string& path, SimKit::EntityRef owner) {
        StatusInstance status;
        status.StatusAsset = Frame().FindAssetByPath<BaseDataAsset>(path);
        status.OwnerRef = owner;
        return status;
    }
    /// "own: Title / Text" for each card that is up.
    std::string Cards() {
        std::string shown;
        for (const Engine::SceneObject* root : World->Roots()) {
            for (const BattleSourceMessageUI* card : root->GetAllInChildren<BattleSourceMessageUI>()) {
                const auto texts = card->Owner().GetAllInChildren<Engine::Text>();
                const bool isLeft = card->Owner().Parent()->Position().x < World->Screen.Size.x / 2;
                if (card->Owner().IsDestroying() || texts.size() != 2) continue;
                shown += (shown.empty() ? "" : "; ") + std::string(isLeft ? "own: " : "other: ") + texts[0]->GetText() +
                         " / " + texts[1]->GetText();
            }
        }
        return shown;
    }
    void Show(const char* step, const Source& source, const std::vector<SimKit::EntityRef>& targets,
              const Custom& custom = {}) {
        EventOnShowBattleStepSource event;
        event.EffectType = step;
        event.SourceData = source;
        event.StepData.CustomData = custom;
        for (size_t i = 0; i < targets.size(); ++i) event.StepData.Targets[i] = targets[i];
        GameCore::Simulation()->Callbacks().Publish(event);
    }
    void HideAll() {
        EventOnHideBattleStepSource event;
        GameCore::Simulation()->Callbacks().Publish(event);
        World->RunFrames(8, 0.1f);
    }

    SimKit::EntityRef Own, Other;
};

TEST_F(BattleMessagesTest, CardsTellWhatCausedAnEffectOnTheSideThatItConcerns) {
    ASSERT_TRUE(Start());
    const Source skill = Source::Of<Source::SKILL>(Made<SkillAsset, SkillInstance>("skill_flame_nip", Own));
    const Source stage = Source::Of<Source::STAGE>(Made<StageAsset, BattleStageInstance>("stage_last_light", {}));
    const Source burn = Source::Of<Source::STATUS>(Status("status_burn", Other));
    const auto dizzy = Frame().FindAssetByPath<BaseDataAsset>("status_dizzy");
    ASSERT_TRUE(dizzy);
    TraitInstance trait;
    trait.OwnerRef = Own;
    for (const auto& item : GameCore::GameData()->Data()->GetDataFragment<TraitsData>()->Items())
        if (!trait.Asset) trait.Asset = Frame().FindAssetByPath<TraitAsset>("trait_" + item->Id());
    const Source traits = Source::Of<Source::TRAIT>(trait);
    const std::string traitName = LocalizationKeys::GetTraitTranslation(trait.GetDefinition(Frame())->Id());

    BattleStepStatusAddEventData added;
    added.StatusType = dizzy;
    const Custom gives = Custom::Of<Custom::STATUSADDEVENTDATA>(added);
    const auto ends = [](BaseDataAssetRef status) {
        BattleStepStatusRemoveEventData removed;
        removed.StatusType = status;
        return Custom::Of<Custom::STATUSREMOVEEVENTDATA>(removed);
    };
    const BaseDataAssetRef burning = burn.Try<Source::STATUS>()->StatusAsset;
    const auto rest = [](int16_t turns) {
        return Custom::Of<Custom::MODIFYSKILLSCOOLDOWNEVENTDATA>(BattleStepModifySkillsCooldownEventData{turns});
    };
    const struct {
        const char* Step;
        Source Cause;
        std::vector<SimKit::EntityRef> Targets;
        Custom Details;
        std::string Card;
    } cases[] = {
        {"StepDealDamage", skill, {Other}, {}, "other: Skill / Flame Nip hurts"},
        {"StepMissAttack", skill, {Other}, {}, "own: Skill / Flame Nip misses"},
        {"StepDealDamage", stage, {Own, Other}, {}, "own: Stage / Last Light hurts"},
        {"StepRecoverHp", stage, {Own}, {}, ""},  // a stage is on nobody's side
        {"StepDealDamage", burn, {Other}, {}, "other: Condition / Burn hurts"},
        {"StepStatusAdd", skill, {Other}, gives, "other: Skill / Flame Nip causes Dizzy"},
        {"StepStatusAdd", traits, {Other}, gives, "own: Trait / " + traitName + " causes Dizzy"},
        {"StepStatusAdd", skill, {Other}, {}, ""},
        {"StepStatusRemove", skill, {Other}, ends(burning), "other: Skill / Flame Nip ends Burn"},
        {"StepStatusRemove", burn, {Other}, ends(burning), "other: Condition / Burn ends"},
        {"StepModifySkillsCooldown", skill, {Other}, rest(2), "own: Skill / Flame Nip: rest +2"},
        {"StepModifySkillsCooldown", skill, {Other}, rest(-1), "own: Skill / Flame Nip: rest -1"},
        {"StepModifySkillsCooldown", skill, {Other}, rest(0), "own: Skill / Flame Nip: rest 0"},
        {"StepConditionCounter", burn, {Other}, {}, ""},
        {"TimelineStep", skill, {Other}, {}, ""},
        {"StepOfAnotherKind", skill, {Other}, {}, ""},
        {"StepDealDamage", {}, {Other}, {}, ""},
    };
    for (const auto& c : cases) {
        Show(c.Step, c.Cause, c.Targets, c.Details);
        EXPECT_EQ(Cards(), c.Card) << c.Step;
        HideAll();
        EXPECT_EQ(Cards(), "");
    }

    // Several stay together until any effect is over.
    Show("StepDealDamage", skill, {Other});
    Show("StepDealDamage", stage, {Own});
    EXPECT_EQ(Cards(), "own: Stage / Last Light hurts; other: Skill / Flame Nip hurts");
    HideAll();
    EXPECT_EQ(Cards(), "");
}

TEST_F(BattleMessagesTest, ASkillIsCalledOutUntilItIsOnItsWay) {
    ASSERT_TRUE(Start());
    const auto tell = [this](SkillEventType type) {
        EventOnSkillEvent event;
        event.MonsterRef = Other;
        event.SourceData = Made<SkillAsset, SkillInstance>("skill_flame_nip", Other);
        event.EventType = type;
        GameCore::Simulation()->Callbacks().Publish(event);
        World->RunFrames(8, 0.1f);
    };
    const auto count = [this](const std::string& text) {
        int found = 0;
        for (const Engine::SceneObject* root : World->Roots())
            for (const Engine::Text* label : root->GetAllInChildren<Engine::Text>()) found += label->GetText() == text;
        return found;
    };
    BattleMonsterState* monster = nullptr;
    ASSERT_TRUE(View().State().TryGetMonster(Other, monster));
    const std::string told = monster->Name + " uses Flame Nip!";
    tell(SkillEventType::Start);
    EXPECT_EQ(count(told), 1);
    EXPECT_EQ(count(monster->GetName() + " launches"), 1);
    tell(SkillEventType::Launched);
    EXPECT_EQ(count(told), 0);
}

TEST_F(BattleMessagesTest, NumbersTellWhatACreatureReallyGained) {
    ASSERT_TRUE(Start());
    const auto told = [this](auto event, int32_t amount, int32_t applied = 0) {
        event.MonsterRef = Own;
        event.Amount = amount;
        if constexpr (requires { event.Applied; }) event.Applied = applied;
        GameCore::Simulation()->Callbacks().Publish(event);
        std::string text;
        for (Engine::SceneObject* root : World->Roots()) {
            if (!root->Get<TextParticle>() || root->IsDestroying()) continue;
            text += root->GetInChildren<Engine::WorldText>()->GetText();
            root->Destroy();
        }
        return text;
    };
    EXPECT_EQ(told(EventOnHeal(), 10), "");
    EXPECT_EQ(told(EventOnModifyMonsterHealth(), 0), "");
    EXPECT_EQ(told(EventOnRecoverSP(), 0), "");
    EXPECT_EQ(told(EventOnHeal(), 10, 7), "+7");
    EXPECT_EQ(told(EventOnRemoveSP(), 5, 2), "-2");
    EXPECT_EQ(told(EventOnModifyMonsterHealth(), -5), "-5");
}

}  // namespace
}  // namespace Ostrels
