#pragma once
#include <functional>

#include "client/api/services/GachaService.h"
#include "framework/core/objects/MonoObject.h"
#include "framework/ui/widgets/UIButton.h"

namespace Ostrels {

/// Draws a number of times, with the price on it.
class GachaDrawButton : public MonoObject {
    ENGINE_CLASS(GachaDrawButton, MonoObject) {
        FIELD(_button, Engine::Required);
        FIELD(_priceText, Engine::Required);
        FIELD(_iconContainer, Engine::Required);
    }

public:
    /// `onOpen` comes when the draw is sent, `onComplete` with the answer, `onSuccess` after that unless it failed.
    void Setup(const GachaPtr& gacha, int32_t times, std::function<void()> onOpen, std::function<void()> onComplete,
               std::function<void(const OpenGachaResult&)> onSuccess);
    void SetPriceText(const Gacha& gacha, int32_t times);
    void SetItemIcon(const Gacha& gacha);
    void OpenGacha(const GachaPtr& gacha, int32_t times);

private:
    void OnAnswer(const RequestHandle<OpenGachaResult>& answer);

    Engine::Ref<UIButton> _button;
    Engine::Ref<Engine::Text> _priceText;
    Engine::Ref<Engine::SceneObject> _iconContainer;
    std::function<void()> _onOpen, _onComplete;
    std::function<void(const OpenGachaResult&)> _onSuccess;
};

}  // namespace Ostrels
