#include <gtest/gtest.h>

#include <fstream>

#include "common/RandomId.h"
#include "services/game/GameContent.h"

namespace Ostrels::Online {
namespace {

// What everything brings on average to somebody who turns all of it into coins, by the best way that there is.
class Worth {
public:
    struct Purchase {
        std::string Name;
        GameContent::Amount Price;
        double Gain = 0;  // in coins
    };

    explicit Worth(const GameContent& content) : _content(content) { _currencies["coins"] = 1; }

    std::vector<Purchase> Purchases() const {
        std::vector<Purchase> all;
        for (const auto& exchange : _content.Exchanges)
            all.push_back(
                {exchange.From + " to " + exchange.To, {exchange.From, 1}, Of({exchange.To, exchange.Gives})});
        for (const auto& offer : _content.Offers) {
            if (offer.Price.Quantity > 0)
                all.push_back({offer.Id, offer.Price, OfPackage(offer.Package) + OfPackage(offer.BonusPackage)});
        }
        for (const auto& gacha : _content.Gachas) {
            double gain = OfPackage(gacha.Package);
            if (gacha.IsTrackRefreshable)
                for (const auto& step : gacha.Steps)
                    gain += OfPackage(step.Package) / static_cast<double>(gacha.Steps.back().Draws);
            all.push_back({gacha.Id, gacha.Price, gain});
        }
        return all;
    }

    // Follows the ways of every currency one purchase further. False when there are no better ones.
    bool Improve() {
        bool isBetter = false;
        for (const Purchase& purchase : Purchases()) {
            const double gain = purchase.Gain / static_cast<double>(purchase.Price.Quantity);
            double& known = _currencies[purchase.Price.Item];
            if (purchase.Price.Item == "coins" || gain <= known + 1e-6) continue;
            known = gain;
            isBetter = true;
        }
        return isBetter;
    }

private:
    double Of(const GameContent::Amount& amount) const {
        const GameContent::Item& item = *_content.FindItem(amount.Item);
        const auto quantity = static_cast<double>(amount.Quantity);
        if (item.IsConsumable) {
            const auto known = _currencies.find(item.Id);
            return known == _currencies.end() ? 0 : quantity * known->second;
        }
        // It is burned, or the player has it already.
        const GameContent::Amount* conversion = _content.FindConversion(item.Rarity);
        return conversion ? quantity * Of(*conversion) : 0;
    }
    double OfPackage(const std::string& id) const {
        const GameContent::Package& package = _content.GetPackage(id);
        double worth = 0;
        for (const auto& line : package) {
            double total = 100;
            if (!line.Group.empty()) {
                total = 0;
                for (const auto& other : package)
                    if (other.Group == line.Group) total += static_cast<double>(other.Weight);
            }
            double items = 0;
            for (const std::string& item : line.Items) items += Of({item, line.MinQuantity + line.MaxQuantity}) / 2;
            worth += static_cast<double>(line.Weight) / total * items / static_cast<double>(line.Items.size());
        }
        return worth;
    }

    const GameContent& _content;
    std::map<std::string, double> _currencies;
};

TEST(EconomyTest, NoPurchaseBringsBackWhatItCosts) {
    const GameContent content(CONTENT_DIR "/gamedata.json", CONTENT_DIR "/devserver/economy.json");
    Worth worth(content);
    int rounds = 0;
    while (worth.Improve()) ASSERT_LT(++rounds, 1000) << "a circle of purchases without coins makes more and more";
    int bought = 0;
    for (const Worth::Purchase& purchase : worth.Purchases()) {
        if (purchase.Price.Item != "coins") continue;
        ++bought;
        EXPECT_LT(purchase.Gain, static_cast<double>(purchase.Price.Quantity)) << purchase.Name;
    }
    EXPECT_GT(bought, 5);
}

TEST(EconomyTest, TheStartMayLeaveThingsOutButNameNothingUnknown) {
    const struct {
        const char* Start;
        bool IsRefused;
    } cases[] = {
        {R"({"teams":[{"name":"Without avatar, tamer and skill"}]})", false},
        {R"({"items":[{"id":"nothing","qty":1}]})", true},
        {R"({"avatar":"nothing"})", true},
        {R"({"creatures":[{"id":"kilnox","accessories":["nothing"]}]})", true},
        {R"({"creatures":[{"id":"kilnox","skills":["nothing"]}]})", true},
        {R"({"teams":[{"tamer":"nothing"}]})", true},
        {R"({"teams":[{"skill":"nothing"}]})", true},
        {R"({"teams":[{"creatures":["nothing"]}]})", true},
    };
    const auto file = std::filesystem::temp_directory_path() / ("economy-" + Common::RandomId() + ".json");
    for (const auto& test : cases) {
        std::ofstream(file) << R"({"Leaderboard":{"seasonDays":1},"Start":)" << test.Start << "}";
        std::string problem;
        try {
            const GameContent content(CONTENT_DIR "/gamedata.json", file);
        } catch (const std::runtime_error& refusal) {
            problem = refusal.what();
        }
        EXPECT_EQ(problem, test.IsRefused ? file.string() + ": Start names an unknown item nothing" : "") << test.Start;
    }
    std::filesystem::remove(file);
}

}  // namespace
}  // namespace Ostrels::Online
