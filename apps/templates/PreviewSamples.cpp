/*
 * Pairs template addresses with functions that build the value a screen gets when it is opened
 * without data of its own. A lookup walks the table and calls the matching function at that
 * moment, so a sample reflects the user, shops and game data as they stand then. Apart from the
 * pop-up questions and the rewards, the functions read through GameCore, which has to be loaded by
 * then. An empty std::any stands both for an address without a row and for a row whose source has
 * nothing to give.
 */
#include "apps/templates/PreviewSamples.h"

#include "client/api/services/ShopService.h"
#include "client/menu/gacha/GachaModule.h"
#include "client/menu/gacha/GachaOpenMilestoneUI.h"
#include "client/menu/shop/ShopModule.h"
#include "client/state/gamedata/GameDataModule.h"
#include "client/state/gamedata/ItemPackages.h"
#include "client/state/user/Teams.h"
#include "client/state/user/TrainingCenterModule.h"
#include "client/state/user/User.h"
#include "client/state/user/UserBattlePasses.h"
#include "client/state/user/UserItems.h"
#include "client/state/user/UserMissions.h"
#include "framework/ui/popups/PopUpCustomData.h"

namespace Ostrels {
namespace {

// Make is a plain function pointer, so a lambda in the table can capture nothing.
struct Sample {
    const char* Address;
    std::any (*Make)();
};

std::any MakeQuestion() {
    BasePopUpCustomData question;
    question.Title = "Leave the shop?";
    question.Message = "What you have chosen will not be kept.";
    return question;
}

std::any MakeInput() {
    InputPopUpCustomData question;
    question.Title = "A new name";
    question.Message = "What shall your team be called?";
    question.InputPlaceHolder = "Name";
    return question;
}

template <class T>
std::any First(const std::vector<T>& list) {
    return list.empty() ? std::any() : std::any(list.front());
}

/// As the screens do before they open the editor.
std::any MakeTeam() {
    Teams& teams = GameCore::User()->Teams();
    if (teams.List().empty()) return {};
    // Looking up this sample changes the user's state: the first team stays selected afterwards.
    teams.SetSelectedTeam(teams.List().front());
    return teams.GetSelectedTeam();
}

std::any MakePreset() {
    TrainingCenterModule& center = GameCore::User()->TrainingCenter();
    if (center.Presets().List().empty()) return {};
    center.SetSelectedPreset(center.Presets().List().front());
    return center.GetSelectedPreset();
}

std::any MakeMonster() {
    const MonsterData* const monster = GameCore::GameData()->Monsters()->Items().front().get();
    // The any holds a const MonsterData*, not owned, and any_cast converts nothing: a reader has
    // to name exactly that type.
    return monster;
}

// Null without a current shop as well as for one without packages. The pointer leads into the
// shop's own list, so use it at once, as the rows below do.
const ShopPackagePtr* FirstOffer() {
    const StoreShop* const shop = GameCore::Shops()->CurrentShop();
    return shop && !shop->ShopPackages.empty() ? &shop->ShopPackages.front() : nullptr;
}

// Goes through the same Deserialize as parsed JSON does, instead of filling fields by hand. The
// first reward has a qty of 900 but a modified_qty of 500, the second 60 in both, which covers
// both cases.
std::any MakeRewards() {
    constexpr const char* Answer = R"({"rewards": [
        {"id": "1", "key": "coins", "qty": 900, "total": 1400, "modified_qty": 500},
        {"id": "2", "key": "gems", "qty": 60, "total": 60, "modified_qty": 60}], "consumed": []})";
    JsonNode json;
    ModifyItemsResponse rewards;
    if (JsonNode::TryParse(Answer, json)) rewards.Deserialize(json);
    return rewards;
}

std::any MakeMilestone() {
    for (const GachaPtr& gacha : GameCore::Gachas()->Gachas()) {
        // Gachas and milestones with nothing inside are passed over, so front() has an element
        // here.
        for (const GachaMilestone& milestone : gacha->Milestones) {
            if (!milestone.Milestones.empty()) return SelectedGachaMilestone{milestone, milestone.Milestones.front()};
        }
    }
    return {};
}

const Sample Samples[] = {
    {"popups/message", &MakeQuestion},
    {"popups/input", &MakeInput},
    {"menu/team/team_editor", &MakeTeam},
    {"menu/training/presets", &MakeMonster},
    {"menu/training/preset_editor", &MakePreset},
    {"menu/inventory/item_info", [] { return First(GameCore::User()->Items().GetItemsByCategory("Accessories")); }},
    {"menu/shop/confirm", [] { return FirstOffer() ? std::any(*FirstOffer()) : std::any(); }},
    {"menu/shop/package_info", [] { return FirstOffer() ? std::any(&(*FirstOffer())->ItemPackage()) : std::any(); }},
    {"menu/gacha/odds", [] { return First(GameCore::Gachas()->Gachas()); }},
    {"menu/gacha/milestones", [] { return First(GameCore::Gachas()->Gachas()); }},
    {"menu/gacha/rewards", &MakeRewards},
    {"menu/gacha/milestone_rewards", &MakeRewards},
    {"menu/gacha/milestone_box", &MakeMilestone},
    {"menu/battlepass/buy", [] { return First(GameCore::User()->BattlePasses().BattlePasses()); }},
    {"menu/missions/mission_info", [] { return First(GameCore::User()->Missions().List()); }},
};

}  // namespace

std::any PreviewSamples::Find(const std::string& address) {
    for (const Sample& sample : Samples) {
        if (address == sample.Address) return sample.Make();
    }
    return {};
}

}  // namespace Ostrels
