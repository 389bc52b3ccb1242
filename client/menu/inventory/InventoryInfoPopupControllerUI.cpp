/*
 * Fills a popup for one owned item and carries out what can be done with it: equip, unequip, teach
 * or burn. The item arrives as custom data, Initialize stores it in _userItem, and the buttons and
 * requests read it from there. Its category decides what the action button does. Teaching and
 * burning first ask, then send a request under the loading view, and the answer is what changes
 * the player's state and closes the popup. Questions and requests hold an Engine::Ref and test it,
 * since the popup may be gone when they come back.
 */
#include "client/menu/inventory/InventoryInfoPopupControllerUI.h"

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/api/services/AccountServices.h"
#include "client/api/services/TrainingCenterService.h"
#include "client/assets/AssetRecords.h"
#include "client/assets/MenuAssetsLoader.h"
#include "client/menu/shared/CoveredRequest.h"
#include "client/state/gamedata/Extensions.h"
#include "client/state/gamedata/GameDataModule.h"
#include "client/state/user/TrainingCenterModule.h"
#include "client/state/user/User.h"
#include "client/state/user/UserItems.h"
#include "client/state/user/UserMonster.h"
#include "framework/core/objects/ObjectsUtils.h"
#include "framework/services/App.h"
#include "framework/ui/navigation/UINavigation.h"

