/*
 * Draws one offer as a cell: its names, price, art, bonus and limits. The grid delivers offers
 * through OnUpdateContent, other screens call Initialize directly, and either way _shopPackage is
 * set before the Show methods read it. Art comes as an icon or, for monsters, as a prefab that may
 * arrive later through _assetLoader. A purchase refreshes just the parts that depend on the
 * counts.
 */
#include "client/menu/shop/ShopItemPackageUI.h"

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/assets/AssetRecords.h"
#include "client/assets/MenuAssetsLoader.h"
#include "client/menu/shared/ItemIcon.h"
#include "client/menu/shop/ShopModule.h"
#include "client/state/gamedata/GameDataModule.h"
#include "framework/core/objects/ObjectsUtils.h"

namespace Ostrels {
namespace {

/// The id of the currency; empty, and no text, when the package is something else.
std::string ShowAmount(Engine::Text& label, const ItemPackageData& package, const char* before, bool withName) {
    const int32_t quantity = package.CurrencyQuantity();
    label.Owner().SetActive(quantity > 0);
    if (quantity == 0) return {};
    // The content is read without a test, so a quantity above 0 has to mean that the package holds
    // a single content.
    const std::string& id = package.OnlyContent()->ItemId;
    label.SetText(before + (withName
                                ? LocalizationKeys::GetAmountOf(LocalizationKeys::GetCurrencyTranslation, id, quantity)
                                : std::to_string(quantity)));
    return id;
}

/// When somebody can buy it again.
std::string SoldOutText(const ShopPackage& offer) {
    // The account limit is tested first because the other texts promise a return, which would be
    // wrong for an offer used up for good.
    if (offer.AccountLimit > 0 && offer.AccountCount >= offer.AccountLimit) {
        return LocalizationKeys::GetShopTranslation("sold_out");
    }
    // The week wins over the day: with 3 of 3 bought this week and 1 of 1 today, tomorrow would be
    // too early.
    const bool isForTheWeek = offer.WeeklyLimit > 0 && offer.WeeklyCount >= offer.WeeklyLimit;
    return LocalizationKeys::GetShopTranslation(isForTheWeek ? "back_next_week" : "back_tomorrow");
}

}  // namespace

void ShopItemPackageUI::MonoAwake() {
    GridViewCell::MonoAwake();
    if (ShopModule* const shops = GameCore::Shops()) {
        // Subscribed once for the life of the cell; OnItemBought sorts out which purchases concern
        // the offer shown at that time.
        _purchaseListener = shops->OnItemBought.Subscribe(
            [this](const ShopPackagePtr& package, const ShopBuyResult&) { OnItemBought(package); });
    }
}

void ShopItemPackageUI::MonoDestroy() {
    _purchaseListener.Disconnect();
    _assetLoader.Dispose();
    GridViewCell::MonoDestroy();
}

void ShopItemPackageUI::OnUpdateContent(const GridViewItemData& itemData) {
    if (const auto* const package = itemData.As<ShopPackagePtr>()) {
        Initialize(*package);
    } else {
        Logger::LogError("Incorrect shop package data");
    }
}

void ShopItemPackageUI::Initialize(const ShopPackagePtr& package) {
    // Initialize can run again for another offer, so the loader and the old art are cleared before
    // _shopPackage changes.
    _assetLoader.Dispose();
    ObjectsUtils::DestroyAllChildrenImmediate(*_assetContainer);
    _shopPackage = package;
    const ItemPackageData& content = package->ItemPackage();
    _title->SetText(content.Name());
    if (_description) _description->SetText(content.Description());
    _consumableQty->SetText(package->ConsumableId.empty() ? LocalizationKeys::GetShopTranslation("free")
                                                          : package->Price());
    ShowAmount(*_rewardQty, content, "", true);
    _consumableIconContainer->SetActive(!package->ConsumableId.empty());
    ItemIcon::Show(package->ConsumableId, _consumableIconContainer.Get());
    if (package->Type == "Monsters") {
        ShowPreviewArt();
    } else {
        ShowIconArt();
    }
    ShowBackground();
    ShowFirstTimeBuy();
    const bool hasBonus = !package->BonusPackageId.empty();
    // Without a bonus the default package takes its place, so that the label is also updated when
    // the previous offer had one.
    ShowAmount(*_bonusQty, hasBonus ? package->BonusPackage() : ItemPackageData::Default(), "+ ", false);
    ShowLimit();
    // A package with a single content has nothing more to explain, so it gets no info button.
    if (_infoButton) _infoButton->Owner().SetActive(!content.OnlyContent());
}

void ShopItemPackageUI::ShowIconArt() {
    _instanceContent = ItemIcon::Show(_shopPackage->ItemPackage().Asset, _assetContainer.Get());
}

void ShopItemPackageUI::ShowPreviewArt() {
    const auto* const asset = GameDataModule::FindItem<AssetsData>(_shopPackage->ItemPackage().Asset);
    if (!asset) return;
    // The icon's path stands in for a missing preview. The extension is added below, so "art/wolf"
    // is loaded as "art/wolf.prefab".
    const std::string& address = asset->PreviewPath.empty() ? asset->IconPath : asset->PreviewPath;
    if (address.empty()) return;
    using State = SingleAssetLoader::CompleteLoadState;
    _assetLoader.LoadAsset<Engine::Template>(
        address + ".prefab", [this, id = asset->Id()](std::shared_ptr<const Engine::Template> source, State state) {
            // What is already loaded is refreshed in the instance at hand. A new load is
            // instantiated, and any other state passes null, which leaves the container empty.
            if (state == State::AlreadyLoaded) {
                AssetUtils::ReloadAsset(id, _instanceContent.Get());
            } else {
                PlaceArt(state == State::Loaded ? AssetUtils::InstantiateAsset(id, source) : nullptr);
            }
        });
}

void ShopItemPackageUI::PlaceArt(Engine::SceneObject* art) {
    // Clears the container first, so that new art replaces the old instead of lying over it.
    ObjectsUtils::DestroyAllChildrenImmediate(*_assetContainer);
    _instanceContent = art;
    if (!art) return;
    art->SetParent(_assetContainer.Get());
    art->Stretch();
}

void ShopItemPackageUI::ShowBackground() {
    const auto* const loader = Core::GetModule<MenuAssetsLoader>();
    const auto* const asset = GameDataModule::FindItem<AssetsData>(_shopPackage->ItemPackage().Asset);
    Engine::SpriteRef sprite;
    // The tests run from left to right: the loader and the asset must exist before the
    // background's name is read and looked up. Featured offers pass their flag on to the lookup.
    const bool isThere = loader && asset && !asset->Background.empty() &&
                         loader->TryGetRewardBackground(asset->Background, sprite, _shopPackage->Featured);
    if (isThere) _backgroundContainer->SetSprite(sprite);
}

void ShopItemPackageUI::ShowFirstTimeBuy() {
    _firstTimeBuyContainer->SetActive(_shopPackage->IsFirstTimeBuy());
    if (!_shopPackage->IsFirstTimeBuy()) return;
    const std::string currency = ShowAmount(*_firstTimeBuyQty, _shopPackage->FirstTimePackage(), "+ ", false);
    // ShowAmount returns an empty id when the package is not an amount of one currency, and then
    // the icon is hidden as well.
    _firstTimeBuyConsumableIconContainer->SetActive(!currency.empty());
    ItemIcon::Show(currency, _firstTimeBuyConsumableIconContainer.Get());
}

void ShopItemPackageUI::ShowLimit() {
    const bool isReached = _shopPackage->IsLimitReached();
    if (_limitContainer && _limitText) {
        // An account limit is shown from the start, whereas a daily or weekly one appears here
        // only when it is reached. With an account limit of 3 and none reached, the text gets a
        // COUNT of 3.
        _limitContainer->SetActive(isReached || _shopPackage->AccountLimit > 0);
        _limitText->SetText(isReached ? LocalizationKeys::GetShopTranslation("limit_reached")
                                      : LocalizationKeys::GetShopTranslation(
                                            "account_limit", {"COUNT", std::to_string(_shopPackage->AccountLimit)}));
    }
    if (_soldOut) _soldOut->SetActive(isReached);
    if (_soldOutText && isReached) _soldOutText->SetText(SoldOutText(*_shopPackage));
}

void ShopItemPackageUI::OnItemBought(const ShopPackagePtr& package) {
    // Offers are compared by id, since the purchase may bring a different object for the same
    // offer.
    if (!package || !_shopPackage || package->Id != _shopPackage->Id) return;
    // The bought package replaces the old one before the redraw, because both methods below read
    // their counts from _shopPackage.
    _shopPackage = package;
    ShowLimit();
    ShowFirstTimeBuy();
}

void ShopItemPackageUI::SetActionButton(std::function<void()> action) {
    // Cells without this button ignore the action, so callers need not know which buttons a cell
    // has.
    if (_buyButton) _buyButton->Setup(std::move(action));
}

void ShopItemPackageUI::SetInfoAction(std::function<void()> action) {
    if (_infoButton) _infoButton->Setup(std::move(action));
}

}  // namespace Ostrels
