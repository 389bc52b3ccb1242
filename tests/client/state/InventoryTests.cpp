#include "client/api/services/ModifyItemsResponse.h"
#include "client/state/user/Teams.h"
#include "tests/client/state/PlayerApplication.h"

namespace Ostrels {
namespace {

/// The player without services: what the backend would answer is given by hand.
class InventoryTest : public PlayerTest {
protected:
    void SetUp() override {
        Start();
        ASSERT_TRUE(RunUntilStarted());
        _listeners = {Items().OnItemAdded.Add([this](const UserItemPtr& item) { Told += "+" + item->ItemId + " "; }),
                      Items().OnItemRemoved.Add([this](const UserItemPtr& item) { Told += "-" + item->ItemId + " "; }),
                      Items().OnItemChangeQuantity.Add([this](const UserItemPtr&, int64_t before, int64_t now) {
                          Told += std::to_string(before) + ">" + std::to_string(now) + " ";
                      })};
    }
    static UserItems& Items() { return GameCore::User()->Items(); }
    std::string Apply(std::string_view change) {
        JsonNode json;
        EXPECT_TRUE(JsonNode::TryParse(change, json));
        ModifyItemsResponse response;
        response.Deserialize(json);
        Told.clear();
        GameCore::User()->TakeIn(response);
        return Told;
    }

    std::string Told;

private:
    std::vector<uint32_t> _listeners;
};

TEST_F(InventoryTest, FollowsTheChangesOfTheBackend) {
    const char* const purse =
        R"({"rewards": [{"id": "c", "key": "coins", "consumable": true, "quantity": 5, "total": 105}]})";
    EXPECT_EQ(Apply(purse), "+coins 0>105 ");
    EXPECT_EQ(Apply(purse), "105>105 ");  // told twice, owned once
    EXPECT_EQ(Owned("coins"), 105);

    EXPECT_EQ(
        Apply(R"({"rewards": [{"id": "t1", "key": "juno", "total": 1}, {"id": "t2", "key": "juno", "total": 1}]})"),
        "+juno 0>1 +juno 0>1 ");
    EXPECT_EQ(Owned("juno"), 2);
    EXPECT_EQ(Items().GetItemsByCategory("Tamers").size(), 2u);
    EXPECT_TRUE(Items().IsRecentlyAdded(Items().GetItemsByKey("juno")[0]));

    // A reward beats what was spent of the same thing.
    EXPECT_EQ(Apply(R"({"rewards": [{"id": "c", "key": "coins", "consumable": true, "total": 90}],
                        "consumed": {"id": "c", "key": "coins", "consumable": true, "total": 80}})"),
              "105>90 ");
    EXPECT_EQ(Apply(R"({"consumed": {"id": "c", "key": "coins", "consumable": true, "quantity": 90, "total": 0}})"),
              "90>0 -coins ");
    EXPECT_EQ(Owned("coins"), 0);
    EXPECT_EQ(Apply(R"({"consumed": [{"id": "t1", "key": "juno", "total": 0}]})"), "1>0 -juno ");
    EXPECT_EQ(Items().GetItemsByCategory("Tamers").size(), 1u);
    const UserItemPtr left = Items().GetItemsByKey("juno")[0];
    for (int told = 0; told < 2; ++told) Items().RemoveItem(left);
    EXPECT_EQ(Owned("juno"), 0);

    EXPECT_EQ(Apply(R"({"rewards": [{"id": "a", "key": "avatar_b_001", "unique": true, "total": 5}]})"),
              "+avatar_b_001 0>1 ");
    EXPECT_EQ(Apply(R"({"consumed": [{"id": "a", "key": "avatar_b_001", "unique": true, "total": 0}]})"),
              "1>0 -avatar_b_001 ");

    // A creature is no item of the inventory.
    EXPECT_EQ(Apply(R"({"rewards": [{"id": "p9", "key": "gustrel", "total": 1}]})"), "");

    EXPECT_EQ(Apply(R"({"rewards": [{"id": "x", "key": "unheard_of", "total": 1}]})"), "");
    EXPECT_EQ(Log.Count("Item with id: unheard_of does not exist"), 1u);
}

TEST_F(InventoryTest, PresetsAndTeamsAreEditedInCopies) {
    JsonNode presets, monsters, team;
    ASSERT_TRUE(JsonNode::TryParse(
        R"([{"id": "p1", "ostrel_key": "kilnox", "skills_ids": ["s1", null, "s9"], "order": 3},
            {"id": "p2", "ostrel_key": "gustrel", "accessories": ["a"]}])",
        presets));
    ASSERT_TRUE(JsonNode::TryParse(R"([{"id": "kilnox", "skills": [{"id": "s1", "key": "flame_nip"}]}])", monsters));
    TrainingCenterModule& center = *GameCore::TrainingCenter();
    center.Presets().Deserialize(presets);
    center.UserMonsters().Deserialize(monsters);

    const UserMonsterPresetPtr preset = center.Presets().GetPresetById("p1");
    EXPECT_EQ(preset->Name, "Preset 3");
    preset->SetAccessory(2, "x");
    preset->SetSkill(4, "x");
    EXPECT_EQ(Log.Count("Invalid slot!"), 2u);
    preset->SetAccessory(1, "a1");
    EXPECT_EQ(preset->Serialize().ToText(),
              R"({"presetId":"p1","ostrelKey":"kilnox","isFavorite":false,"accessoriesIds":[null,"a1"],)"
              R"("skillsIds":["s1",null,"s9"],"name":"Preset 3"})");
    const BattleSetup::SimMonster monster = preset->GetSimMonster();
    EXPECT_EQ(monster.Skills, (std::vector<std::string>{"flame_nip", ""}));  // s9 was never learned
    EXPECT_EQ(monster.Accessories, (std::vector<std::string>{"", ""}));
    EXPECT_EQ(monster.HP, 134);
    EXPECT_EQ(monster.Nickname, "");
    preset->SetName("Biscuit", false);
    EXPECT_EQ(preset->GetSimMonster().Nickname, "Biscuit");

    auto stored = std::make_shared<Team>();
    ASSERT_TRUE(JsonNode::TryParse(R"({"id": "t", "presets_ids": ["gone", "p1", "p2"], "is_valid": true})", team));
    stored->Deserialize(team);
    EXPECT_EQ(stored->Order, -1);
    EXPECT_TRUE(stored->IsValid());
    Teams& teams = GameCore::User()->Teams();
    teams.SetSelectedTeam(stored);
    EXPECT_EQ(teams.GetSelectedPreset(), preset);
    teams.SwapMonsters(preset->Monster(), center.Presets().GetPresetById("p2")->Monster());
    EXPECT_EQ(teams.GetSelectedTeam()->Serialize().ToText(), R"({"teamId":"t","name":"","presetsIds":["p2","p1"]})");
    EXPECT_EQ(stored->Serialize().ToText(), R"({"teamId":"t","name":"","presetsIds":["p1","p2"]})");
}

}  // namespace
}  // namespace Ostrels