namespace Ostrels {
namespace {

constexpr float SlideTime = 0.15f;
constexpr float DescriptionTime = 0.1f;

// No cancel action is set, so a refusal changes nothing here.
void Ask(const std::string& title, const std::string& message, std::function<void()> confirmed) {
    App::ErrorPopup question;
    question.Message = message;
    question.Title = title;
    question.ConfirmAction = std::move(confirmed);
    question.ConfirmText = LocalizationKeys::GetConfirmButtonTranslation();
    question.CancelText = LocalizationKeys::GetCancelButtonTranslation();
    Core::App()->ShowErrorPopup(question);
}

void GoNext(int32_t tag, const std::any& customData = {}) {
    UINavigation::Instance()->GoNext(Context::DefaultContextId, tag, customData);
}

}  // namespace

// --- What it shows

void InventoryInfoPopupControllerUI::OnUIUpdateCustomData(std::any& customData) {
    // The pointer form of any_cast gives null for another type instead of throwing. Unknown data
    // and a null item therefore both end at the test below, and the popup keeps what it showed
    // before.
    UserItemPtr item;
    bool showActionButtons = true;
    if (const auto* const alone = std::any_cast<UserItemPtr>(&customData)) {
        item = *alone;
    } else if (const auto* const pair = std::any_cast<std::pair<UserItemPtr, bool>>(&customData)) {
        std::tie(item, showActionButtons) = *pair;
    }
    if (!item) return;
    // Puts the container in its hidden place at once, so that the timed slide in Initialize has
    // somewhere to come from.
    _containerHideSequence->SetOnHidePosition();
    Initialize(item, showActionButtons);
}

// May run again for another item, so each part is set anew. _userItem has to come first because
// the texts, the buttons and the preset listener all read it.
void InventoryInfoPopupControllerUI::Initialize(const UserItemPtr& userItem, bool showActionButtons) {
    _userItem = userItem;
    // Presets can change while the popup exists; the action button and the holder's portrait then
    // follow. The callback holds a raw this, so it must be disconnected before the popup goes.
    _presetListener = GameCore::TrainingCenter()->Presets().OnChanged.Subscribe(
        [this](const UserMonsterPresets&) { UpdateAccessoryInformation(); });
    // A picker opened for the item before would still offer monsters for that one.
    _ostrelPicker->SetActive(false);
    _ostrelPickerGoBack->Setup([this] { _ostrelPicker->SetActive(false); });
    Owner().SetActive(true);
    _itemName->SetText(_userItem->Name());
    _itemDescription->SetText(_userItem->Description());
    _itemQuantity->SetText(
        LocalizationKeys::GetTranslation("General/copies", {"quantity", std::to_string(_userItem->Quantity())}));
    SetRank(_userItem->Rarity);
    SetPreview(_userItem->ItemId);
    _destroyButton->Setup([this] { OnDestroyButtonClick(); });
    // Decides only which buttons are seen and what the action button does; the click of the burn
    // button is already set above.
    SetButtonsByCategory();
    _containerHideSequence->Set(false, SlideTime);
    _actionButtonsContainer->SetActive(showActionButtons);
}

// Without a look for this rank both backgrounds keep the colour they had.
void InventoryInfoPopupControllerUI::SetRank(const std::string& rank) {
    const RankLook* const look = RankLook::Show(_ranks, rank, *_rankImage);
    if (!look) return;
    _backgroundRankImage->SetColor(look->BackgroundColor);
    _ostrelPickerBackground->SetColor(look->BackgroundColor);
}

void InventoryInfoPopupControllerUI::SetPreview(const std::string& itemId) {
    const auto* const asset = GameDataModule::FindItem<AssetsData>(itemId);
    const std::string address = asset ? AssetUtils::MenuPreviewAddress(*asset) : "";
    // An item without AssetsData or without a preview address leaves the container empty. A load
    // still under way is cancelled as well, because its callback would put the former item's
    // preview there.
    if (address.empty()) {
        PlacePreview(nullptr);
        _previewLoader.CancelLoading();
        return;
    }
    using State = SingleAssetLoader::CompleteLoadState;
    _previewLoader.LoadAsset<Engine::Template>(
        address, [this, itemId](std::shared_ptr<const Engine::Template> source, State state) {
            // AlreadyLoaded keeps the instance in the container and hands it to ReloadAsset with
            // the new id. Loaded builds a new instance, and every other state empties the
            // container.
            if (state == State::AlreadyLoaded) {
                AssetUtils::ReloadAsset(itemId, _instancePreview.Get());
            } else {
                PlacePreview(state == State::Loaded ? AssetUtils::InstantiateAsset(itemId, source) : nullptr);
            }
        });
}

// Destroys everything in the container before the new preview goes in, so nothing else may be kept
// there. Null only empties it, and _instancePreview becomes null with it.
void InventoryInfoPopupControllerUI::PlacePreview(Engine::SceneObject* preview) {
    ObjectsUtils::DestroyAllChildrenImmediate(*_previewContainer);
    _instancePreview = preview;
    if (!preview) return;
    preview->SetParent(_previewContainer.Get());
    preview->Stretch();
    // Only a preview with a skill card inside needs this; others stay as they were instantiated.
    if (auto* const card = preview->GetInChildren<SkillCardUI>(true)) {
        card->SetState(IActionButton::State::UI);
        card->ShowDescriptionAbilities(true, DescriptionTime);
    }
}

void InventoryInfoPopupControllerUI::Close() {
    UINavigation::Instance()->Close(Context::DefaultContextId, *_uiNodeHandler);
}

// Listener and loader both have callbacks with a raw this, so they are ended before the base class
// does its part.
void InventoryInfoPopupControllerUI::MonoDestroy() {
    _presetListener.Disconnect();
    _previewLoader.Dispose();
    UIContent::MonoDestroy();
}

// --- What can be done

void InventoryInfoPopupControllerUI::SetAction(const char* label, std::function<void()> action) {
    // SetButtonsByCategory switches the button off first, so it is seen only for the categories
    // that reach this line, Accessories and Skills.
    _actionButton->Owner().SetActive(true);
    _actionButton->Setup(std::move(action), LocalizationKeys::GetButtonTranslation(label));
}

// Starts from a common state, with no holder, no action and the burn button by Burnable, and lets
// the category change it. Avatars, TamerSkills and Tamers keep that state. An unknown category
// loses the burn button too, whatever Burnable says, and is logged.
void InventoryInfoPopupControllerUI::SetButtonsByCategory() {
    const std::string category = _userItem->Category();
    _equippedMonster->SetActive(false);
    _actionButton->Owner().SetActive(false);
    _destroyButton->Owner().SetActive(_userItem->Burnable);
    if (category == "Accessories") {
        UpdateAccessoryInformation();
    } else if (category == "Skills") {
        SetAction("add_to_learnset", [this] { ShowOstrelPicker(); });
    } else if (category != "Avatars" && category != "TamerSkills" && category != "Tamers") {
        _destroyButton->Owner().SetActive(false);
        Logger::LogError("Item category " + category + " not handled");
    }
}

// Also called by the preset listener, whatever item is shown, hence the test of the category. An
// accessory found in a preset gets "unequip", its holder's portrait and no burn button; otherwise
// it gets "equip", and burning is up to Burnable again.
void InventoryInfoPopupControllerUI::UpdateAccessoryInformation() {
    if (_userItem->Category() != "Accessories") return;
    UserMonsterPresetPtr preset;
    _equippedMonster->SetActive(false);
    if (GameCore::TrainingCenter()->Presets().TryGetPresetIfItemIsEquipped(_userItem->Id, preset)) {
        OnUnEquipButton(preset);
        ShowHolder(*preset);
    } else {
        OnEquipButtonClick();
    }
}

// The caller has hidden the holder already, so leaving early without the assets module shows none.
// A missing portrait hides it too, instead of leaving the sprite of an earlier holder.
void InventoryInfoPopupControllerUI::ShowHolder(const UserMonsterPreset& preset) {
    const auto* const assets = Core::GetModule<MenuAssetsLoader>();
    if (!assets) return;
    Engine::SpriteRef portrait;
    const bool isThere = assets->TryGetMonsterPortraitSprite(preset.GetAssetId(), portrait);
    _equippedMonster->SetActive(isThere);
    if (isThere) {
        _equippedMonsterImage->SetSprite(portrait);
    } else {
        Logger::LogError("No portrait found for monster " + preset.GetAssetId());
    }
}

// Takes nothing off itself: the click makes the preset the selected one and opens the edit screen
// with it. The lambda shares ownership, so the preset lives until the click.
void InventoryInfoPopupControllerUI::OnUnEquipButton(const UserMonsterPresetPtr& preset) {
    SetAction("unequip", [this, preset] {
        GameCore::TrainingCenter()->SetSelectedPreset(preset);
        GoNext(_editPresetsScreenTag, preset);
    });
    _destroyButton->Owner().SetActive(false);
}

void InventoryInfoPopupControllerUI::OnEquipButtonClick() {
    SetAction("equip", [this] { GoNext(_presetsScreenTag); });
    // Brings back the burn button that OnUnEquipButton hid if the accessory was taken off while
    // the popup is open.
    _destroyButton->Owner().SetActive(_userItem->Burnable);
}

// --- Teaching

void InventoryInfoPopupControllerUI::ShowOstrelPicker() {
    _ostrelPicker->SetActive(true);
    // Stays off until a monster is picked, because only OnSelectMonsterClick gives the button an
    // action.
    _learnSkillButton->Owner().SetActive(false);
    // The skill and the select action are set before the grid is initialized, and IsEmpty is asked
    // after it, when the grid has its content.
    _ostrelsGridController->SetSkillToLearn(_userItem->ItemId);
    _ostrelsGridController->SetOnSelectAction(
        [this](SelectableMonsterGridElement& element) { OnSelectMonsterClick(element.Data); });
    _ostrelsGridController->InitializeGrid();
    if (_ostrelPickerEmpty) _ostrelPickerEmpty->SetActive(_ostrelsGridController->IsEmpty());
}

// Each pick sets the button up again, so the last monster picked is the one that learns.
void InventoryInfoPopupControllerUI::OnSelectMonsterClick(const MonsterData* monster) {
    _learnSkillButton->Owner().SetActive(true);
    _learnSkillButton->Setup([this, monster] { OnLearnButtonClick(monster); },
                             LocalizationKeys::GetButtonTranslation("add_to_learnset"));
}

void InventoryInfoPopupControllerUI::OnLearnButtonClick(const MonsterData* monster) {
    if (!monster) {
        Logger::LogError("No monster data");
        return;
    }
    // The callback takes a copy of the monster's id and not the pointer, so it does not depend on
    // the data entry staying where it is.
    Ask(LocalizationKeys::GetTranslation("Inventory/learn_popup_title", {"itemName", _userItem->Name()}),
        LocalizationKeys::GetTranslation("Inventory/learn_popup_description",
                                         {"monster", MonsterDataExt::GetName(*monster)}),
        [popup = Engine::Ref(this), key = monster->Id()] {
            if (popup) popup->Learn(key);
        });
}

// The card is spent on the lesson: the answer removes it from the inventory and gives the skill to
// the monster. Both happen even if the popup has been closed, which is why the card is captured by
// itself; only Close needs the popup.
void InventoryInfoPopupControllerUI::Learn(const std::string& monsterKey) {
    CoveredRequest::Run<UnlockSkill>(
        TrainingCenterService::UnlockSkill(monsterKey, _userItem->Id), _loadingView.Get(),
        LocalizationKeys::GetErrorTranslation("error_learning_skill"),
        [popup = Engine::Ref(this), card = _userItem, monsterKey](const UnlockSkill& learned) {
            GameCore::User()->Items().RemoveItem(card);
            GameCore::TrainingCenter()->UserMonsters().TeachMonsterSkill(monsterKey, learned);
            if (popup) popup->Close();
        });
}

// --- Burning

void InventoryInfoPopupControllerUI::OnDestroyButtonClick() {
    UserItemPtr owned;
    if (!GameCore::User()->Items().TryGetItem(_userItem->Id, owned)) return Close();  // used up meanwhile
    // The row for the item's rarity says what burning yields. Without one the question could not
    // name the gain, so none is asked. A row with Qty 5 puts "5" into the description.
    const auto* const conversion = GameDataModule::FindItem<RaritiesConversionData>(_userItem->Rarity);
    if (!_userItem->Burnable || !conversion) return;
    const LocalizationKeys::LocKeyValue values[] = {
        {"quantity", std::to_string(conversion->Qty)},
        {"consumable", LocalizationKeys::GetCurrencyTranslation(conversion->Consumable)}};
    Ask(LocalizationKeys::GetTranslation("Inventory/destroy_popup_title", {"itemName", _userItem->Name()}),
        LocalizationKeys::GetTranslation("Inventory/destroy_popup_description", LocalizationKeys::LocKeyValues(values)),
        [popup = Engine::Ref(this)] {
            if (popup) popup->BurnItem();
        });
}

void InventoryInfoPopupControllerUI::BurnItem() {
    CoveredRequest::Run<ModifyItemsResponse>(ItemsService::BurnUserItems(_userItem->Id), _loadingView.Get(),
                                             LocalizationKeys::GetErrorTranslation("error_burning_item"),
                                             [popup = Engine::Ref(this)](const ModifyItemsResponse& change) {
                                                 if (popup) popup->Close();
                                                 // Outside the test on purpose: the player's state
                                                 // has to take in the answer even when the popup is
                                                 // gone.
                                                 GameCore::User()->TakeIn(change);
                                             });
}

}  // namespace Ostrels
