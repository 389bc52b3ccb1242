/*
 * Declares a popup that shows one owned item with its texts, rank and preview, and offers what its
 * category allows. The item comes in through OnUIUpdateCustomData, Initialize spreads it over the
 * widgets, and the buttons lead on to presets, teaching or burning. The widgets, looks and screen
 * tags are bound through the FIELD table, while the last four fields are working state that the
 * code sets itself.
 */
#pragma once
#include <string>
#include <vector>

#include "client/assets/SingleAssetLoader.h"
#include "client/menu/inventory/OstrelsTeachingSkillsGridController.h"
#include "client/menu/shared/RankLook.h"
#include "client/state/user/UserItem.h"
#include "client/state/user/UserMonsterPreset.h"
#include "client/widgets/HideSequence.h"
#include "client/widgets/LoadingViewUI.h"
#include "engine/ui/Text.h"
#include "framework/ui/navigation/UIContent.h"
#include "framework/ui/widgets/UIButton.h"

namespace Ostrels {

/// One thing that the player owns, and what can be done with it. Takes a UserItemPtr, or a pair of one and whether to
/// offer anything.
class InventoryInfoPopupControllerUI : public UIContent {
    ENGINE_CLASS(InventoryInfoPopupControllerUI, UIContent) {
        FIELD(_itemName, Engine::Required);
        FIELD(_itemDescription, Engine::Required);
        FIELD(_itemQuantity, Engine::Required);
        FIELD(_actionButtonsContainer, Engine::Required);
        FIELD(_actionButton, Engine::Required);
        FIELD(_destroyButton, Engine::Required);
        FIELD(_equippedMonster, Engine::Required);
        FIELD(_equippedMonsterImage, Engine::Required);
        FIELD(_ostrelsGridController, Engine::Required);
        FIELD(_ostrelPicker, Engine::Required);
        FIELD(_ostrelPickerGoBack, Engine::Required);
        FIELD(_ostrelPickerBackground, Engine::Required);
        // May be left out; ShowOstrelPicker tests it before use.
        FIELD(_ostrelPickerEmpty);
        FIELD(_learnSkillButton, Engine::Required);
        FIELD(_containerHideSequence, Engine::Required);
        FIELD(_ranks);
        FIELD(_rankImage, Engine::Required);
        FIELD(_backgroundRankImage, Engine::Required);
        // May be left out as well; the requests are then given a null view.
        FIELD(_loadingView);
        FIELD(_previewContainer, Engine::Required);
        FIELD(_editPresetsScreenTag, Engine::Required);
        FIELD(_presetsScreenTag, Engine::Required);
    }

public:
    void MonoDestroy() override;

protected:
    void OnUIUpdateCustomData(std::any& customData) override;

private:
    void Initialize(const UserItemPtr& userItem, bool showActionButtons);
    void Close();
    void SetRank(const std::string& rank);
    void SetPreview(const std::string& itemId);
    void PlacePreview(Engine::SceneObject* preview);

    // Runs once for each item shown, whereas UpdateAccessoryInformation runs again with every
    // change of the presets.
    void SetButtonsByCategory();
    void UpdateAccessoryInformation();
    void ShowHolder(const UserMonsterPreset& preset);
    // This and OnEquipButtonClick prepare the action button for a state; the click itself runs the
    // lambda they pass to SetAction.
    void OnUnEquipButton(const UserMonsterPresetPtr& preset);
    void OnEquipButtonClick();
    void SetAction(const char* label, std::function<void()> action);

    void ShowOstrelPicker();
    void OnSelectMonsterClick(const MonsterData* monster);
    // Only asks; Learn sends the request once the player confirms. OnDestroyButtonClick and
    // BurnItem are split in the same way.
    void OnLearnButtonClick(const MonsterData* monster);
    void Learn(const std::string& monsterKey);
    void OnDestroyButtonClick();
    void BurnItem();

    Engine::Ref<Engine::Text> _itemName, _itemDescription, _itemQuantity;
    Engine::Ref<Engine::SceneObject> _actionButtonsContainer;
    Engine::Ref<UIButton> _actionButton, _destroyButton;
    Engine::Ref<Engine::SceneObject> _equippedMonster;
    Engine::Ref<Engine::Image> _equippedMonsterImage;
    Engine::Ref<OstrelsTeachingSkillsGridController> _ostrelsGridController;
    Engine::Ref<Engine::SceneObject> _ostrelPicker;  // the grid with all around it
    Engine::Ref<UIButton> _ostrelPickerGoBack;
    Engine::Ref<Engine::Image> _ostrelPickerBackground;
    Engine::Ref<Engine::SceneObject> _ostrelPickerEmpty;  // when nobody can learn the skill
    Engine::Ref<UIButton> _learnSkillButton;
    Engine::Ref<Ostrels::HideSequence> _containerHideSequence;
    // Searched by the rarity of the item.
    std::vector<RankLook> _ranks;
    Engine::Ref<Engine::Image> _rankImage, _backgroundRankImage;
    Engine::Ref<LoadingViewUI> _loadingView;
    Engine::Ref<Engine::SceneObject> _previewContainer;
    // The screen for the preset that holds the accessory, opened with that preset as custom data.
    // The tag below it is for the screen opened without data when nobody wears the accessory.
    int32_t _editPresetsScreenTag = 0;
    int32_t _presetsScreenTag = 0;

    // Null until the first item arrives. The methods that fill the popup read it without a test,
    // so they must not run before Initialize has set it.
    UserItemPtr _userItem;
    SingleAssetLoader _previewLoader;
    // What PlacePreview put into the container last, or null when that is empty. Kept so that an
    // asset already loaded can be reused for the next item.
    Engine::Ref<Engine::SceneObject> _instancePreview;
    Engine::Subscription _presetListener;
};

}  // namespace Ostrels
