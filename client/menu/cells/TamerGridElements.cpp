/*
 * Fills the cells for tamers, tamer skills and teams. OnUpdateContent reads the typed value out of
 * the grid data, keeps it in a public member for whoever uses the cell, and then sets name and
 * portrait, taking sprites from MenuAssetsLoader. The tamer cells blank themselves when there is
 * no data. The team cell also listens to the user's teams while it is enabled and redraws when its
 * own team changes.
 */
#include "client/menu/cells/TamerGridElements.h"

#include "client/GameCore.h"
#include "client/assets/MenuAssetsLoader.h"
#include "client/menu/cells/CellContent.h"
#include "client/state/gamedata/Extensions.h"
#include "client/state/user/Teams.h"
#include "client/state/user/User.h"

namespace Ostrels {
namespace {

// False when the assets module is not there or has no such portrait. Callers then leave the
// portrait of the cell as it is.
bool TryGetTamerPortrait(const std::string& tamerId, Engine::SpriteRef& sprite) {
    const auto* const assets = Core::GetModule<MenuAssetsLoader>();
    return assets && assets->TryGetTamerPortraitSprite(tamerId, sprite);
}

}  // namespace

void SelectableTamerGridElement::OnUpdateContent(const GridViewItemData& itemData) {
    if (!itemData.Data.has_value()) {
        SetText("");
        // A tamer can come directly or wrapped in an item. UserItem is set in the second case
        // alone, while Data is what the portrait is drawn from in both.
        ShowPortrait(false);
    } else if (const auto tamer = CellContent::Read<UserTamerPtr>(itemData)) {
        Data = tamer;
        UpdatePortrait(*tamer);
    } else if (const auto item = CellContent::Read<UserItemPtr>(itemData)) {
        UserItem = item;
        Data = UserItemExtensions::GetUserTamer(*item);
        if (Data) UpdatePortrait(*Data);
    } else {
        CellContent::LogIncorrect(itemData, *this);
    }
}

// Public, and it does not touch Data: it draws whatever tamer it is given.
void SelectableTamerGridElement::UpdatePortrait(const UserTamer& tamerData) {
    Engine::SpriteRef sprite;
    if (TryGetTamerPortrait(tamerData.TamerId, sprite)) SetPortrait(sprite);
    if (_name) _name->SetText(tamerData.Name());
}

void SelectableTamerSkillGridElement::OnUpdateContent(const GridViewItemData& itemData) {
    if (!itemData.Data.has_value()) {
        SetText("");
        return ShowPortrait(false);
    }
    const auto item = CellContent::Read<UserItemPtr>(itemData);
    if (!item) return CellContent::LogIncorrect(itemData, *this);
    UserItem = item;
    if (const TamerSkillData* skill = nullptr; UserItemExtensions::TryGetTamerSkillData(*item, skill)) Data = skill;
    if (!Data) return;
    SetText(TamerSkillExt::GetName(*Data));
    if (_description) _description->SetText(TamerSkillExt::GetDescription(*Data));
    const auto* const assets = Core::GetModule<MenuAssetsLoader>();
    Engine::SpriteRef sprite;
    // The name and the description are already set here, so a missing module or sprite costs the
    // cell its picture and nothing else.
    if (assets && assets->TryGetTamerSkillSprite(Data->Id(), sprite)) SetPortrait(sprite);
}

void SelectableTeamGridElement::MonoOnEnable() {
    // Subscribed on enabling and disconnected in MonoOnDisable, so a cell that is switched off
    // does not react to updates.
    _teamListener = GameCore::User()->Teams().OnTeamUpdated.Subscribe([this](const TeamPtr& team) {
        // The event comes for any team, and before the first content TeamData is null. The ids are
        // compared because the update may bring a new object for the same team; TeamData is then
        // pointed at that object.
        if (!TeamData || team->Id != TeamData->Id) return;
        TeamData = team;
        ShowTeam();
    });
}

void SelectableTeamGridElement::OnUpdateContent(const GridViewItemData& itemData) {
    const auto team = CellContent::Read<TeamPtr>(itemData);
    // There is no blank state here: a cell without a team is logged as incorrect, unlike the tamer
    // cells above.
    if (!team) return CellContent::LogIncorrect(itemData, *this);
    TeamData = team;
    ShowTeam();
}

// Needs TeamData to be set; both callers see to that first.
void SelectableTeamGridElement::ShowTeam() {
    SetText(TeamData->Name);
    Engine::SpriteRef sprite;
    const UserTamerPtr& tamer = TeamData->GetTamer();
    if (tamer && TryGetTamerPortrait(tamer->TamerId, sprite)) SetPortrait(sprite);
    // Set on every redraw, so the warning also goes away once an update makes the team valid.
    ShowWarning(!TeamData->IsValid());
}

}  // namespace Ostrels
