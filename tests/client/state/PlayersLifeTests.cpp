#include <sys/stat.h>

#include <fstream>

#include "client/api/services/AccountServices.h"
#include "client/api/services/AuthService.h"
#include "client/api/services/BattlePassService.h"
#include "client/api/services/GachaService.h"
#include "client/api/services/ShopService.h"
#include "client/api/services/TrainingCenterService.h"
#include "client/state/user/Teams.h"
#include "client/state/user/UserInfo.h"
#include "client/state/user/UserMissions.h"
#include "engine/world/World.h"
#include "tests/client/state/Belongings.h"
#include "tests/client/state/PlayerApplication.h"

namespace Ostrels {
namespace {

using Online::Fault;

class PlayersLifeTest : public PlayerTest {
protected:
    /// The answer gets lost on its way, so that the game asks again.
    void LoseNextAnswer(const std::string& route) {
        Server.Faults().Set(route, {.Connection = Fault::Cut::InsideBody, .Times = 1});
    }
    /// Signs in as the login screen does.
    bool SignInOnThePage() {
        const auto begin = AuthService::RequestLoginToken();
        if (!Finish(begin) || begin->Result.empty()) return false;
        using Status = AuthService::ValidateLoginTokenResponse::StatusEnum;
        auto poll = AuthService::RetrieveLoginToken(begin->Result);
        while (Finish(poll) && poll->Result.Status == Status::Pending) {
            poll = AuthService::RetrieveLoginToken(begin->Result);
        }
        if (poll->Result.Status != Status::Complete) return false;
        GameCore::OnlineSession()->Auth(poll->Result.AccessToken, poll->Result.RefreshToken);
        return RunUntilLoaded();
    }
};

TEST_F(PlayersLifeTest, EverythingIsPaidOnceAndStillThereAfterARestart) {
    Start();
    ASSERT_TRUE(RunUntilStarted());
    EXPECT_FALSE(GameCore::OnlineSession()->IsUserLogged());
    ASSERT_TRUE(SignInOnThePage());
    const User& user = *GameCore::User();
    EXPECT_EQ(user.Info().Name(), "Ada");
    UserItems& items = user.Items();
    ASSERT_GT(items.List().size(), 0u);
    ASSERT_GT(user.Teams().List().size(), 0u);
    EXPECT_TRUE(user.Teams().List()[0]->IsValid());

    // Buy
    const int64_t coins = Owned("coins");
    bool areMissionsNew = false;
    user.Missions().OnUserMissionsInitialized.Add([&](UserMissions&) { areMissionsNew = true; });
    LoseNextAnswer("POST /api/shop/buy");
    const auto purchase = ShopService::BuyItem("daily_ticket");
    ASSERT_TRUE(Finish(purchase)) << purchase->Message();
    GameCore::User()->TakeIn(purchase->Result.Items);
    EXPECT_TRUE(RunUntil([&] { return areMissionsNew; }));
    EXPECT_EQ(Owned("coins"), coins - 350);
    const int64_t tickets = Owned("lantern_ticket");

    // Draw
    LoseNextAnswer("POST /api/gacha");
    const auto draw = GachaService::OpenGacha("lantern_fair", 1);
    ASSERT_TRUE(Finish(draw)) << draw->Message();
    GameCore::User()->TakeIn(draw->Result.Items);
    EXPECT_EQ(Owned("lantern_ticket"), tickets - 1);

    // Exchange
    const int64_t gems = Owned("gems");
    const int64_t coinsBefore = Owned("coins");
    LoseNextAnswer("POST /api/inventory/exchange");
    const auto exchange = ItemsService::ExchangeUserItems("gems", "coins", 5);
    ASSERT_TRUE(Finish(exchange)) << exchange->Message();
    GameCore::User()->TakeIn(exchange->Result);
    EXPECT_EQ(Owned("gems"), gems - 5);
    EXPECT_EQ(Owned("coins"), coinsBefore + 500);

    // Burn
    const UserItemPtr scarf = items.GetItemsByKey("wool_scarf").at(0);
    const size_t scarves = items.GetItemsByKey("wool_scarf").size();
    const auto burn = ItemsService::BurnUserItems(scarf->Id);
    ASSERT_TRUE(Finish(burn)) << burn->Message();
    GameCore::User()->TakeIn(burn->Result);
    EXPECT_EQ(items.GetItemsByKey("wool_scarf").size(), scarves - 1);

    // Teach a skill
    UserMonsters& monsters = user.TrainingCenter().UserMonsters();
    UserItemPtr card;
    std::string pupilKey;
    for (const UserItemPtr& item : items.GetItemsByCategory("Skills")) {
        for (const UserMonsterPtr& monster : monsters.List()) {
            if (!std::ranges::count(monster->SkillLearnSetKeys, item->ItemId)) continue;
            if (monster->SkillsByKey.contains(item->ItemId)) continue;
            card = item;
            pupilKey = monster->MonsterId;
        }
    }
    ASSERT_TRUE(card);
    LoseNextAnswer("POST /api/training-center/unlock/skill");
    const auto lesson = TrainingCenterService::UnlockSkill(pupilKey, card->Id);
    ASSERT_TRUE(Finish(lesson)) << lesson->Message();
    monsters.TeachMonsterSkill(pupilKey, lesson->Result);
    items.RemoveItem(card);
    EXPECT_TRUE(monsters.MonsterHasLearnedSkillById(pupilKey, card->ItemId));

    // Make a preset and a team
    UserMonsterPresets& presets = user.TrainingCenter().Presets();
    auto preset = std::make_shared<UserMonsterPreset>(*GameDataModule::FindItem<MonstersData>(pupilKey));
    preset->SetName("Windy", false);
    preset->SetSkill(0, lesson->Result.SkillId);
    preset->SetAccessory(1, items.GetItemsByKey("red_ribbon").at(0)->Id);
    const size_t presetCount = presets.List().size();
    LoseNextAnswer("POST /api/training-center/preset");
    const auto newPreset = presets.CreatePreset(preset);
    ASSERT_TRUE(Finish(newPreset)) << newPreset->Message();
    EXPECT_EQ(presets.List().size(), presetCount + 1);

    const TeamPtr team = user.Teams().List()[0]->MakeCopy();
    team->Id.clear();
    team->ChangeName("Windmills");
    for (const UserMonsterPresetPtr& old : std::vector(team->Presets())) {
        if (old->MonsterKey == pupilKey) team->ReplacePreset(*old, *newPreset->Result);
    }
    ASSERT_TRUE(Finish(user.Teams().CreateTeam(team)));

    // Claim
    const auto reload = user.Missions().Initialize();
    ASSERT_TRUE(RunUntil([&] { return reload.IsDone(); }));
    const auto done = std::ranges::find_if(user.Missions().List(), &Mission::CanBeClaimed);
    if (done != user.Missions().List().end()) {
        const auto claim = user.Missions().ClaimMission(*done);
        ASSERT_TRUE(Finish(claim)) << claim->Message();
        GameCore::User()->TakeIn(claim->Result.Items);
        EXPECT_TRUE((*done)->Claimed);
    }
    EXPECT_TRUE(Finish(user.Info().ChangeName("Ada L")));

    // What the game has kept track of is what the backend knows.
    const auto teams = user.Teams().Initialize();
    ASSERT_TRUE(RunUntil([&] { return teams.IsDone(); }));
    const std::string before = TellBelongings();
    Core::Reset();
    ASSERT_TRUE(RunUntil([] { return Core::IsReInitializing(); }));
    ASSERT_TRUE(RunUntil([] { return Core::Initialized() && GameCore::OnlineSession()->IsUserLogged(); }));
    ASSERT_TRUE(RunUntilLoaded());
    EXPECT_EQ(TellBelongings(), before);
    EXPECT_TRUE(TestPopups::Shown.empty());
}

}  // namespace
}  // namespace Ostrels
