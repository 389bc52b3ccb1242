#include "client/GameCore.h"
#include "client/menu/grids/ItemGrids.h"
#include "client/state/user/Teams.h"
#include "client/state/user/TrainingCenterModule.h"
#include "client/state/user/User.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "engine/world/AssetCatalogue.h"
#include "framework/ui/navigation/UINavigation.h"
#include "simulation/data/ContentData.h"
#include "tests/client/GameApplication.h"

namespace Ostrels {
namespace {

class PresetEditorTest : public GameStartTest {
protected:
    static UserMonsterPresetPtr Saved() {
        return GameCore::TrainingCenter()->Presets().GetPresetsByMonster("kilnox").front();
    }
    std::string TextOf(const char* path) const {
        const Engine::SceneObject* const label = World->Find(path);
        return label ? label->Get<Engine::Text>()->GetText() : "";
    }
    void Open(const char* name, const std::any& data) const {
        JsonNode node;
        World->Assets().ReadSymbol(name, node);
        UINavigation::Instance()->GoNextNode("default", static_cast<int32_t>(node.Long()), data);
    }
    bool OpensPresets() {
        if (!StartsInMenu() || !RunUntil([] { return GameCore::User()->TrainingCenter().Initialized(); })) return false;
        Open("node:presets", &Saved()->Monster());
        return RunUntil([&] { return TextOf(CardName) == "Preset 1"; });
    }
    bool OpensEditor() {
        GameCore::TrainingCenter()->SetSelectedPreset(Saved());
        Open("node:preset_editor", Saved());
        return RunUntil([&] { return World->Find(SaveButton) != nullptr; });
    }

    static constexpr const char* CardName = "presets/safe/inside/cards/card1/name";
    static constexpr const char* SaveButton = "preset_editor/safe/inside/answers/save";
};

TEST_F(PresetEditorTest, ARefusedPresetSaysWhyAndShowsTheSavedOneAgain) {
    ASSERT_TRUE(OpensPresets());
    ASSERT_TRUE(OpensEditor());
    World->RunFrames(30);
    const UserMonsterPresetPtr edited = Saved();
    edited->Name = "Never saved";
    Server.Faults().Set("PUT /api/training-center/preset", {.Status = 400, .Times = 1});
    World->Find(SaveButton)->Get<Engine::Button>()->OnClick().Raise();
    EXPECT_TRUE(RunUntil([&] { return TextOf("message/box/panel/title") == "Failed to update preset"; }));
    EXPECT_NE(TextOf("message/box/panel/message"), "");
    EXPECT_TRUE(RunUntil([&] { return Saved() != edited && TextOf(CardName) == "Preset 1"; }));
}

TEST_F(PresetEditorTest, TheSkillsStayWhereTheyWereScrolledWhenTheyAreLoadedAnew) {
    ASSERT_TRUE(OpensPresets());
    ASSERT_TRUE(OpensEditor());
    const auto skills = [this] { return World->Find("preset_editor")->GetInChildren<GridView>(); };
    ASSERT_TRUE(RunUntil([&] { return skills() && !skills()->CurrentItems().empty(); }));
    World->RunFrames(30);
    skills()->SetScrollPosition(0.5f);
    World->RunFrames(3);
    const float place = skills()->ScrollPosition();
    ASSERT_GT(place, 0);
    bool isLoaded = false;
    const auto listener = GameCore::TrainingCenter()->OnInitialized.Subscribe([&](const auto&) { isLoaded = true; });
    GameCore::User()->LoadAnew();
    ASSERT_TRUE(RunUntil([&] { return isLoaded; }));
    World->RunFrames(10);
    EXPECT_FLOAT_EQ(skills()->ScrollPosition(), place);
}

TEST_F(PresetEditorTest, WhoLeavesWithoutSavingLeavesThePresetAsItWas) {
    ASSERT_TRUE(OpensPresets());
    Engine::Inspector player(*World);
    const UserMonsterPresetPtr preset = Saved();
    const std::string before = preset->Serialize().ToText();
    const std::function<bool()> waysOut[] = {
        [&] { return player.Tap("preset_editor/safe/inside/answers/cancel"); },
        [&] { return player.Tap("preset_editor/safe/back"); },
        [&] {
            player.Press(Engine::Key::Escape);
            return true;
        },
        [&] {
            Open("node:login", {});  // as when the player signs out
            return true;
        },
    };
    for (const auto& leave : waysOut) {
        ASSERT_TRUE(OpensEditor());
        World->RunFrames(30);
        std::string error;
        GameCore::TrainingCenter()->ReplaceSkill(*EquipSkill::DEFAULT(), error);
        preset->SetAccessory(1, "somebody else's");
        preset->SetName("Never saved", false);
        ASSERT_NE(preset->Serialize().ToText(), before);
        ASSERT_TRUE(leave()) << player.Problem();
        EXPECT_TRUE(RunUntil([&] { return !World->Find("preset_editor"); }));
        EXPECT_EQ(preset->Serialize().ToText(), before);
    }
}

TEST_F(PresetEditorTest, TheTeamsEditorOpensTheMarkedPresetAndNeverMarksALockedCreature) {
    ASSERT_TRUE(StartsInMenu() && RunUntil([] { return GameCore::User()->Teams().Initialized(); }));
    UserMonsterPresets& presets = GameCore::TrainingCenter()->Presets();
    const UserMonsterPresetPtr second = GameCore::User()->Teams().List().front()->Presets().front()->MakeCopy();
    second->Id.clear();
    second->Name = "Second";
    for (const int32_t slot : {0, 1}) second->SetAccessory(slot, "");
    presets.CreatePreset(second);
    ASSERT_TRUE(RunUntil([&] { return presets.GetPresetsByMonster(second->MonsterKey).size() == 2; }));

    Engine::Inspector player(*World);
    const std::string editor = "team_editor/safe/inside/";
    for (const std::string& step : {std::string("hub/safe/doors/team"), std::string("teams/safe/inside/edit"),
                                    editor + "places/creature_0", editor + "monster_side/presets/preset_1"})
        ASSERT_TRUE(RunUntil([&] { return player.Tap(step); })) << player.Problem();

    auto& creatures = *World->Find(editor + "ostrels")->Get<OstrelsGridController>();
    const auto marked = [&] {
        const auto* const monster = creatures.GetSelectedElement<const MonsterData*>();
        return monster ? (*monster)->Id() : "";
    };
    ASSERT_TRUE(RunUntil([&] { return marked() == second->MonsterKey; }));
    creatures.SelectGridElement<const MonsterData*>(
        [&](const MonsterData* const& monster) { return presets.GetPresetsByMonster(monster->Id()).empty(); });
    World->RunFrames(10);
    EXPECT_EQ(marked(), second->MonsterKey);

    ASSERT_TRUE(player.Tap(editor + "monster_side/edit_preset")) << player.Problem();
    EXPECT_EQ(GameCore::TrainingCenter()->GetSelectedPreset()->Name, "Second");
}

}  // namespace
}  // namespace Ostrels
