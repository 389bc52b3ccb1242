/*
 * Runs a grid of the player's items with category buttons, a search, two toggles and a mode for
 * burning several at once. A change of filter rebuilds the grid through UpdateList, while
 * inventory and preset events only set _isListStale, and the next MonoLateUpdate rebuilds it. In
 * the multiple-select mode a click marks an item in _selectedUserItems instead of opening the
 * popup, and texts, sliding parts and cells follow from those marks. Burning goes from
 * AskWhetherToBurn through BurnSelected to the answer, which updates the player's state and ends
 * the mode.
 */
#include "client/menu/inventory/InventoryItemMenuControllerUI.h"

#include <algorithm>

#include "client/GameCore.h"
#include "client/GameTables.h"
#include "client/LocalizationKeys.h"
#include "client/api/services/AccountServices.h"
#include "client/menu/shared/CoveredRequest.h"
#include "client/state/gamedata/GameDataModule.h"
#include "client/state/user/TrainingCenterModule.h"
#include "client/state/user/User.h"
#include "client/state/user/UserItems.h"
#include "engine/text/Characters.h"
#include "framework/core/objects/ContextObjectUtils.h"
#include "framework/services/App.h"
#include "framework/ui/navigation/UINavigation.h"
#include "framework/ui/sequences/TweenManager.h"

