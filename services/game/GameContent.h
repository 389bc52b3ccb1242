#pragma once
#include <filesystem>
#include <map>
#include <string>
#include <vector>

#include "common/json/JsonNode.h"

namespace Ostrels::Online {

// What the services know of the game: the same game data that the battle and the menus read, and beside it the prices,
// limits and rewards that only the services decide on. Never changes once it is loaded.
class GameContent {
public:
    struct Item {
        std::string Id;
        std::string Category;
        bool IsConsumable = false;  // one entry that counts, instead of one for each copy
        bool IsUnique = false;      // a second one turns into a currency
        std::string Rarity;
    };
    // Gives one of the items, evenly.
    struct PackageLine {
        std::vector<std::string> Items;
        std::string Group;  // one line of a group is drawn by weight; without a group the weight is a chance in percent
        int64_t Weight = 0;
        int64_t MinQuantity = 0;
        int64_t MaxQuantity = 0;
    };
    using Package = std::vector<PackageLine>;

    struct Amount {
        std::string Item;
        int64_t Quantity = 0;
    };
    struct Creature {
        std::string Id;
        std::vector<std::string> LearnSet;  // every skill that it may learn
        std::vector<std::string> Skins;
        const Common::JsonNode* Data = nullptr;
    };
    struct StartCreature {
        std::string Id;
        std::string Name;
        std::vector<std::string> Accessories;
        std::vector<std::string> Skills;
    };
    struct StartTeam {
        std::string Name;
        std::string Tamer;
        std::string Skill;
        std::vector<std::string> Creatures;
    };
    struct Offer {
        std::string Id;
        std::string Shop;
        Amount Price;  // no item: free
        std::string Type;
        std::string Package;
        std::string BonusPackage;      // comes on top, always
        std::string FirstTimePackage;  // comes on top of the first purchase
        int64_t DailyLimit = 0;        // 0: none
        int64_t WeeklyLimit = 0;
        int64_t AccountLimit = 0;
        bool IsFeatured = false;
    };
    struct Exchange {
        std::string From;
        std::string To;
        int64_t Gives = 0;  // for each one given away
    };
    struct GachaStep {
        std::string Id;
        int64_t Draws = 0;
        std::string Package;
    };
    struct Gacha {
        std::string Id;
        std::string Package;
        std::string Cover;
        Amount Price;
        int64_t MultipleDraw = 1;
        int64_t DailyLimit = 0;
        std::string Track;
        bool IsTrackRefreshable = false;
        std::vector<GachaStep> Steps;  // with rising draws
    };
    struct BattlePassStep {
        std::string Package;
        bool IsPremium = false;
        int64_t Exp = 0;  // of the whole pass, at which the step is done
    };
    struct BattlePass {
        std::string Id;
        bool IsEnabled = false;
        Amount Price;
        std::vector<BattlePassStep> Steps;
        std::string RepeatPackage;
        int64_t RepeatCount = 0;
        int64_t RepeatExp = 0;
    };
    struct Mission {
        std::string Id;
        std::string Event;
        int64_t Count = 0;
        int64_t Exp = 0;
        std::string BattlePass;
    };
    struct Rank {
        std::string Id;
        int64_t Center = 0;  // rating of a typical player of this rank
        int64_t Divisions = 1;
        int64_t PointsCap = 0;   // division points that lead to the next division
        int64_t K = 0;           // how far one match moves the rating
        int64_t Points = 0;      // division points of a match between equals
        int64_t Protection = 0;  // defeats after a promotion that can't take it back
    };
    struct MatchReward {
        std::string WinPackage;
        std::string LossPackage;
        int64_t WinExp = 0;
        int64_t LossExp = 0;
    };
    struct SeasonalReward {
        std::string Id;
        std::string Rank;
        std::vector<std::string> Packages;
    };

    // Throws std::runtime_error that names the file and what is wrong with it.
    GameContent(const std::filesystem::path& gameData, const std::filesystem::path& economy);
    // Its parts refer to each other.
    GameContent(GameContent&&) = default;

    const std::map<std::string, Item>& Items() const { return _items; }
    const std::map<std::string, Creature>& Creatures() const { return _creatures; }
    const Item* FindItem(const std::string& id) const;
    const Creature* FindCreature(const std::string& id) const;
    // Nothing for an empty id.
    const Package& GetPackage(const std::string& id) const;
    // What an item of that rarity turns into. Null for what stays what it is.
    const Amount* FindConversion(const std::string& rarity) const;
    // Whether players may turn it into a currency themselves.
    bool IsBurnable(const Item& item) const {
        return !item.IsConsumable && !item.IsUnique && FindConversion(item.Rarity);
    }
    const Rank& GetRank(const std::string& id) const;
    const Common::JsonNode& GameData() const { return _gameData; }

    std::vector<Amount> StartItems;
    std::string StartAvatar;
    std::vector<StartCreature> StartCreatures;
    std::vector<StartTeam> StartTeams;
    int64_t TeamSize = 0;
    int64_t BattleSlots = 0;  // creatures of a team that stand in battle at once
    int64_t TeamLimit = 0;
    int64_t PresetLimit = 0;  // for each creature
    int64_t NewCreatureSkills = 0;

    std::vector<Offer> Offers;
    std::vector<Exchange> Exchanges;
    std::vector<Gacha> Gachas;
    std::vector<BattlePass> BattlePasses;
    std::vector<Mission> Missions;
    int64_t DailyMissions = 0;
    int64_t RequiredMissions = 0;
    std::string DailyMissionsPackage;

    std::vector<Rank> Ranks;  // rising
    int64_t Placements = 0;
    int64_t StartRating = 0;
    int64_t BotAfterSeconds = 0;
    std::string MatchesBattlePass;
    std::map<std::string, MatchReward> MatchRewards;  // by match type
    int64_t LeaderboardLength = 0;
    int64_t SeasonDays = 0;
    std::vector<SeasonalReward> SeasonalRewards;

private:
    void ReadGameData();
    void ReadEconomy(const Common::JsonNode& economy);
    void ReadCreatures();
    void ReadPackages();
    PackageLine ReadPackageLine(const Common::JsonNode& line) const;
    void CheckPackage(const std::string& id, const std::string& where) const;
    void CheckItem(const std::string& id, const std::string& where) const;

    Common::JsonNode _gameData;
    std::map<std::string, Item> _items;
    std::map<std::string, Creature> _creatures;
    std::map<std::string, Package> _packages;
    std::map<std::string, Amount> _conversions;
};

// Evenly from first to last, both included. It comes from the system: nobody can foresee a draw.
int64_t DrawNumber(int64_t first, int64_t last);
// The rewards of one package.
std::vector<GameContent::Amount> DrawPackage(const GameContent::Package& package);

}  // namespace Ostrels::Online
