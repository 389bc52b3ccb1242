/*
 * Supplies the gacha grid with its entries and draws their banners. The controller lists the
 * gachas of GachaModule as std::any values, drops those not enabled and sorts by id; a cell gets
 * such a value back, keeps the pointer and shows name and banner. The link between the two is the
 * exact type GachaPtr inside the std::any, which must stay the same on both sides.
 */
#include "client/menu/gacha/GachaGrid.h"

#include "client/GameCore.h"
#include "client/menu/gacha/GachaHelper.h"
#include "client/menu/gacha/GachaModule.h"
#include "client/menu/shared/ItemIcon.h"
#include "client/state/gamedata/GameDataModule.h"
#include "framework/services/Logger.h"

namespace Ostrels {

void SelectableGachaElement::OnUpdateContent(const GridViewItemData& itemData) {
    SelectableUIElement::OnUpdateContent(itemData);
    if (const auto* gacha = itemData.As<GachaPtr>()) {
        SetGacha(*gacha);
    } else {
        Logger::LogError("Incorrect item data: '" + std::string(itemData.Data.type().name()) + "'", this);
    }
}

void SelectableGachaElement::SetGacha(const GachaPtr& gacha) {
    _gacha = gacha;
    SetText(GachaHelper::GetName(*gacha));
    UpdateBanner(*gacha);
}

void SelectableGachaElement::UpdateBanner(const Ostrels::Gacha& gacha) {
    const GachaData* const data = GameDataModule::FindItem<GachasData>(gacha.Id);
    // The name is already set at this point, so a gacha without an entry in the game data still
    // appears, only without a new banner.
    if (!data) return Logger::LogError("Couldn't find gacha data for gacha: " + gacha.Id, this);
    ItemIcon::Show(data->Banner, _banner ? _banner.Get() : &Owner());
}

std::optional<std::vector<std::any>> GachaGridController::GetGridElements() {
    const GachaModule* const gachas = GameCore::Gachas();
    // No module gives nullopt, which is distinct from an empty list, the result when the module
    // has no gachas.
    if (!gachas) return std::nullopt;
    return std::vector<std::any>(gachas->Gachas().begin(), gachas->Gachas().end());
}

GridSortKey GachaGridController::Sort(const std::any& item) {
    // The pointer form of any_cast gives null on another type instead of throwing. Such an item
    // sorts under an empty key here and is dropped by Filter.
    const auto* gacha = std::any_cast<GachaPtr>(&item);
    return gacha ? (*gacha)->Id : std::string();
}

bool GachaGridController::Filter(const std::any& item) {
    const auto* gacha = std::any_cast<GachaPtr>(&item);
    return gacha && (*gacha)->Enabled;
}

}  // namespace Ostrels
