/*
 * Fills clones of generic templates with the item of a given id. InstantiateAsset clones a
 * template and passes the id to ReloadAsset, which finds the IAsset on the clone and calls its
 * OnAssetLoad; calling ReloadAsset again turns the same clone into another item. Pictures come
 * mostly from the sets of MenuAssetsLoader, while the two skill records look up the game data.
 * What happens to an unknown id differs by record: some keep the old picture, some load it
 * themselves, some hide or empty themselves.
 */
#include "client/assets/AssetRecords.h"
#include "client/state/gamedata/ClientFragments.h"

#include "client/assets/MenuAssetsLoader.h"
#include "client/state/gamedata/Extensions.h"
#include "client/state/gamedata/GameDataModule.h"
#include "client/widgets/GlobalAssetLoader.h"
#include "engine/world/World.h"
#include "framework/core/objects/ObjectsUtils.h"
#include "framework/services/Logger.h"

namespace Ostrels {

namespace {

// Null where no menu loader is present, so every user has to check it.
const MenuAssetsLoader* MenuAssets() {
    return Core::GetModule<MenuAssetsLoader>();
}

void LogMissingMenu() {
    if (Core::IsReInitializing()) return;  // a restart takes the menu away before its screens
    Logger::LogError(
        "MenuAssetsLoader not found, this was called outside the Menu scene. if you want to support this asset outside "
        "the scene extend the functionality here.");
}

/// The sprite of the menu's set; null without one.
Engine::SpriteRef FromMenu(bool (MenuAssetsLoader::*find)(const std::string&, Engine::SpriteRef&) const,
                           const std::string& id) {
    Engine::SpriteRef sprite;
    const MenuAssetsLoader* menu = MenuAssets();
    // Null stands both for a missing menu and for an id that the menu does not have; callers that
    // must tell them apart ask MenuAssets themselves.
    return menu && (menu->*find)(id, sprite) ? sprite : nullptr;
}

// Logs the unknown id itself, so callers only have to deal with the null.
const SkillData* FindSkill(const std::string& id) {
    const SkillData* skill = GameDataModule::FindItem<SkillsData>(id);
    if (!skill) Logger::LogError("Skill data not found for id: " + id);
    return skill;
}

}  // namespace

Engine::SceneObject* AssetUtils::InstantiateAsset(const std::string& assetId,
                                                  const std::shared_ptr<const Engine::Template>& source) {
    // A null template gives a null clone, which ReloadAsset accepts.
    Engine::SceneObject* const clone = source ? Core::World()->Instantiate(source) : nullptr;
    ReloadAsset(assetId, clone);
    return clone;
}

std::string AssetUtils::MenuPreviewAddress(const AssetData& asset) {
    constexpr std::string_view card = "card", cardInInventory = "card_inventory";
    std::string path = asset.PreviewPath.empty() ? asset.IconPath : asset.PreviewPath;
    // Replaces every "card" in the path. "card_a" becomes "card_inventory_a", and the search goes
    // on at position 14, behind the inserted text. Starting again at the same place would find the
    // "card" just inserted and never end.
    for (size_t at = path.find(card); at != std::string::npos; at = path.find(card, at + cardInInventory.size())) {
        path.replace(at, card.size(), cardInInventory);
    }
    // An empty path stays empty, so callers can tell that there is nothing to show; otherwise they
    // would get a bare ".prefab".
    return path.empty() ? path : path + ".prefab";
}

// Does nothing for a null object or one without an IAsset.
void AssetUtils::ReloadAsset(const std::string& assetId, Engine::SceneObject* object) {
    if (IAsset* const record = object ? object->Get<IAsset>() : nullptr) record->OnAssetLoad(assetId);
}

// Without a sprite the image keeps what it had: the template's own picture or that of the previous
// id.
void AvatarAsset::OnAssetLoad(const std::string& id) {
    if (const auto sprite = FromMenu(&MenuAssetsLoader::TryGetAvatar, id)) _avatarImage->SetSprite(sprite);
}

void LootboxAsset::OnAssetLoad(const std::string& id) {
    if (const auto sprite = FromMenu(&MenuAssetsLoader::TryGetLootboxSprite, id)) _image->SetSprite(sprite);
}

void MonsterPortraitAsset::OnAssetLoad(const std::string& id) {
    if (const auto sprite = FromMenu(&MenuAssetsLoader::TryGetMonsterPortraitSprite, id)) {
        _monsterImage->SetSprite(sprite);
    } else {
        // Outside the menu, or for a creature it does not hold, the record loads the battle
        // picture by itself.
        LoadMonsterSprite(id);
    }
}

void TamerPortraitAsset::OnAssetLoad(const std::string& id) {
    if (const auto sprite = FromMenu(&MenuAssetsLoader::TryGetTamerPortraitSprite, id)) {
        _tamerImage->SetSprite(sprite);
    } else {
        // The same fallback for tamers, so a portrait also works without a menu.
        LoadTamerSprite(id);
    }
}

void CardAsset::OnAssetLoad(const std::string& id) {
    const SkillData* skill = FindSkill(id);
    // Set on each call in both directions: an unknown skill hides the card, and a known one that
    // follows brings it back.
    _cardUI->Owner().SetActive(skill != nullptr);
    if (!skill) return;
    _cardUI->Initialize(*skill);
    _cardUI->SetState(IActionButton::State::UI);
}

void LearnSkillAsset::OnAssetLoad(const std::string& id) {
    const SkillData* skill = FindSkill(id);
    // Unlike CardAsset, this record stays visible with its previous content when the skill is
    // unknown.
    if (!skill) return;
    SetSkillPortrait(skill->Id());
    if (_skillNameText) _skillNameText->SetText(SkillExt::GetName(*skill));
    SetHeaderColor(skill->Element);
}

void LearnSkillAsset::SetSkillPortrait(const std::string& skillId) {
    if (!_skillPortraitContainer) return;
    // Cleared before the lookup, so a skill without a portrait leaves the container empty and not
    // with the portrait of the previous skill.
    ObjectsUtils::DestroyAllChildren(*_skillPortraitContainer);
    if (const auto portrait = GlobalAssetLoader::FindSkillPortrait(skillId))
        GetWorld().Instantiate(portrait, _skillPortraitContainer.Get());
}

void LearnSkillAsset::SetHeaderColor(const std::string& element) {
    if (!_headerColor) return;
    // The names must match exactly, and the first match counts. With the default table "water"
    // gives 0x19A5FB, while an element that is not listed turns the header white.
    const auto known = std::ranges::find(_elementColors, element, &ElementColor::element);
    _headerColor->SetColor(known == _elementColors.end() ? Engine::Color::Hex(0xFFFFFF) : known->color);
}

namespace Client {

void AccessoryAsset::OnAssetLoad(const std::string& id) {
    // Emptied before anything can fail, so neither a missing menu nor an unknown accessory leaves
    // the previous portrait standing.
    ObjectsUtils::DestroyAllChildren(*_container);
    const MenuAssetsLoader* menu = MenuAssets();
    if (!menu) return LogMissingMenu();
    std::shared_ptr<const Engine::Template> portrait;
    if (menu->TryGetAccessoryPortrait(id, portrait)) ObjectsUtils::AddStretched(portrait, *_container);
}

void TamerSkillAsset::OnAssetLoad(const std::string& id) {
    // Goes on after logging: FromMenu then gives null as well, and the lines below hide the
    // picture.
    if (!MenuAssets()) LogMissingMenu();
    const Engine::SpriteRef sprite = FromMenu(&MenuAssetsLoader::TryGetTamerSkillSprite, id);
    _tamerSkill->SetSprite(sprite);
    // Hides the object when there is no sprite and shows it again once a later id has one.
    _tamerSkill->Owner().SetActive(sprite != nullptr);
}

}  // namespace Client

}  // namespace Ostrels
