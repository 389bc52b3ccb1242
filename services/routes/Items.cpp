/*
 * Answers the routes for a player's inventory and the shop. A handler reads the body, looks the
 * ids up in backend.Content and throws a Refusal for what it can't find. Items then move through
 * one Inventory object per request, and the same object writes what changed into the answer with
 * TellChanges, so taking and giving must not be split over several of them. Exchanges, burned
 * items and purchases are also counted in Progress.
 */
#include <algorithm>

#include "services/game/Inventory.h"
#include "services/game/Progress.h"
#include "services/routes/ForPlayer.h"
#include "services/routes/Tables.h"
#include "services/web/Input.h"
#include "services/web/SocketChannel.h"

namespace Ostrels::Online {

using Common::JsonNode;
using Offer = GameContent::Offer;

namespace {

constexpr size_t MostBurned = 1000;

// --- Inventory ---

JsonNode Exchange(const Backend& backend, const std::string& user, const Request& request) {
    const JsonNode body = ReadBody(request);
    const std::string from = ReadText(body, "fromId"), to = ReadText(body, "toId");
    const int64_t quantity = ReadCount(body, "quantity");
    const auto& exchanges = backend.Content.Exchanges;
    // An exchange has a direction: a rule from A to B does not allow B to A unless the content
    // lists that one, too.
    const auto found = std::ranges::find_if(
        exchanges, [&](const auto& exchange) { return exchange.From == from && exchange.To == to; });
    if (found == exchanges.end()) throw Refusal("Nobody changes " + from + " into " + to);
    Inventory inventory(backend, user);
    // Taking comes first, so that nothing has been given if Take throws.
    inventory.Take({from, quantity});
    // Gives is what a single unit brings: with Gives at 5, a quantity of 3 takes 3 and gives 15.
    inventory.Give({to, quantity * found->Gives});
    Progress(backend, user).Count("currency_exchanged");
    JsonNode answer = Succeeded("Exchanged");
    inventory.TellChanges(answer);
    return answer;
}

// Serves both burn routes. The ids are those of inventory entries, not of content items; the
// entry's Key leads to the content item that decides whether it can be burned and what it is
// worth.
JsonNode Burn(const Backend& backend, const std::string& user, std::vector<std::string> ids) {
    std::ranges::sort(ids);
    // adjacent_find compares neighbours only, which is why the ids are sorted first: b, a, b
    // becomes a, b, b and is refused. Without this check an entry named twice would be looked up
    // again after its removal.
    if (ids.empty() || std::ranges::adjacent_find(ids) != ids.end()) throw Refusal("Name each item once");
    Inventory inventory(backend, user);
    // Adds up the worth by currency, so that each currency is given once: items worth 5, 5 and 20
    // of the same one end in a single Give of 30.
    std::map<std::string, int64_t> gained;
    for (const std::string& id : ids) {
        const auto entry = inventory.Find(id);
        // An id without an entry and an entry whose Key the content doesn't know both leave a null
        // item, so the next check covers the two cases.
        const GameContent::Item* item = entry ? backend.Content.FindItem(entry->Key) : nullptr;
        if (!item) throw Refusal("You have no such item");
        if (!backend.Content.IsBurnable(*item)) throw Refusal(item->Id + " can't be burned");
        if (!entry->Preset.empty()) throw Refusal("A creature wears " + item->Id);
        inventory.Remove(*entry);
        // Dereferenced without a check, so the content must have a conversion for the rarity of
        // every item that passes IsBurnable.
        const GameContent::Amount& worth = *backend.Content.FindConversion(item->Rarity);
        gained[worth.Item] += worth.Quantity;
    }
    for (const auto& [currency, quantity] : gained) inventory.Give({currency, quantity});
    // Counts the items and not the requests: burning 7 at once adds 7.
    Progress(backend, user).Count("item_burned", static_cast<int64_t>(ids.size()));
    JsonNode answer = Succeeded("Burned");
    inventory.TellChanges(answer);
    return answer;
}

// For the debug console.
JsonNode GenerateItem(const Backend& backend, const std::string& user, const Request& request) {
    const JsonNode body = ReadBody(request);
    const std::string key = ReadText(body, "key");
    const GameContent::Item* item = backend.Content.FindItem(key);
    if (!item) throw Refusal("There is no item " + key);
    Inventory inventory(backend, user);
    // The highest quantity depends on the item: 1,000,000 for a consumable, 10,000 for anything
    // else.
    inventory.Give({key, ReadCount(body, "qty", item->IsConsumable ? 1'000'000 : 10'000)});
    JsonNode answer;
    inventory.TellChanges(answer);
    // The same JSON goes out twice, as an event on the player's socket and as the answer to this
    // request.
    backend.Sockets.Emit(user, "add_rewards", answer);
    return answer;
}

// --- Shop ---

JsonNode DescribeOffer(const Backend& backend, const std::string& user, const Offer& offer) {
    const Progress::Purchases made = Progress(backend, user).PurchasesOf(offer);
    JsonNode described;
    described.Add("id", offer.Id);
    described.Add("consumable_id", offer.Price.Item);
    described.Add("consumable_qty", offer.Price.Quantity);
    described.Add("type", offer.Type);
    described.Add("package_id", offer.Package);
    described.Add("enable", true);
    // The three counts are the player's own and stand beside the offer's limits below, so that the
    // game can compare them.
    described.Add("weekly_count", made.ThisWeek);
    described.Add("daily_count", made.Today);
    described.Add("account_count", made.Ever);
    described.Add("daily_limit", offer.DailyLimit);
    described.Add("weekly_limit", offer.WeeklyLimit);
    described.Add("account_limit", offer.AccountLimit);
    described.Add("bonus_package_id", offer.BonusPackage);
    described.Add("first_time_package_id", offer.FirstTimePackage);
    described.Add("featured", offer.IsFeatured);
    described.Add("shop_id", offer.Shop);
    return described;
}

// The offers of all these shops as one shop, which is what the game reads.
JsonNode DescribeShops(const Backend& backend, const std::string& user, const std::vector<std::string>& shops) {
    JsonNode answer;
    // The merged shop carries the first id that was asked for: a request for A and B is answered
    // as shop A, with the offers of both.
    answer.Add("id", shops.empty() ? "" : shops[0]);
    JsonNode& packages = answer.Add("shop_packages", JsonNode(JsonNode::Kind::Array));
    // The offers come in the order of the content, not in that of the requested ids, and naming a
    // shop twice doesn't repeat its offers.
    for (const Offer& offer : backend.Content.Offers) {
        if (std::ranges::count(shops, offer.Shop)) packages.Append(DescribeOffer(backend, user, offer));
    }
    // Refused only if none of the ids has an offer. An unknown id next to a known one is passed
    // over, and an empty list ends here as well.
    if (packages.Count() == 0) throw Refusal("There is no such shop");
    return answer;
}

// Buys one offer once. The price and packages come from the content; the request only names the
// offer and its shop.
JsonNode Buy(const Backend& backend, const std::string& user, const Request& request) {
    const JsonNode body = ReadBody(request);
    const std::string id = ReadText(body, "shopPackageId"), shop = ReadText(body, "shopId");
    const auto& offers = backend.Content.Offers;
    // Only the first offer with this id is looked at, and its shop is compared afterwards, so
    // offer ids have to be unique across all shops.
    const auto offer = std::ranges::find(offers, id, &Offer::Id);
    if (offer == offers.end() || offer->Shop != shop) throw Refusal("There is no such offer");

    // The purchase is counted before anything is taken or given. What comes back is used as the
    // counts from before this purchase, which the first-time bonus below depends on.
    const Progress::Purchases before = Progress(backend, user).CountPurchase(*offer);
    Inventory inventory(backend, user);
    inventory.Take(offer->Price);
    inventory.GivePackage(offer->Package);
    inventory.GivePackage(offer->BonusPackage);
    // The first-time package comes on top of the other two: a player with Ever at 0 gets all
    // three, and from the second purchase on just the package and its bonus.
    if (before.Ever == 0) inventory.GivePackage(offer->FirstTimePackage);
    JsonNode answer = Succeeded("Bought");
    inventory.TellChanges(answer);
    return answer;
}

}  // namespace

// The handlers keep a reference to the backend, so it must outlive the routes.
std::vector<Route> ItemRoutes(const Backend& backend) {
    return {
        ForPlayer(backend, "GET", "/api/inventory",
                  [&backend](const std::string& user, const Request&) {
                      JsonNode answer;
                      answer.Add("inventory", Inventory(backend, user).ToJson());
                      return answer;
                  }),
        ForPlayer(
            backend, "POST", "/api/inventory/exchange",
            [&backend](const std::string& user, const Request& request) { return Exchange(backend, user, request); }),
        ForPlayer(backend, "POST", "/api/inventory/burn",
                  [&backend](const std::string& user, const Request& request) {
                      // A single item is burned as a list of one, so both routes follow the same
                      // rules.
                      return Burn(backend, user, {ReadText(ReadBody(request), "itemId")});
                  }),
        ForPlayer(backend, "POST", "/api/inventory/burn-all",
                  [&backend](const std::string& user, const Request& request) {
                      return Burn(backend, user, ReadTexts(ReadBody(request), "itemIds", MostBurned));
                  }),
        ForPlayer(
            backend, "POST", "/api/dev/generate-item",
            [&backend](const std::string& user, const Request& request) {
                return GenerateItem(backend, user, request);
            },
            201),
        ForPlayer(backend, "POST", "/api/shop/by-ids",
                  [&backend](const std::string& user, const Request& request) {
                      return DescribeShops(backend, user, ReadTexts(ReadBody(request), "ids", 100));
                  }),
        ForPlayer(backend, "POST", "/api/shop/buy",
                  [&backend](const std::string& user, const Request& request) { return Buy(backend, user, request); }),
        ForPlayer(backend, "GET", "/api/shop/{id}",
                  [&backend](const std::string& user, const Request& request) {
                      return DescribeShops(backend, user, {request.Parts.at("id")});
                  }),
    };
}

}  // namespace Ostrels::Online
