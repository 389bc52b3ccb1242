#include "client/GameCore.h"
#include "client/menu/inventory/InventoryItemUI.h"
#include "client/menu/shop/ItemPackageInfoUI.h"
#include "client/menu/shop/ShopModule.h"
#include "client/menu/shop/ShopResets.h"
#include "client/state/session/LoginTokens.h"
#include "client/state/user/User.h"
#include "client/state/user/UserItems.h"
#include "common/DateTime.h"
#include "tests/client/GameApplication.h"

namespace Ostrels {
namespace {

TEST(ShopResetsTest, CountToMidnightAndToSunday) {
    using enum ShopResets::Period;
    struct Case {
        const char* Now;
        ShopResets::Period Period;
        const char* Text;
    };
    const Case cases[] = {
        {"2026-12-27T10:00:00", Weekly, "6d 14:00"},  // a Sunday
        {"2026-12-26T23:30:15", Weekly, "00:29:45"}, {"2026-12-25T00:00:00", Weekly, "2d 00:00"},
        {"2026-12-25T23:59:59", Daily, "00:00:01"},  {"2026-12-25T10:00:00", None, ""},
    };
    for (const Case& test : cases) {
        Common::DateTime time;
        ASSERT_TRUE(Common::DateTime::TryParse(test.Now, time));
        const int64_t now = (time.Ticks - Common::DateTime::UnixEpoch) / (Common::DateTime::TicksPerSecond / 1000);
        EXPECT_EQ(ShopResets::Format(test.Period, ShopResets::TimeLeft(test.Period, now)), test.Text) << test.Now;
    }
}

TEST(PackageInfoTest, GroupsThatDifferInTheirNumberAreOneFamily) {
    const std::pair<const char*, const char*> cases[] = {{"weapon_2", "weapon"}, {"rank_10", "rank"},
                                                         {"armor", "armor"},     {"boost_x", "boost_x"},
                                                         {"_1", "_1"},           {"a_b_3", "a_b"}};
    for (const auto& [id, family] : cases) EXPECT_EQ(ItemPackageInfoUI::GetGroupFamily(id), family);
}

class GoodsTest : public GameStartTest {
protected:
    void SignIn() {
        const Online::Tokens tokens = Server.Game()->SignIn("Ada");
        World->ProtectedStore.SetString(LoginTokens::KEY_ACCESS_TOKEN, tokens.Access);
        World->ProtectedStore.SetString(LoginTokens::KEY_REFRESH_TOKEN, tokens.Refresh);
        Start();
        ASSERT_TRUE(OpensNode("scenes/Menu"));
    }
    /// Of "node:shop" or "tag:shop_confirm".
    int32_t NumberOf(const char* symbol) const {
        Common::JsonNode number;
        EXPECT_EQ(World->Assets().ReadSymbol(symbol, number), Engine::AssetCatalogue::SymbolResult::Found) << symbol;
        return static_cast<int32_t>(number.Long());
    }
    bool Open(const char* screen, const char* node) {
        UINavigation::Instance()->GoNextNode("default", NumberOf(node));
        return RunUntil([&] { return World->Find(screen) != nullptr; });
    }
    bool Tap(const std::string& path) {
        // What slides or fades in can't be hit at once.
        Engine::Inspector player(*World);
        const bool isHit = RunUntil([&] { return player.Tap(path); });
        EXPECT_TRUE(isHit) << path << ": " << player.Problem();
        return isHit;
    }
    static int64_t Owned(const char* key) { return GameCore::User()->Items().GetTotalItemQuantity(key); }
    /// What the services say.
    int64_t Booked(const char* key) {
        UserItems books;
        const auto load = books.Initialize();
        EXPECT_TRUE(RunUntil([&] { return load.IsDone(); }));
        return books.GetTotalItemQuantity(key);
    }
};

TEST_F(GoodsTest, AnOfferWhoseAnswerWasLostIsPaidOnce) {
    SignIn();
    const int64_t coins = Owned("coins"), gems = Owned("gems");
    ASSERT_TRUE(Open("shop", "node:shop"));
    const ShopPackagePtr offer = *std::ranges::find_if(GameCore::Shops()->CurrentShop()->ShopPackages,
                                                       [](const auto& each) { return each->Id == "coins_small"; });
    UINavigation::Instance()->GoNext("default", NumberOf("tag:shop_confirm"), offer);
    Server.Faults().Set("POST /api/shop/buy", {.Connection = Online::Fault::Cut::InsideBody});
    ASSERT_TRUE(Tap("confirm/panel/inside/offer/buy"));
    ASSERT_TRUE(RunUntil([&] {
        const Engine::SceneObject* const message = World->Find("message/box/panel/message");
        return message && message->Get<Engine::Text>()->GetText() == "Error buying item";
    }));
    World->RunFrames(30);  // while the box takes its size
    Server.Faults().ClearAll();
    ASSERT_TRUE(Tap("message/box/panel/answers/yes"));
    // The screen finds out by itself what has become of it.
    EXPECT_TRUE(RunUntil([&] { return Owned("coins") == coins + 1000; }));
    ASSERT_TRUE(Tap("confirm/panel/inside/offer/buy"));
    EXPECT_TRUE(RunUntil([&] { return World->Find("confirm") == nullptr; }));
    for (const auto& [key, expected] : {std::pair{"coins", coins + 1000}, std::pair{"gems", gems - 10}}) {
        EXPECT_EQ(Booked(key), expected);
        EXPECT_TRUE(RunUntil([&] { return Owned(key) == expected; })) << Owned(key);
    }
}

TEST_F(GoodsTest, TheBackKeyWaitsForTheAnswerToAPurchase) {
    SignIn();
    ASSERT_TRUE(Open("shop", "node:shop"));
    const ShopPackagePtr offer = *std::ranges::find_if(GameCore::Shops()->CurrentShop()->ShopPackages,
                                                       [](const auto& each) { return each->Id == "coins_small"; });
    UINavigation::Instance()->GoNext("default", NumberOf("tag:shop_confirm"), offer);
    Server.Faults().Set("POST /api/shop/buy", {.DelayMs = 500, .Times = 1});
    ASSERT_TRUE(Tap("confirm/panel/inside/offer/buy"));
    World->Input.FeedKey(Engine::Key::Escape, true);
    World->RunFrames(2);
    World->Input.FeedKey(Engine::Key::Escape, false);
    EXPECT_FALSE(UINavigation::Instance()->IsOpen("default", NodeIds::ExitQuestion));
    EXPECT_TRUE(RunUntil([&] { return World->Find("rewards") != nullptr; }));
}

TEST_F(GoodsTest, SeveralThingsBurnAtOnceAndOnce) {
    SignIn();
    const UserItems& items = GameCore::User()->Items();
    const int64_t shards = Owned("shards");
    ASSERT_TRUE(Open("inventory", "node:inventory"));
    const auto cellOf = [&](const char* key) {
        std::string path;
        EXPECT_TRUE(RunUntil([&] {
            for (const auto* cell : World->Find("inventory")->GetAllInChildren<InventoryItemUI>()) {
                if (cell->GetItem() && cell->GetItem()->ItemId == key) path = cell->Owner().Path();
            }
            return !path.empty();
        })) << key;
        return path;
    };
    const std::string inside = "inventory/safe/inside/";
    ASSERT_TRUE(Tap(inside + "several"));
    for (const char* key : {"red_ribbon", "kindle", "wool_scarf", "red_ribbon", "red_ribbon"}) Tap(cellOf(key));
    // One that goes in the meantime is not burned.
    items.OnItemRemoved.Raise(items.GetItemsByKey("wool_scarf")[0]);
    Server.Faults().Set("POST /api/inventory/burn-all", {.Connection = Online::Fault::Cut::InsideBody, .Times = 1});
    ASSERT_TRUE(Tap(inside + "burning/ClipMask/burn_place/burn"));
    ASSERT_TRUE(Tap("message/box/panel/answers/yes"));
    EXPECT_TRUE(RunUntil([&] { return Owned("red_ribbon") == 0 && Owned("kindle") == 0; }));
    EXPECT_EQ(Owned("wool_scarf"), 1);
    EXPECT_EQ(Owned("shards"), shards + 10);
    for (const char* key : {"shards", "red_ribbon", "kindle", "wool_scarf"}) EXPECT_EQ(Booked(key), Owned(key)) << key;
}

}  // namespace
}  // namespace Ostrels
