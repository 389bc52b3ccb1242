/*
 * Declares the inventory page, a picker that keeps two kinds of state side by side. One kind
 * narrows the list: the category filters, the search text, and the toggles for bound and equipped
 * items. The other kind serves burning: the multiple-select mode, the marked items and the panels
 * that slide to make room for its controls. Clicks arrive from InventoryItemUI cells, and the
 * marked items feed the count, the total conversion and the burn step.
 */
#pragma once
#include <string>
#include <unordered_map>
#include <vector>

#include "client/menu/inventory/InventoryItemUI.h"
#include "client/menu/shared/FilterButtons.h"
#include "client/widgets/LoadingViewUI.h"
#include "engine/tween/Tween.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Toggle.h"
#include "framework/core/routines/Routines.h"
#include "framework/ui/widgets/BasePicker.h"

namespace Ostrels {

// A forward declaration is enough here because UserItems is only taken by reference; a source that
// calls into it needs the full header.
class ItemTypes;
class UserItems;

/// Everything that the player owns, by kind and by name. Several things can be marked and burned at once.
class InventoryItemMenuControllerUI : public BasePicker, public ILateUpdate {
    ENGINE_CLASS(InventoryItemMenuControllerUI, BasePicker) {
        FIELD(_infoPopupTag, Engine::Required);
        FIELD(_filterButtons, Engine::Required);
        FIELD(_searchInput, Engine::Required);
        // Not marked as required, since the member below starts with a usable 0.3.
        FIELD(_searchDebounceTime);
        FIELD(_boundToggle, Engine::Required);
        FIELD(_equippedToggle, Engine::Required);
        FIELD(_multipleSelectButton, Engine::Required);
        FIELD(_multipleSelectContainer);
        FIELD(_multipleSelectText, Engine::Required);
        FIELD(_multipleSelectorBackground);
        FIELD(_burnButtonContainer);
        FIELD(_burnButton, Engine::Required);
        FIELD(_burnButtonQtyText, Engine::Required);
        FIELD(_selectionUiMoveDuration);
        FIELD(_loadingView);
        FIELD(_emptyState);
    }

public:
    void MonoDestroy() override;
    void MonoLateUpdate(float deltaTime) override;

protected:
    void OnUIInitialized(const InitializationData& initData) override;
    void UpdateList() override;

private:
    /// A part of the screen that makes room for others.
    struct SlidingPart {
        // Each part carries its own rectangle, start position and tween, so one part can move
        // without disturbing the state of another.
        Engine::Ref<Engine::SceneObject> Rect;
        glm::vec2 Start{0};
        Engine::TweenRef Tween;
    };
    /// Empty without the configuration.
    static std::vector<std::string> GetItemTypes();
    void ListenToInventory(UserItems& items);
    void SetupButtons();
    void ShowAllCategories();
    bool IsShown(const UserItem& item, const std::string& name) const;
    void OnInputValueChange();

    void OnCellClicked(InventoryItemUI& cell);
    // The change is animated unless the caller passes false.
    void SetMultipleSelect(bool on, bool animated = true);
    void ForgetSelection();
    void UpdateMultipleSelectText();
    // The sum is returned as int32_t, so the total over the marked items has to stay within
    // 2,147,483,647.
    int32_t CalculateTotalConversion() const;
    std::string GetSelectedCountText() const;
    void AskWhetherToBurn();
    void BurnSelected();
    // onComplete defaults to an empty std::function. Calling an empty one throws
    // std::bad_function_call, so it has to be tested before it is run.
    void Slide(SlidingPart& part, glm::vec2 offset, bool animated, std::function<void()> onComplete = {});

    int32_t _infoPopupTag = 0;
    Engine::Ref<FilterButtons> _filterButtons;
    Engine::Ref<Engine::InputField> _searchInput;
    float _searchDebounceTime = 0.3f;
    Engine::Ref<Engine::Toggle> _boundToggle, _equippedToggle;
    Engine::Ref<UIButton> _multipleSelectButton;
    Engine::Ref<Engine::SceneObject> _multipleSelectContainer;
    Engine::Ref<Engine::Text> _multipleSelectText;
    Engine::Ref<Engine::SceneObject> _multipleSelectorBackground, _burnButtonContainer;
    Engine::Ref<UIButton> _burnButton;
    Engine::Ref<Engine::Text> _burnButtonQtyText;
    float _selectionUiMoveDuration = 0.15f;
    Engine::Ref<LoadingViewUI> _loadingView;
    Engine::Ref<Engine::SceneObject> _emptyState;

    std::vector<std::string> _filters;  // categories
    // A name must be lowered too before it is compared with this: "Potion" does not contain "pot",
    // but "potion" does.
    std::string _search;                // in lower case
    Engine::Ref<UIButton> _allButton;
    RoutineRef _searchDebounceRoutine;
    bool _multipleSelect = false;
    // The id as key means that one inventory entry can be marked only once, while two entries of
    // the same kind of item stay apart. The map has no fixed order, so nothing may depend on the
    // order of marking.
    std::unordered_map<std::string, UserItemPtr> _selectedUserItems;  // by their ids in the inventory
    std::string _multipleSelectLabel;
    SlidingPart _selectorPart, _burnPart, _containerPart, _buttonPart;
    glm::vec2 _gridOffset{0};  // of the grid's lower left corner, while nothing is burned
    bool _isListStale = false;
    std::vector<Engine::Subscription> _listeners;
};

}  // namespace Ostrels
