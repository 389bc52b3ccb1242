/*
 * Fills the cells for monsters and for skins. Both accept several element types, try them in turn
 * and log an error when none fits. Portraits come from MenuAssetsLoader, with a fallback for a
 * missing sprite: the monster cell writes the name instead, the skin cell stays blank. Monster
 * cells are also greyed out when the player has no preset of that monster.
 */
#include "client/menu/cells/MonsterGridElements.h"

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/assets/MenuAssetsLoader.h"
#include "client/menu/cells/CellContent.h"
#include "client/state/gamedata/Extensions.h"
#include "client/state/user/TrainingCenterModule.h"
#include "client/state/user/User.h"
#include "engine/world/AssetCatalogue.h"
#include "engine/world/World.h"

namespace Ostrels {
namespace {

// False both when the loader module is absent and when it has no sprite for the id, so callers
// need just one fallback.
bool TryGetPortrait(const std::string& assetId, Engine::SpriteRef& sprite) {
    const auto* const assets = Core::GetModule<MenuAssetsLoader>();
    return assets && assets->TryGetMonsterPortraitSprite(assetId, sprite);
}

}  // namespace

void SelectableMonsterGridElement::ShowPortraitOf(const std::string& assetId, const MonsterData& monster) {
    // Kept as a bare pointer, so the monster has to outlive its use in this cell. ShowLock reads
    // the id from it and must therefore run after this method.
    Data = &monster;
    const std::string name = MonsterDataExt::GetName(monster);
    Engine::SpriteRef sprite;
    if (TryGetPortrait(assetId, sprite)) {
        SetPortrait(sprite);
        // The portrait and the text stand in for each other. Each branch hides the other one, as a
        // reused cell may still show it from its last element.
        ShowText(false);
    } else {
        SetText(name);
        ShowPortrait(false);
    }
    if (_name) _name->SetText(name);
    for (size_t i = 0; i < _elements.size(); ++i) {
        if (!_elements[i]) continue;
        // Slots beyond the monster's elements are hidden: with three slots and two elements, slots
        // 0 and 1 get sprites and slot 2 goes dark. Empty slot references are skipped.
        const bool has = i < monster.Elements.size();
        _elements[i]->Owner().SetActive(has);
        if (has) _elements[i]->SetSprite(GetWorld().Assets().Find<Engine::Sprite>("elements/" + monster.Elements[i]));
    }
}

void SelectableMonsterGridElement::UpdateMonsterPortrait(const MonsterData& monsterData) {
    ShowPortraitOf(monsterData.Id(), monsterData);
}
void SelectableMonsterGridElement::UpdateMonsterPortrait(const UserMonsterPreset& preset) {
    // The picture follows the asset id of the preset, while the name and the elements come from
    // its monster, so the two ids may differ.
    ShowPortraitOf(preset.GetAssetId(), preset.Monster());
}

void SelectableMonsterGridElement::OnUpdateContent(const GridViewItemData& itemData) {
    const auto preset = CellContent::Read<UserMonsterPresetPtr>(itemData);
    // Read gives null for any other type, so a failed match falls through to the preset and then
    // to the error.
    if (const auto* const monster = CellContent::Read<const MonsterData*>(itemData)) {
        UpdateMonsterPortrait(*monster);
        ShowLock();
    } else if (preset) {
        UpdateMonsterPortrait(*preset);
        ShowLock();
    } else {
        Logger::LogError("Incorrect item data.", this);
    }
    // A locked creature can be chosen as well, to look at it.
    SelectableUIElement::OnUpdateContent(itemData);
}

void SelectableMonsterGridElement::ShowLock() {
    const auto* const trainingCenter = GameCore::TrainingCenter();
    // Without a training center nothing is known to be owned, so the monster counts as locked.
    // Otherwise a single preset of it is enough to unlock it.
    const bool isLocked = !trainingCenter || trainingCenter->Presets().GetPresetsByMonster(Data->Id()).empty();
    SetInteractable(!isLocked);
    SetGrayScaleEffect(isLocked);
    if (_lockImage) _lockImage->SetActive(isLocked);
}

void SelectableSkinGridElement::OnUpdateContent(const GridViewItemData& itemData) {
    SelectableUIElement::OnUpdateContent(itemData);
    // An empty cell is no error here; it just loses its text.
    if (!itemData.Data.has_value()) return SetText("");
    // An EquipSkin is the only element that is stored and that writes the name. A plain item or a
    // preset sets nothing but the portrait.
    if (const auto* const choice = itemData.As<EquipSkin>()) {
        _equipSkin = *choice;
        if (!choice->OstrelId.empty()) ShowPortraitOf(choice->OstrelId);
        if (_name) {
            // An item that is not valid stands for wearing no skin, so the own_look text takes the
            // place of an item name. UserItem must not be null.
            _name->SetText(choice->UserItem->IsValid() ? choice->UserItem->Name()
                                                       : LocalizationKeys::GetTrainingCenterTranslation("own_look"));
        }
    } else if (const auto item = CellContent::Read<UserItemPtr>(itemData)) {
        if (item->IsValid()) ShowSkin(*item);
    } else if (const auto preset = CellContent::Read<UserMonsterPresetPtr>(itemData)) {
        ShowPortraitOf(preset->GetAssetId());
    } else {
        CellContent::LogIncorrect(itemData, *this);
    }
}

void SelectableSkinGridElement::ShowSkin(const UserItem& skin) {
    const MonsterSkinData* owner = nullptr;
    // A failed lookup is only logged. The portrait is found by the ItemId of the skin alone, and
    // owner is not used beyond this call.
    if (!UserItemExtensions::TryGetSkinData(skin, owner)) {
        Logger::LogError("Could not get skin data from item: '" + skin.Id + "' with skin id '" + skin.ItemId + "'",
                         this);
    }
    ShowPortraitOf(skin.ItemId);
}

void SelectableSkinGridElement::ShowPortraitOf(const std::string& assetId) {
    Engine::SpriteRef sprite;
    if (TryGetPortrait(assetId, sprite)) return SetPortrait(sprite);
    // Clears the text as well, so that a reused cell does not keep words from its last element.
    SetText("");
    ShowPortrait(false);
}

}  // namespace Ostrels
