#pragma once
#include <functional>
#include <vector>

#include "client/api/services/ModifyItemsResponse.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Text.h"
#include "framework/ui/navigation/UIContent.h"
#include "framework/ui/widgets/UIButton.h"

namespace Ostrels {

class ItemRewardUI;

/// Base of the screens that hand over rewards and close with a tap. It takes a ModifyItemsResponse.
class RewardsScreen : public UIContent {
    ENGINE_CLASS(RewardsScreen, UIContent) {
        FIELD(_rewardsContainer, Engine::Required);
        FIELD(_clickToContinueText, Engine::Required);
        FIELD(_closeButton, Engine::Required);
    }

protected:
    void OnUIInitialized(const InitializationData& initData) override;
    void OnUIUpdateCustomData(std::any& customData) override;

    /// One frame for each reward, in the order of the answer.
    virtual void LoadRewards(const ModifyItemsResponse& response);
    virtual void OnRewardAdded(ItemRewardUI& /*reward*/) {}
    virtual void Close();
    /// Lets the player close the screen.
    virtual void SetText();

    UIButton& CloseButton() const { return *_closeButton; }

private:
    Engine::Ref<Engine::SceneObject> _rewardsContainer;
    Engine::Ref<Engine::Text> _clickToContinueText;
    Engine::Ref<UIButton> _closeButton;
    std::vector<ModifyItemsResponse::UserItemResponse> _rewards;
    Engine::TweenRef _blink;
};

}  // namespace Ostrels
