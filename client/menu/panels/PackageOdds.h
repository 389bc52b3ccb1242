// What packages may give, and how likely that is.
#pragma once
#include <string>
#include <vector>

#include "client/state/gamedata/ItemPackages.h"
#include "engine/ui/Image.h"
#include "engine/world/Prototype.h"
#include "framework/core/objects/MonoObject.h"
#include "framework/ui/widgets/UIButton.h"

namespace Ostrels {

using PackageContents = std::vector<ItemPackageData::Content>;

/// One item: "3 Coins", "12.50%".
class ItemRewardsOddsUIText : public MonoObject {
    ENGINE_CLASS(ItemRewardsOddsUIText, MonoObject) {
        FIELD(_rewardName, Engine::Required);
        FIELD(_rewardOdd, Engine::Required);
    }

public:
    // Virtual because CollapsibleOdds fills its rows through this type; a template of the derived
    // class thereby adds its rarity mark.
    virtual void Setup(const ItemPackageData::Content& content);

private:
    Engine::Ref<Engine::Text> _rewardName, _rewardOdd;
};

/// The same with the mark of its rarity.
class ItemPackageOddsUIText : public ItemRewardsOddsUIText {
    ENGINE_CLASS(ItemPackageOddsUIText, ItemRewardsOddsUIText) { FIELD(_rewardRarity, Engine::Required); }

public:
    // Runs the base version first for the name and the odds, then sets the mark.
    void Setup(const ItemPackageData::Content& content) override;
    // An empty rarity hides the mark. Otherwise it is shown, and its sprite changes only if one is
    // found.
    void SetRarityImage(const std::string& rarity);

private:
    Engine::Ref<Engine::Image> _rewardRarity;
};

/// A heading with a row for each item, which a button folds away.
class CollapsibleOdds : public MonoObject {
    ENGINE_CLASS(CollapsibleOdds, MonoObject) {
        FIELD(_categoryText, Engine::Required);
        FIELD(_rewardsOddsTemplate, Engine::Required);
        FIELD(_rewardsOddsContainer, Engine::Required);
        FIELD(_collapseButton, Engine::Required);
    }

public:
    // Flips the state, then brings the rows and the angle of the button in line with it.
    void ToggleCollapse();
    // True hides the rows and false shows them, the reverse of what the name suggests. It changes
    // neither _isCollapsed nor the button.
    void SetContentVisibility(bool collapsed);

protected:
    // Replaces the rows and leaves them open. Derived classes reach it through a Setup of their
    // own.
    void Show(const std::string& title, const PackageContents& contents);

private:
    Engine::Ref<Engine::Text> _categoryText;
    // Typed as the base row, so a template of ItemPackageOddsUIText fits as well.
    Engine::Prototype<ItemRewardsOddsUIText> _rewardsOddsTemplate;
    // Each child counts as a row: Show destroys them all and folding switches them all, so keep
    // other objects out of it.
    Engine::Ref<Engine::SceneObject> _rewardsOddsContainer;
    Engine::Ref<UIButton> _collapseButton;
    bool _isCollapsed = false;
};

// Takes its heading as given, without the colour and the total that ItemRewardsOddsTabs adds.
class ItemPackageOddsTabs : public CollapsibleOdds {
    ENGINE_CLASS(ItemPackageOddsTabs, CollapsibleOdds) {}

public:
    void Setup(const std::string& description, const PackageContents& contents) { Show(description, contents); }
};

/// All that a draw may give of one kind and rarity, and how likely these are together, in percent.
class ItemRewardsOddsTabs : public CollapsibleOdds {
    ENGINE_CLASS(ItemRewardsOddsTabs, CollapsibleOdds) { FIELD(_probabilityText, Engine::Required); }

public:
    // The probability is shown as passed and is not summed from the contents, so the caller must
    // keep the two in agreement.
    void Setup(const std::string& category, const std::string& rarity, double probability,
               const PackageContents& contents);

private:
    Engine::Ref<Engine::Text> _probabilityText;
};

/// The heading alone.
class ItemRewardsOddsUIHeader : public MonoObject {
    ENGINE_CLASS(ItemRewardsOddsUIHeader, MonoObject) {
        FIELD(_categoryText, Engine::Required);
        FIELD(_probabilityText, Engine::Required);
    }

public:
    // Writes the heading and the percentage just as ItemRewardsOddsTabs does, but has no rows to
    // fold.
    void Setup(const std::string& category, const std::string& rarity, double probability);

private:
    Engine::Ref<Engine::Text> _categoryText, _probabilityText;
};

/// One item in its reward frame.
class ItemRewardsOddsUI : public MonoObject {
    ENGINE_CLASS(ItemRewardsOddsUI, MonoObject) {
        FIELD(_itemRewardContainer, Engine::Required);
        FIELD(_rewardName, Engine::Required);
        FIELD(_rewardOdd, Engine::Required);
    }

public:
    // Shows the name without the quantity, unlike the text rows.
    void Setup(const ItemPackageData::Content& content);
    // Replaces the frame from an earlier call.
    void LoadReward(const ItemData& item);

private:
    Engine::Ref<Engine::SceneObject> _itemRewardContainer;
    Engine::Ref<Engine::Text> _rewardName, _rewardOdd;
};

}  // namespace Ostrels
