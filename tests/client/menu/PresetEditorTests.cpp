#include "client/GameCore.h"
#include "client/state/user/TrainingCenterModule.h"
#include "client/state/user/User.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "engine/world/AssetCatalogue.h"
#include "framework/ui/navigation/UINavigation.h"
#include "tests/client/GameApplication.h"

namespace Ostrels {
namespace {

TEST_F(GameStartTest, ARefusedPresetSaysWhyAndShowsTheSavedOneAgain) {
    ASSERT_TRUE(StartsInMenu());
    ASSERT_TRUE(RunUntil([] { return GameCore::User()->TrainingCenter().Initialized(); }));
    const auto saved = [] { return GameCore::TrainingCenter()->Presets().GetPresetsByMonster("kilnox").front(); };
    const auto open = [this](const char* name, const std::any& data) {
        JsonNode node;
        World->Assets().ReadSymbol(name, node);
        UINavigation::Instance()->GoNextNode("default", static_cast<int32_t>(node.Long()), data);
    };
    const auto textOf = [this](const char* path) {
        const Engine::SceneObject* const label = World->Find(path);
        return label ? label->Get<Engine::Text>()->GetText() : "";
    };
    open("node:presets", &saved()->Monster());
    constexpr const char* name = "presets/safe/inside/cards/card1/name";
    ASSERT_TRUE(RunUntil([&] { return textOf(name) == "Preset 1"; }));
    const UserMonsterPresetPtr edited = saved();
    GameCore::TrainingCenter()->SetSelectedPreset(edited);
    open("node:preset_editor", edited);
    const auto find = [this] { return World->Find("preset_editor/safe/inside/answers/save"); };
    ASSERT_TRUE(RunUntil([&] { return find() != nullptr; }));
    World->RunFrames(30);

    edited->Name = "Never saved";
    Server.Faults().Set("PUT /api/training-center/preset", {.Status = 400, .Times = 1});
    find()->Get<Engine::Button>()->OnClick().Raise();
    EXPECT_TRUE(RunUntil([&] { return textOf("message/box/panel/title") == "Failed to update preset"; }));
    EXPECT_NE(textOf("message/box/panel/message"), "");
    EXPECT_TRUE(RunUntil([&] { return saved() != edited && textOf(name) == "Preset 1"; }));
}

}  // namespace
}  // namespace Ostrels
