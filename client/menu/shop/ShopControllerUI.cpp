/*
 * Fills a grid with the offers of the chosen tab and lifts one featured offer out into a cell of
 * its own. Initialization builds the tab buttons, subscribes to the shop module and lists the
 * offers if they are already loaded. Afterwards a tab press goes through SetFilter and a reload
 * through the listener; both end in UpdateList, which reads _currentFilter. The Filters table ties
 * a tab's name to its filter and to the period whose countdown is shown.
 */
#include "client/menu/shop/ShopControllerUI.h"

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/menu/shop/ShopModule.h"
#include "client/state/gamedata/ItemPackages.h"
#include "engine/text/Characters.h"
#include "framework/services/Logger.h"
#include "framework/services/backend/TessikModule.h"
#include "framework/ui/navigation/UINavigation.h"

namespace Ostrels {
namespace {

using FilterType = ShopControllerUI::FilterType;

struct Filter {
    const char* Name;
    FilterType Type;
    ShopResets::Period Period;
};
// Searched by name for the buttons and by type in CurrentPeriod. The latter uses what it finds
// without a test, so every FilterType needs a row.
constexpr Filter Filters[] = {{"Currencies", FilterType::Currencies, ShopResets::Period::None},
                              {"Daily", FilterType::Daily, ShopResets::Period::Daily},
                              {"Weekly", FilterType::Weekly, ShopResets::Period::Weekly},
                              {"Monsters", FilterType::Monsters, ShopResets::Period::None}};

}  // namespace

void ShopControllerUI::OnUIInitialized(const InitializationData&) {
    UpdateTimeDisplay();
    // Hides the featured cell until there is an offer for it.
    SetupFeaturedItem(nullptr);
    ShopModule* const shops = GameCore::Shops();
    if (!shops) return;
    SetupFilterButtons(*shops);
    _shopListener = shops->OnInitialized.Subscribe([this](ShopModule&) {
        UpdateList();
        _gridView->KeepScrollPosition();
    });
    // A shop that finished loading earlier is listed at once instead of waiting for the next
    // OnInitialized.
    if (!shops->IsModuleLoading() && shops->CurrentShop()) UpdateList();
}

void ShopControllerUI::SetupFilterButtons(const ShopModule& shops) {
    UIButton* first = nullptr;
    for (const std::string& name : shops.ShopFilters()) {
        const auto* const known = std::ranges::find(Filters, name, &Filter::Name);
        // A name that the table does not know still gets a button, which filters like Currencies.
        const FilterType type = known == std::end(Filters) ? FilterType::Currencies : known->Type;
        const std::string label = LocalizationKeys::GetShopTranslation(Engine::Characters::ToLower(name));
        UIButton& button = _filters->Add(label, [this, type] { SetFilter(type); });
        if (first) continue;
        first = &button;
        // The first tab becomes the current filter, so that a list made before a press already
        // fits it.
        _currentFilter = type;
    }
    if (first) _filters->SelectButton(*first);
}

void ShopControllerUI::SetFilter(FilterType filter) {
    _currentFilter = filter;
    UpdateTimeDisplay();
    UpdateList();
}

bool ShopControllerUI::FilterPackage(const ShopPackage& package, FilterType filter) {
    // A limit of 0 means none. A "Currencies" offer with a daily limit of 1 is thus listed under
    // Daily and not under Currencies; with a weekly limit as well, it is listed under both Daily
    // and Weekly.
    const bool isUnlimited = package.DailyLimit == 0 && package.WeeklyLimit == 0;
    switch (filter) {
        case FilterType::Currencies:
            return package.Type == "Currencies" && isUnlimited;
        case FilterType::Daily:
            return package.DailyLimit > 0;
        case FilterType::Weekly:
            return package.WeeklyLimit > 0;
        case FilterType::Monsters:
            return package.Type == "Monsters" && isUnlimited;
    }
    return true;
}

void ShopControllerUI::UpdateList() {
    const ShopModule* const shops = GameCore::Shops();
    const StoreShop* const shop = shops ? shops->CurrentShop() : nullptr;
    if (!shop) {
        Logger::LogError("Shop packages not available");
        return;
    }
    ShopPackagePtr featured;
    GridViewInitConfig<ShopPackagePtr, ShopItemPackageUI> config;
    config.Elements = shop->ShopPackages;
    config.CellTemplate = _gridCellTemplate;
    config.Sort = [](const ShopPackagePtr& package) { return package->Price(); };
    // Besides filtering, this picks the first featured offer it meets and keeps it out of the
    // grid; further featured ones stay in. It writes to a local variable, so it has to run within
    // SetContent, before SetupFeaturedItem reads the result.
    config.Filter = [this, &featured](const ShopPackagePtr& package) {
        if (!FilterPackage(*package, _currentFilter)) return false;
        if (featured || !package->Featured) return true;
        featured = package;
        return false;
    };
    config.OnCellInitialized = [this](ShopItemPackageUI& cell) { SetupActions(cell); };
    _gridView->SetContent(std::move(config));
    SetupFeaturedItem(featured);
}

void ShopControllerUI::SetupFeaturedItem(const ShopPackagePtr& package) {
    if (!_featuredItem) return;
    _featuredItem->Owner().SetActive(package != nullptr);
    if (!package) return;
    _featuredItem->Initialize(package);
    SetupActions(*_featuredItem);
}

void ShopControllerUI::SetupActions(ShopItemPackageUI& cell) const {
    const auto open = [](int32_t tag, const std::any& data) {
        UINavigationContextObjectUtils::GoToNextNavigationElement(UINavigation::Instance(), tag, data);
    };
    // The offer is read from the cell at the press, not when the action is set, so a cell that has
    // since been given another offer opens the right one.
    cell.SetActionButton([=, this, &cell] { open(_confirmationScreenTag, cell.GetShopPackage()); });
    cell.SetInfoAction([=, this, &cell] {
        // ItemPackageInfoUI expects exactly this pointer type in its data.
        if (const ShopPackagePtr& offer = cell.GetShopPackage()) open(_itemPackageInfoScreenTag, &offer->ItemPackage());
    });
}

void ShopControllerUI::MonoUpdate(float) {
    if (CurrentPeriod() != ShopResets::Period::None) UpdateTimeDisplay();
}

ShopResets::Period ShopControllerUI::CurrentPeriod() const {
    // Safe to dereference only while the table covers all filters.
    return std::ranges::find(Filters, _currentFilter, &Filter::Type)->Period;
}

void ShopControllerUI::UpdateTimeDisplay() {
    if (!_timeContainer) return;
    const ShopResets::Period period = CurrentPeriod();
    _timeContainer->SetActive(period != ShopResets::Period::None);
    if (!_timeText || period == ShopResets::Period::None) return;
    _timeText->SetText(ShopResets::Format(period, ShopResets::TimeLeft(period, TessikModule::Instance()->Now())));
}

}  // namespace Ostrels
