/*
 * Runs a paid draw from a button. Setup stores three callbacks, labels the button and shows price
 * and currency; a press goes to OpenGacha, which checks the player's balance, sends the request
 * and reports the start. The answer comes later and passes through OnAnswer, which reports
 * completion first and success only for a usable result. The answer may arrive after the button is
 * gone, and that case is handled separately.
 */
#include "client/menu/gacha/GachaDrawButton.h"

#include "client/LocalizationKeys.h"
#include "client/menu/gacha/GachaHelper.h"
#include "client/menu/gacha/GachaModule.h"
#include "client/menu/shared/CoveredRequest.h"
#include "client/menu/shared/ItemIcon.h"
#include "client/state/user/User.h"
#include "framework/services/App.h"

namespace Ostrels {

void GachaDrawButton::Setup(const GachaPtr& gacha, int32_t times, std::function<void()> onOpen,
                            std::function<void()> onComplete, std::function<void(const OpenGachaResult&)> onSuccess) {
    _onOpen = std::move(onOpen);
    _onComplete = std::move(onComplete);
    _onSuccess = std::move(onSuccess);
    // The shared pointer and the count are captured by value, so the gacha lives as long as the
    // button keeps this action.
    _button->Setup([this, gacha, times] { OpenGacha(gacha, times); }, LocalizationKeys::GetGachaDrawButton(times));
    SetPriceText(*gacha, times);
    SetItemIcon(*gacha);
}

void GachaDrawButton::SetPriceText(const Gacha& gacha, int32_t times) {
    // The price of the whole press: 10 draws at 3 each read "x30".
    _priceText->SetText("x" + std::to_string(times * gacha.ConsumableQuantity));
}

void GachaDrawButton::SetItemIcon(const Gacha& gacha) {
    ItemIcon::Show(gacha.ConsumableId, _iconContainer.Get());
}

void GachaDrawButton::OpenGacha(const GachaPtr& gacha, int32_t times) {
    // Checked on the client first, so a player who cannot pay gets a message and no request is
    // sent; _onOpen is not called either.
    if (!GachaHelper::CanOpenGacha(*gacha, times)) {
        Core::App()->ShowErrorPopup(LocalizationKeys::GetGachaNotEnoughCurrencyMessage());
        return;
    }
    const auto request = GameCore::Gachas()->OpenGacha(gacha, times);
    if (_onOpen) _onOpen();
    // self is tested when the answer arrives. If the button no longer exists, nobody is left to
    // call _onSuccess, so the items are taken into the user's state right here; otherwise the
    // player would not see them there.
    request->OnComplete.Add([self = Engine::Ref(this)](const RequestHandle<OpenGachaResult>& answer) {
        if (self) {
            self->OnAnswer(answer);
        } else if (!answer.HasError()) {
            GameCore::User()->TakeIn(answer.Result.Items);
        }
    });
}

void GachaDrawButton::OnAnswer(const RequestHandle<OpenGachaResult>& answer) {
    // Comes before any check, so that whatever _onOpen began can be ended after a failure too.
    if (_onComplete) _onComplete();
    if (answer.HasError()) return;
    if (OutcomeOf(answer) == Outcome::Nonsense) return CoveredRequest::TellNonsense();
    if (_onSuccess) _onSuccess(answer.Result);
}

}  // namespace Ostrels
