#pragma once
#include <string>

#include "client/widgets/LoadingViewUI.h"
#include "framework/ui/navigation/UIContent.h"
#include "framework/ui/widgets/UIButton.h"

namespace Ostrels {

/// Turns an amount of one currency into another, at the rate that its author gives.
class CurrencyExchangeUI : public UIContent {
    ENGINE_CLASS(CurrencyExchangeUI, UIContent) {
        FIELD(_primaryCurrencyQtyLabel, Engine::Required);
        FIELD(_secondaryCurrencyQtyLabel, Engine::Required);
        FIELD(_moreCurrency, Engine::Required);
        FIELD(_lessCurrency, Engine::Required);
        FIELD(_maxCurrency, Engine::Required);
        FIELD(_exchangeButton, Engine::Required);
        FIELD(_loadingView);
        FIELD(_arrowsAmountRate);
        FIELD(_exchangeRate);
        FIELD(_useMultiplication);
        FIELD(_primaryCurrencyKey, Engine::Required);
        FIELD(_secondaryCurrencyKey, Engine::Required);
    }

public:
    void MonoAwake() override;

private:
    void GetItemKeys();
    void UpdateLabels();
    void SetAmount(int32_t amount);
    void OnExchange();

    Engine::Ref<Engine::Text> _primaryCurrencyQtyLabel, _secondaryCurrencyQtyLabel;
    Engine::Ref<UIButton> _moreCurrency, _lessCurrency, _maxCurrency, _exchangeButton;
    Engine::Ref<LoadingViewUI> _loadingView;
    int32_t _arrowsAmountRate = 10;
    int32_t _exchangeRate = 0;
    bool _useMultiplication = false;  // else what the player gives is divided by the rate
    int32_t _primaryCurrencyKey = 0;  // of the configuration ItemKeys
    int32_t _secondaryCurrencyKey = 0;

    std::string _primaryCurrencyId, _secondaryCurrencyId;
    int32_t _primaryCurrencyQty = 0;
    int32_t _primaryCurrencyMaxQty = 0;
};

}  // namespace Ostrels