namespace Ostrels {
namespace {

// These get no button and are missing under "all" too, since both are built from GetItemTypes.
constexpr std::string_view HiddenTypes[] = {"Currencies", "Banners"};
// Where the parts go, from their places.
constexpr glm::vec2 ContainerShown{0, 160};
// Also added to the lower offset of the grid, so button and grid move by the same amount.
constexpr glm::vec2 ButtonRaised{0, 60};
constexpr glm::vec2 SelectorAside{-480, 0};
constexpr glm::vec2 BurnShown{-500, 0};

/// What a creature wears has to be taken off first.
bool CanBurn(const UserItem& item) {
    // Decides both the grey look and whether a click marks the item, so in the multiple-select
    // mode the grey cells are the ones that cannot be marked.
    return item.Burnable && !item.IsEquipped();
}

}  // namespace

// --- Life

void InventoryItemMenuControllerUI::OnUIInitialized(const InitializationData&) {
    ListenToInventory(GameCore::User()->Items());
    _searchInput->OnValueChanged.Add([this](const std::string&) { OnInputValueChange(); });
    for (Engine::Toggle* toggle : {_boundToggle.Get(), _equippedToggle.Get()}) {
        toggle->OnValueChanged.Add([this](bool) { ShowAllCategories(); });
    }
    // Notes where each part lies before anything moves it. Slide adds its offset to this start and
    // not to the current place, so repeated slides do not add up: a button at (100, 20) always
    // rises to (100, 80). A missing part gets a null rect, which Slide accepts.
    const auto partOf = [](Engine::SceneObject* rect) {
        return SlidingPart{rect, rect ? rect->AnchoredPosition() : glm::vec2(0), {}};
    };
    _selectorPart = partOf(_multipleSelectorBackground.Get());
    _burnPart = partOf(_burnButtonContainer.Get());
    _containerPart = partOf(_multipleSelectContainer.Get());
    _buttonPart = partOf(&_multipleSelectButton->Owner());
    _gridOffset = _gridView->Owner().OffsetMin();
    // SetMultipleSelect overwrites this label with the cancel text and needs the original to put
    // it back.
    if (const auto* const label = _multipleSelectButton->Owner().GetInChildren<Engine::Text>(true)) {
        _multipleSelectLabel = label->GetText();
    }
    _multipleSelectButton->Setup([this] { SetMultipleSelect(!_multipleSelect); });
    _burnButton->Setup([this] { AskWhetherToBurn(); });
    if (_multipleSelectContainer) _multipleSelectContainer->SetActive(false);
    _filterButtons->SetButtonSelectedVisual(*_multipleSelectButton, false);
    // The mode is still off here, so this shows the prompt with a total of 0 and sets the parts in
    // place without a tween.
    UpdateMultipleSelectText();
    // Comes before ShowAllCategories, which selects the "all" button made here.
    SetupButtons();
    ShowAllCategories();
}

void InventoryItemMenuControllerUI::MonoDestroy() {
    // A search still waiting would call back into a screen that is gone.
    _searchDebounceRoutine.Kill();
    // The user can be null at this point. Clearing the recently added items means they no longer
    // sort ahead in their category when the screen is opened again.
    if (User* const user = GameCore::User()) user->Items().ClearRecentlyAddedItems();
    BasePicker::MonoDestroy();
}

void InventoryItemMenuControllerUI::ListenToInventory(UserItems& items) {
    // One answer may change many entries: the list follows once.
    const auto changed = [this](const auto&...) { _isListStale = true; };
    _listeners.push_back(items.OnItemAdded.Subscribe(changed));
    _listeners.push_back(items.OnItemChangeQuantity.Subscribe(changed));
    _listeners.push_back(items.OnItemChanged.Subscribe(changed));
    // Presets matter too, because IsShown and CanBurn both ask whether an item is equipped.
    _listeners.push_back(GameCore::TrainingCenter()->Presets().OnChanged.Subscribe(changed));
    _listeners.push_back(items.OnItemRemoved.Subscribe([this](const UserItemPtr& item) {
        _isListStale = true;
        // A mark left behind would send the id of an item that no longer exists with the next
        // burn, and would count in the total.
        if (_selectedUserItems.erase(item->Id)) UpdateMultipleSelectText();
    }));
    _listeners.push_back(items.OnUserItemsInitialized.Subscribe([this](const UserItems& loaded) {
        _isListStale = true;
        UserItemPtr item;
        // After a full load there is no event for each lost item, so every mark is checked against
        // the new inventory. The item is only the out parameter that TryGetItem needs.
        std::erase_if(_selectedUserItems, [&](const auto& marked) { return !loaded.TryGetItem(marked.first, item); });
        UpdateMultipleSelectText();
    }));
}

void InventoryItemMenuControllerUI::MonoLateUpdate(float) {
    // The flag is cleared before the rebuild, so a change that arrives during UpdateList is not
    // lost but handled in the next frame.
    if (!std::exchange(_isListStale, false)) return;
    UpdateList();
    // Only done here: the player did not ask for this rebuild, unlike a change of filter, and
    // should not lose the place in the list.
    _gridView->KeepScrollPosition();
}

// --- What is shown

std::vector<std::string> InventoryItemMenuControllerUI::GetItemTypes() {
    // Without the configuration the result is empty. SetupButtons then adds no buttons, and
    // UpdateList logs an error and leaves the grid alone.
    std::shared_ptr<const ItemTypes> types;
    std::vector<std::string> names;
    if (!Core::Configurations()->TryGetConfiguration(types)) return names;
    for (const NamedIds::Item& type : types->List()) {
        if (!std::ranges::count(HiddenTypes, type.Name)) names.push_back(type.Name);
    }
    return names;
}

void InventoryItemMenuControllerUI::SetupButtons() {
    const std::vector<std::string> types = GetItemTypes();
    // Not even "all" is added then; _allButton stays null, which ShowAllCategories tests for.
    if (types.empty()) return;
    _allButton = &_filterButtons->Add(LocalizationKeys::GetButtonTranslation("all"), [this] { ShowAllCategories(); });
    for (const std::string& type : types) {
        _filterButtons->Add(LocalizationKeys::GetItemCategoryName(type), [this, type] {
            // Narrows the list to one category until a toggle or the search calls
            // ShowAllCategories and widens it again.
            _filters = {type};
            UpdateList();
        });
    }
}

// Resets the category alone; the search text and the toggles stay in force.
void InventoryItemMenuControllerUI::ShowAllCategories() {
    if (_allButton) _filterButtons->SelectButton(*_allButton);
    _filters = GetItemTypes();
    UpdateList();
}

// Each change of the text drops the wait and starts a new one, so the list is rebuilt once typing
// pauses. With a wait of 0.3 seconds, changes at 0.0, 0.2 and 0.4 lead to one search at 0.7.
void InventoryItemMenuControllerUI::OnInputValueChange() {
    _searchDebounceRoutine.Kill();
    _searchDebounceRoutine = ContextObjectUtils::AddRoutine(
        this, _searchDebounceTime,
        [this] {
            // UpdateList puts the item names through the same function, and the comparison in
            // IsShown relies on both having the same form.
            _search = Engine::Characters::ForSearch(_searchInput->GetText());
            ShowAllCategories();
        },
        UpdateMode::Any);
}

// All four conditions must hold. An empty search is found in every name, and a toggle that is off
// lets everything through.
bool InventoryItemMenuControllerUI::IsShown(const UserItem& item, const std::string& name) const {
    return std::ranges::count(_filters, item.Category()) && name.find(_search) != std::string::npos &&
           (!_boundToggle->IsOn() || item.Soulbound) && (!_equippedToggle->IsOn() || item.IsEquipped());
}

void InventoryItemMenuControllerUI::UpdateList() {
    if (GetItemTypes().empty()) {
        Logger::LogError("ItemTypes configuration not found.");
        return;
    }
    const UserItems& items = GameCore::User()->Items();
    std::unordered_map<std::string, std::string> names;  // as they are searched, by the keys of the items
    GridViewInitConfig<UserItemPtr, InventoryItemUI> config;
    config.Elements = items.List();
    config.CellTemplate = _gridCellTemplate;
    // As text "Skills_0" comes before "Skills_1", so in ascending order each category stays
    // together with its recent items first.
    config.Sort = [&items](const UserItemPtr& item) {
        return item->Category() + (items.IsRecentlyAdded(item) ? "_0" : "_1");
    };
    config.Filter = [this, &names](const UserItemPtr& item) {
        // Several entries can share an ItemId. The name is inserted empty for the first of them
        // and prepared just that once, so three entries of one kind need one conversion.
        const auto [name, isNew] = names.try_emplace(item->ItemId);
        if (isNew) name->second = Engine::Characters::ForSearch(item->Name());
        return IsShown(*item, name->second);
    };
    config.OnCellInitialized = [this](InventoryItemUI& cell) {
        // Both resolvers look at the mode and the marks when they are asked, so after a change
        // RefreshContent is enough and the list need not be rebuilt.
        cell.SetSelectionResolver(
            [this](const UserItem& item) { return _multipleSelect && _selectedUserItems.contains(item.Id); });
        cell.SetGrayScaleResolver([this](const UserItem& item) { return _multipleSelect && !CanBurn(item); });
        // Passes the cell and not its item, so the click acts on whatever item the cell holds at
        // that moment.
        cell.SetActionButton([this, &cell] { OnCellClicked(cell); });
    };
    _gridView->SetContent(std::move(config));
    if (_emptyState) _emptyState->SetActive(_gridView->CurrentItems().empty());
}

void InventoryItemMenuControllerUI::OnCellClicked(InventoryItemUI& cell) {
    const UserItemPtr item = cell.GetItem();
    if (!_multipleSelect) {
        UINavigation::Instance()->GoNext(Context::DefaultContextId, _infoPopupTag, item);
        return;
    }
    if (!CanBurn(*item)) return;
    // A click toggles the mark: erase returns how many entries went, so 1 means it was marked and
    // is now free, and 0 means it has to be added.
    const bool wasMarked = _selectedUserItems.erase(item->Id) > 0;
    if (!wasMarked) _selectedUserItems.emplace(item->Id, item);
    cell.SetMarked(!wasMarked);
    UpdateMultipleSelectText();
}

// --- Burning several at once

void InventoryItemMenuControllerUI::SetMultipleSelect(bool on, bool animated) {
    // Set before all else, because UpdateMultipleSelectText and the resolvers of the cells read it
    // further down.
    _multipleSelect = on;
    _multipleSelectButton->SetText(on ? LocalizationKeys::GetCancelButtonTranslation() : _multipleSelectLabel);
    _filterButtons->SetButtonSelectedVisual(*_multipleSelectButton, on);
    Slide(_buttonPart, on ? ButtonRaised : glm::vec2(0), animated);
    if (on) {
        if (_multipleSelectContainer) _multipleSelectContainer->SetActive(true);
        Slide(_containerPart, ContainerShown, animated);
    } else {
        // The container is switched off once it is back in its place, so it stays visible on the
        // way. Without animation Slide does this at once.
        Slide(_containerPart, glm::vec2(0), animated, [this] {
            if (_multipleSelectContainer) _multipleSelectContainer->SetActive(false);
        });
        // Has to happen before the texts and cells are refreshed below, or they would still show
        // the old marks.
        _selectedUserItems.clear();
    }
    // The raised button must not lie over the last cells.
    Engine::SceneObject& grid = _gridView->Owner();
    // Counted from the saved offset, so switching off restores it exactly: (0, 40) becomes (0,
    // 100) and then (0, 40) again.
    grid.SetOffsets(_gridOffset + (on ? ButtonRaised : glm::vec2(0)), grid.OffsetMax());
    UpdateMultipleSelectText();
    _gridView->RefreshContent();
}

void InventoryItemMenuControllerUI::UpdateMultipleSelectText() {
    const bool hasSelection = _multipleSelect && !_selectedUserItems.empty();
    _multipleSelectText->SetText(hasSelection ? GetSelectedCountText()
                                              : LocalizationKeys::GetTranslation("Inventory/select_to_burn"));
    _burnButtonQtyText->SetText(std::to_string(CalculateTotalConversion()));
    // The mode doubles as the animation flag: parts glide while marking, but snap back when the
    // mode ends, as it is already off by then.
    Slide(_selectorPart, hasSelection ? SelectorAside : glm::vec2(0), _multipleSelect);
    Slide(_burnPart, hasSelection ? BurnShown : glm::vec2(0), _multipleSelect);
}

std::string InventoryItemMenuControllerUI::GetSelectedCountText() const {
    const size_t count = _selectedUserItems.size();
    return LocalizationKeys::GetTranslation(count == 1 ? "Inventory/selected_singular" : "Inventory/selected_plural",
                                            {"AMOUNT", std::to_string(count)});
}

// Items whose rarity has no conversion add nothing. Marks with Qty 5, 5 and 20 give 30, and an
// entry of ten copies at Qty 5 still adds only 5.
int32_t InventoryItemMenuControllerUI::CalculateTotalConversion() const {
    int32_t total = 0;
    for (const auto& [id, item] : _selectedUserItems) {
        // A stack burns as one.
        const auto* const conversion = GameDataModule::FindItem<RaritiesConversionData>(item->Rarity);
        if (conversion) total += conversion->Qty;
    }
    return total;
}

void InventoryItemMenuControllerUI::AskWhetherToBurn() {
    if (_selectedUserItems.empty()) return;
    App::ErrorPopup question;
    question.Message = LocalizationKeys::GetTranslation("Inventory/destroy_selected_popup_description");
    question.Title = GetSelectedCountText();
    question.ConfirmText = LocalizationKeys::GetConfirmButtonTranslation();
    question.CancelText = LocalizationKeys::GetCancelButtonTranslation();
    // The question can stay open longer than this screen, so both answers go through a reference
    // that they test.
    const Engine::Ref<InventoryItemMenuControllerUI> screen = this;
    question.ConfirmAction = [screen] {
        if (screen) screen->BurnSelected();
    };
    question.OnCancel = [screen] {
        if (screen) screen->ForgetSelection();
    };
    Core::App()->ShowErrorPopup(question);
}

void InventoryItemMenuControllerUI::ForgetSelection() {
    _selectedUserItems.clear();
    UpdateMultipleSelectText();
    _filterButtons->SetButtonSelectedVisual(*_multipleSelectButton, false);
    _gridView->RefreshContent();
}

void InventoryItemMenuControllerUI::BurnSelected() {
    std::vector<std::string> ids;
    for (const auto& [id, item] : _selectedUserItems) ids.push_back(id);
    // Marks can vanish while the question is open, because removed items are taken out of the
    // selection.
    if (ids.empty()) return;
    // The same selection is the same request, also when it is sent again.
    std::ranges::sort(ids);
    CoveredRequest::Run<ModifyItemsResponse>(ItemsService::BurnAllUserItems(ids), _loadingView.Get(),
                                             LocalizationKeys::GetErrorTranslation("error_burning_item"),
                                             [screen = Engine::Ref(this)](const ModifyItemsResponse& change) {
                                                 // Taken in even if the screen is gone; only leaving
                                                 // the mode needs the screen, and that happens
                                                 // without animation.
                                                 GameCore::User()->TakeIn(change);
                                                 if (screen) screen->SetMultipleSelect(false, false);
                                             });
}

void InventoryItemMenuControllerUI::Slide(SlidingPart& part, glm::vec2 offset, bool animated,
                                          std::function<void()> onComplete) {
    // Two tweens on one part would pull it to different places, so the one under way is ended
    // first.
    if (part.Tween) part.Tween->Kill();
    if (part.Rect && animated) {
        part.Tween = Engine::Tween::AnchoredPosition(part.Rect.Get(), part.Start + offset, _selectionUiMoveDuration)
                         ->SetEase(Engine::Ease::OutCubic)
                         ->OnComplete(std::move(onComplete));
        TweenExt::Run(part.Tween, this, UpdateMode::Any);
        return;
    }
    if (part.Rect) part.Rect->SetAnchoredPosition(part.Start + offset);
    // Reached without animation and also without a rect, so callers can count on their follow-up
    // step even if the scene lacks this part.
    if (onComplete) onComplete();
}

}  // namespace Ostrels
