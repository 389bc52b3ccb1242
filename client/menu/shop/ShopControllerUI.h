/*
 * Declares the shop screen, a picker whose grid shows the offers that pass the current filter.
 * Choosing a filter refreshes the countdown and the list, while the frame update touches the
 * countdown alone.
 */
#pragma once
#include <string>

#include "client/menu/shared/FilterButtons.h"
#include "client/menu/shop/ShopItemPackageUI.h"
#include "client/menu/shop/ShopResets.h"
#include "engine/ui/Text.h"
#include "framework/ui/widgets/BasePicker.h"

namespace Ostrels {

// A forward declaration is enough, as the class is used here by reference only.
class ShopModule;

/// The shop: its offers tab by tab, with one of them set apart.
class ShopControllerUI : public BasePicker, public IUpdate {
    ENGINE_CLASS(ShopControllerUI, BasePicker) {
        FIELD(_confirmationScreenTag, Engine::Required);
        FIELD(_itemPackageInfoScreenTag, Engine::Required);
        FIELD(_filters, Engine::Required);
        // The countdown and the featured cell are optional; without them the tabs and the grid
        // still work.
        FIELD(_timeContainer);
        FIELD(_timeText);
        FIELD(_featuredItem);
    }

public:
    enum class FilterType { Currencies = 0, Daily = 1, Weekly = 2, Monsters = 3 };

    void SetFilter(FilterType filter);
    // Static, as the answer depends on nothing but the offer and the filter.
    static bool FilterPackage(const ShopPackage& package, FilterType filter);

    void MonoUpdate(float deltaTime) override;

protected:
    void OnUIInitialized(const InitializationData& initData) override;
    void UpdateList() override;

private:
    void SetupFilterButtons(const ShopModule& shops);
    void SetupFeaturedItem(const ShopPackagePtr& package);
    void SetupActions(ShopItemPackageUI& cell) const;
    void UpdateTimeDisplay();
    ShopResets::Period CurrentPeriod() const;

    int32_t _confirmationScreenTag = 0;
    int32_t _itemPackageInfoScreenTag = 0;
    Engine::Ref<FilterButtons> _filters;
    Engine::Ref<Engine::SceneObject> _timeContainer;
    Engine::Ref<Engine::Text> _timeText;
    Engine::Ref<ShopItemPackageUI> _featuredItem;

    // Shared by UpdateList and CurrentPeriod, so it must change before either is called.
    FilterType _currentFilter = FilterType::Currencies;
    Engine::Subscription _shopListener;
};

}  // namespace Ostrels
