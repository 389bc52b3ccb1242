#include <algorithm>

#include "client/menu/grids/TrainingCenterGrids.h"
#include "tests/client/state/PlayerApplication.h"

namespace Ostrels {
namespace {

class TrainingCenterTest : public PlayerTest {
protected:
    static TrainingCenterModule& State() { return *GameCore::TrainingCenter(); }

    /// A new preset of that creature, selected for editing.
    static UserMonsterPresetPtr Edit(const std::string& monster) {
        const auto preset = std::make_shared<UserMonsterPreset>();
        preset->MonsterKey = monster;
        State().SetSelectedPreset(preset);
        return preset;
    }
    /// The ids of a slot list as letters: their places among `names`, "-" for an empty slot.
    static std::string Letters(const UserMonsterPreset& preset, const char* list,
                               const std::vector<std::string>& names) {
        std::string letters;
        const JsonNode json = preset.Serialize();
        for (const JsonNode& id : json.Find(list)->Children()) {
            const auto found = std::ranges::find(names, id.Text());
            letters +=
                id.Text().empty() || found == names.end() ? '-' : static_cast<char>('A' + (found - names.begin()));
        }
        return letters;
    }
    static std::string IdOf(const std::vector<std::string>& names, char letter) {
        return letter == '-' ? "" : names[static_cast<size_t>(letter - 'A')];
    }
};

TEST_F(TrainingCenterTest, SlotsOfAPresetChangePlacesAndKeepTheLastSkill) {
    Start();
    ASSERT_TRUE(RunUntilStarted() && SignIn("Ada"));
    UserMonsterPtr kilnox;
    ASSERT_TRUE(State().UserMonsters().TryGetMonster("kilnox", kilnox));
    std::vector<std::string> skills;
    for (const EquipSkillPtr& skill : kilnox->Skills) skills.push_back(skill->Id);
    std::vector<std::string> gear;
    for (const UserItemPtr& item : GameCore::User()->Items().GetItemsByCategory("Accessories")) {
        gear.push_back(item->Id);
    }
    ASSERT_GE(skills.size(), 4u);
    ASSERT_GE(gear.size(), 3u);

    struct Case {
        const char* Before;
        int32_t Slot;
        char Put;
        const char* After;
        bool Changes = true;
        const char* Error = "";
    };
    const Case skillCases[] = {
        {"A", 0, '-', "A", false, "SkillMinCountError"},
        {"A-", 1, '-', "A-", false, "SkillMinCountError"},
        {"AB", 0, '-', "-B"},
        {"AB", 0, 'A', "AB", false},
        {"ABC", 0, 'C', "CBA"},
        {"-BC", 0, 'C', "CB-"},
        {"A", 3, 'D', "A--D"},
    };
    for (const Case& c : skillCases) {
        SCOPED_TRACE(std::string(c.Before) + " " + std::to_string(c.Slot) + c.Put);
        const UserMonsterPresetPtr preset = Edit("kilnox");
        for (int32_t i = 0; c.Before[i]; ++i) preset->SetSkill(i, IdOf(skills, c.Before[i]));
        State().SelectSkillSlot(c.Slot);
        int told = 0;
        const auto listener = State().RegisterOnUpdatePreset([&](const UserMonsterPresetPtr&) { ++told; });
        EquipSkill skill;
        skill.Id = IdOf(skills, c.Put);
        std::string error;
        EXPECT_EQ(State().ReplaceSkill(skill, error), c.Changes);
        EXPECT_EQ(error, c.Error);
        EXPECT_EQ(told, c.Changes ? 1 : 0);
        EXPECT_EQ(Letters(*preset, "skillsIds", skills), c.After);
    }

    const Case gearCases[] = {
        {"A", 0, '-', "-"}, {"AB", 0, 'B', "BA"}, {"A", 1, 'A', "-A"}, {"A", 0, 'A', "A", false}, {"", 1, 'C', "-C"},
    };
    for (const Case& c : gearCases) {
        SCOPED_TRACE(std::string("gear ") + c.Before + " " + std::to_string(c.Slot) + c.Put);
        const UserMonsterPresetPtr preset = Edit("kilnox");
        for (int32_t i = 0; c.Before[i]; ++i) preset->SetAccessory(i, IdOf(gear, c.Before[i]));
        State().SelectAccessorySlot(c.Slot);
        UserItemPtr item = UserItem::DEFAULT();
        if (c.Put != '-') GameCore::User()->Items().TryGetItem(IdOf(gear, c.Put), item);
        State().ReplaceAccessory(*item);
        EXPECT_EQ(Letters(*preset, "accessoriesIds", gear), c.After);
    }
    const UserMonsterPresetPtr preset = Edit("kilnox");
    State().ReplaceAccessory(*GameCore::User()->Items().GetItemsByCategory("Skills").front());
    EXPECT_EQ(Letters(*preset, "accessoriesIds", gear), "");
}

TEST_F(TrainingCenterTest, PickersOfferWhatFitsAndWhatNobodyElseWears) {
    Start();
    ASSERT_TRUE(RunUntilStarted() && SignIn("Ada"));
    const UserMonsterPresetPtr preset = State().Presets().GetPresetsByMonster("kilnox").front();
    State().SetSelectedPreset(preset);
    const auto isFree = [](const std::string& key) {
        for (const std::any& element : TrainingCenterGrids::ListItems<EquipItem>("Accessories")) {
            const auto& entry = std::any_cast<const EquipItem&>(element);
            if (entry.UserItem->ItemId == key) return !entry.Equipped;
        }
        return false;
    };
    EXPECT_TRUE(isFree("iron_bell")) << "its own";
    EXPECT_TRUE(isFree("red_ribbon"));
    EXPECT_FALSE(isFree("honey_jar")) << "another preset's";
    State().SelectAccessorySlot(0);
    State().ReplaceAccessory(*UserItem::DEFAULT());
    EXPECT_TRUE(isFree("iron_bell")) << "just taken off";

    EXPECT_EQ(TrainingCenterGrids::ListItems<EquipSkin>("Skins").size(), 2u);
    std::vector<std::string> keys;
    for (const std::any& element : TrainingCenterGrids::ListSkills()) {
        keys.push_back(TrainingCenterGrids::SortKeyOf(*std::any_cast<const EquipSkillPtr&>(element)));
    }
    std::ranges::sort(keys);
    EXPECT_EQ(keys.front(), "0_");
    EXPECT_EQ(std::ranges::count_if(keys, [](const std::string& key) { return key.starts_with("1_"); }), 4);
    EXPECT_GT(std::ranges::count_if(keys, [](const std::string& key) { return key.starts_with("2_"); }), 0);
}

TEST_F(TrainingCenterTest, AnAccessoryIsWornAsLongAsAnyPresetHoldsIt) {
    Start();
    ASSERT_TRUE(RunUntilStarted() && SignIn("Ada"));
    UserMonsterPresets& presets = State().Presets();
    const UserMonsterPresetPtr first = presets.GetPresetsByMonster("kilnox").front();
    const UserMonsterPresetPtr second = presets.GetPresetsByMonster("sparkit").front();
    const UserItemPtr bell = GameCore::User()->Items().GetItemsByKey("iron_bell").at(0);
    EXPECT_TRUE(bell->IsEquipped());
    first->SetAccessory(0, "");
    first->SetAccessory(1, "");
    ASSERT_TRUE(Finish(presets.UpdatePreset(first)));
    EXPECT_FALSE(bell->IsEquipped());
    second->SetAccessory(0, bell->Id);
    ASSERT_TRUE(Finish(presets.UpdatePreset(second)));
    ASSERT_TRUE(Finish(presets.UpdatePreset(first)));
    EXPECT_TRUE(bell->IsEquipped());
}

TEST_F(TrainingCenterTest, WhatTheBackendHasIsWhatPresetsShowAfterASave) {
    Start();
    ASSERT_TRUE(RunUntilStarted() && SignIn("Ada"));
    UserMonsterPresets& presets = State().Presets();
    int created = 0;
    const auto listener = presets.OnPresetsCreated.Subscribe([&](const UserMonsterPresets&) { ++created; });
    const UserMonsterPresetPtr preset = Edit("kilnox");
    preset->SetSkill(0, presets.GetPresetsByMonster("kilnox").front()->GetEquippedSkills().front()->Id);
    preset->Name = "Second";
    ASSERT_TRUE(Finish(presets.CreatePreset(preset)));
    EXPECT_EQ(created, 1);
    ASSERT_EQ(presets.GetPresetsByMonster("kilnox").size(), 2u);

    const UserMonsterPresetPtr saved = presets.GetPresetsByMonster("kilnox").back();
    saved->Name = "Never saved";
    Server.Faults().Set("PUT /api/training-center/preset", {.Status = 400, .Times = 1});
    EXPECT_FALSE(Finish(presets.UpdatePreset(saved)));
    EXPECT_TRUE(RunUntil([&] { return presets.GetPresetsByMonster("kilnox").back()->Name == "Second"; }));
}

}  // namespace
}  // namespace Ostrels
