#pragma once
#include <functional>
#include <optional>

#include "client/api/services/ModifyItemsResponse.h"
#include "framework/ui/widgets/GridView.h"
#include "framework/ui/widgets/UIButton.h"

namespace Ostrels {

/// Shows one reward, or what a reward may be. VisualAssetsLoader makes the frames that carry it, one for each rarity
/// and one for currencies.
class ItemRewardUI : public GridViewCell {
    ENGINE_CLASS(ItemRewardUI, GridViewCell) {
        FIELD(_content, Engine::Required);
        FIELD(_qty, Engine::Required);
        FIELD(_label, Engine::Required);
        FIELD(_button);
        FIELD(_name);
    }

public:
    using Reward = ModifyItemsResponse::UserItemResponse;

    void SetItem(const Reward& reward);
    /// A quantity of 1 stays unsaid.
    void SetItem(const ItemData& item, int32_t quantity = 1);
    /// Called with the reward that is shown. Without it the frame takes no taps.
    void SetClickAction(std::function<void(const Reward&)> action);

    /// The frame of the item's rarity in the parent, with a component of this class; null when there is none.
    static ItemRewardUI* MakeFrame(const std::string& category, const std::string& rarity, Engine::SceneObject* parent);

protected:
    void OnUpdateContent(const GridViewItemData& itemData) override;

private:
    void Show(const std::string& itemId, int64_t quantity, const std::string& label);

    Engine::Ref<Engine::SceneObject> _content;
    Engine::Ref<Engine::Text> _qty, _label;
    Engine::Ref<Engine::Text> _name;  // only of what the player gets
    Engine::Ref<UIButton> _button;
    std::optional<Reward> _currentReward;
    std::function<void(const Reward&)> _onClickAction;
};

}  // namespace Ostrels
