#include "services/game/GameContent.h"

#include <algorithm>
#include <charconv>
#include <random>
#include <stdexcept>

#include "common/json/JsonFile.h"
#include "services/web/Secrets.h"

namespace Ostrels::Online {

using Common::JsonNode;

namespace {

struct SystemRandom {
    using result_type = uint64_t;
    static constexpr uint64_t min() { return 0; }
    static constexpr uint64_t max() { return UINT64_MAX; }
    uint64_t operator()() const { return MakeRandomBits(); }
};

const std::vector<JsonNode>& ListOf(const JsonNode& object, std::string_view key) {
    static const std::vector<JsonNode> none;
    const JsonNode* list = object.Find(key);
    return list && list->IsArray() ? list->Children() : none;
}

std::vector<std::string> TextsOf(const JsonNode& object, std::string_view key) {
    std::vector<std::string> texts;
    for (const JsonNode& text : ListOf(object, key)) texts.push_back(text.Text());
    return texts;
}

const JsonNode& SectionOf(const JsonNode& object, std::string_view key) {
    static const JsonNode none;
    const JsonNode* section = object.Find(key);
    return section ? *section : none;
}

GameContent::Amount PriceOf(const JsonNode& object) {
    return {object.GetText("consumable"), object.GetLong("price")};
}

// 50, "50" or "[1, 3]".
void ReadQuantity(const JsonNode& entry, GameContent::PackageEntry& read) {
    const JsonNode& quantity = SectionOf(entry, "qty");
    read.MinQuantity = read.MaxQuantity = quantity.Long();
    if (!quantity.IsString()) return;
    std::string text = quantity.Text();
    std::erase_if(text, [](char c) { return c == '[' || c == ']' || c == ' '; });
    const size_t comma = std::min(text.find(','), text.size());
    std::from_chars(text.data(), text.data() + comma, read.MinQuantity);
    read.MaxQuantity = read.MinQuantity;
    if (comma < text.size()) std::from_chars(text.data() + comma + 1, text.data() + text.size(), read.MaxQuantity);
}

JsonNode ReadFile(const std::filesystem::path& path) {
    JsonNode document;
    std::string problem;
    if (!Common::TryReadJsonFile(path, document, problem)) throw std::runtime_error(path.string() + ": " + problem);
    return document;
}

template <class T>
const T* FindIn(const std::map<std::string, T>& things, const std::string& id) {
    const auto found = things.find(id);
    return found == things.end() ? nullptr : &found->second;
}

}  // namespace

GameContent::GameContent(const std::filesystem::path& gameData, const std::filesystem::path& economy)
    : _gameData(ReadFile(gameData)) {
    ReadGameData();
    try {
        ReadEconomy(ReadFile(economy));
    } catch (const std::invalid_argument& problem) {
        throw std::runtime_error(economy.string() + ": " + problem.what());
    }
}

void GameContent::ReadGameData() {
    for (const JsonNode& item : ListOf(_gameData, "Items")) {
        if (!item.GetBool("enabled", true)) continue;
        const std::string id = item.GetText("id");
        _items[id] = {id, item.GetText("category"), item.GetBool("consumable"), item.GetBool("unique"),
                      item.GetText("rarity")};
    }
    for (const JsonNode& rarity : ListOf(_gameData, "RaritiesConversions")) {
        _conversions[rarity.GetText("id")] = {rarity.GetText("consumable_id"), rarity.GetLong("consumable_qty")};
    }
    for (const JsonNode& rank : ListOf(_gameData, "Ranks")) {
        Ranks.push_back({rank.GetText("id"), rank.GetLong("center"), std::max<int64_t>(rank.GetLong("divisions"), 1),
                         rank.GetLong("divisions_points_cap"), rank.GetLong("k"), rank.GetLong("points"),
                         rank.GetLong("promotion_protection")});
    }
    for (const JsonNode& missions : ListOf(_gameData, "MissionsConfig")) {
        DailyMissions = missions.GetLong("dailyMissions");
        RequiredMissions = missions.GetLong("requiredMissions");
        DailyMissionsPackage = missions.GetText("rewardId");
    }
    ReadCreatures();
    ReadPackages();
}

void GameContent::ReadCreatures() {
    for (const JsonNode& creature : ListOf(_gameData, "Monsters")) {
        const std::string id = creature.GetText("id");
        _creatures[id] = {id, {}, &creature};
    }
    for (const JsonNode& learnSet : ListOf(_gameData, "MonstersLearnSet")) {
        const auto creature = _creatures.find(learnSet.GetText("id"));
        if (creature == _creatures.end()) continue;
        // An entry is a skill, or an element and with it all skills of that element.
        const std::vector<std::string> entries = TextsOf(learnSet, "skills");
        for (const JsonNode& skill : ListOf(_gameData, "Skills")) {
            const std::string id = skill.GetText("id");
            if (FindItem(id) &&
                (std::ranges::count(entries, id) || std::ranges::count(entries, skill.GetText("element"))))
                creature->second.LearnSet.push_back(id);
        }
    }
}

void GameContent::ReadPackages() {
    for (const JsonNode& package : ListOf(_gameData, "ItemPackages")) {
        Package& entries = _packages[package.GetText("id")];
        for (const JsonNode& line : ListOf(package, "items")) {
            PackageEntry entry{ResolveItems(line.GetText("id")), line.GetText("group"), line.GetLong("weight")};
            ReadQuantity(line, entry);
            if (!entry.Items.empty() && entry.Weight > 0 && entry.MinQuantity > 0) entries.push_back(std::move(entry));
        }
    }
}

// An item, "ItemGroups_NAME", or "FRAGMENT_KEY_VALUE" for everything in the game data with that value.
std::vector<std::string> GameContent::ResolveItems(const std::string& id) const {
    constexpr std::string_view groupPrefix = "ItemGroups_";
    std::vector<std::string> items;
    if (id.empty() || id[0] < 'A' || id[0] > 'Z') {
        items = {id};
    } else if (id.starts_with(groupPrefix)) {
        for (const JsonNode& group : ListOf(_gameData, "ItemGroups")) {
            if (group.GetText("id") == id.substr(groupPrefix.size())) items = TextsOf(group, "item");
        }
    } else {
        const size_t key = id.find('_'), value = id.find('_', key + 1);
        if (key == std::string::npos || value == std::string::npos) return {};
        for (const JsonNode& thing : ListOf(_gameData, id.substr(0, key))) {
            const JsonNode* found = thing.Find(id.substr(key + 1, value - key - 1));
            if (!found) continue;
            std::string text = found->ToText();
            std::erase(text, '"');
            if (text == id.substr(value + 1)) items.push_back(thing.GetText("id"));
        }
    }
    std::erase_if(items, [&](const std::string& item) { return !FindItem(item); });
    return items;
}

void GameContent::ReadEconomy(const JsonNode& economy) {
    const auto readAmounts = [](const JsonNode& object, std::string_view key) {
        std::vector<Amount> amounts;
        for (const JsonNode& amount : ListOf(object, key))
            amounts.push_back({amount.GetText("id"), amount.GetLong("qty")});
        return amounts;
    };
    const JsonNode& start = SectionOf(economy, "Start");
    StartItems = readAmounts(start, "items");
    StartAvatar = start.GetText("avatar");
    for (const JsonNode& creature : ListOf(start, "creatures")) {
        StartCreatures.push_back({creature.GetText("id"), creature.GetText("name"), TextsOf(creature, "accessories"),
                                  TextsOf(creature, "skills")});
        CheckItem(StartCreatures.back().Id, "Start");
    }
    for (const JsonNode& team : ListOf(start, "teams")) {
        StartTeams.push_back(
            {team.GetText("name"), team.GetText("tamer"), team.GetText("skill"), TextsOf(team, "creatures")});
    }
    const JsonNode& teams = SectionOf(economy, "Teams");
    TeamSize = teams.GetLong("creatures");
    BattleSlots = teams.GetLong("slots");
    TeamLimit = teams.GetLong("limit");
    PresetLimit = SectionOf(economy, "Presets").GetLong("limit");
    NewCreatureSkills = SectionOf(economy, "Presets").GetLong("newCreatureSkills");

    const auto findShop = [&](const std::string& offer) {
        for (const JsonNode& shop : ListOf(_gameData, "Shops")) {
            if (std::ranges::count(TextsOf(shop, "packages"), offer)) return shop.GetText("id");
        }
        throw std::invalid_argument("the offer " + offer + " is in no shop");
    };
    for (const JsonNode& offer : ListOf(economy, "Offers")) {
        const std::string id = offer.GetText("id");
        Offers.push_back({id, findShop(id), PriceOf(offer), offer.GetText("type"), offer.GetText("package"),
                          offer.GetText("bonus"), offer.GetText("first"), offer.GetLong("daily"),
                          offer.GetLong("weekly"), offer.GetLong("account"), offer.GetBool("featured")});
        CheckPackage(Offers.back().Package, id);
        CheckPackage(Offers.back().BonusPackage, id);
        CheckPackage(Offers.back().FirstTimePackage, id);
        if (Offers.back().Price.Quantity > 0) CheckItem(Offers.back().Price.Item, id);
    }
    for (const JsonNode& exchange : ListOf(economy, "Exchanges")) {
        Exchanges.push_back({exchange.GetText("from"), exchange.GetText("to"), exchange.GetLong("gives")});
        CheckItem(Exchanges.back().From, "Exchanges");
        CheckItem(Exchanges.back().To, "Exchanges");
    }

    for (const JsonNode& gacha : ListOf(economy, "Gachas")) {
        const std::string id = gacha.GetText("id");
        std::string package;
        for (const JsonNode& shown : ListOf(_gameData, "Gachas")) {
            if (shown.GetText("id") == id) package = shown.GetText("packageId");
        }
        const JsonNode& track = SectionOf(gacha, "track");
        Gachas.push_back({id, package, gacha.GetText("cover"), PriceOf(gacha), gacha.GetLong("multiple", 1),
                          gacha.GetLong("daily"), track.GetText("id"), track.GetBool("refreshable")});
        for (const JsonNode& step : ListOf(track, "steps")) {
            Gachas.back().Steps.push_back({step.GetText("id"), step.GetLong("draws"), step.GetText("package")});
            CheckPackage(step.GetText("package"), id);
        }
        if (package.empty()) throw std::invalid_argument("the game data has no package for the gacha " + id);
        CheckPackage(package, id);
        CheckItem(Gachas.back().Price.Item, id);
    }

    for (const JsonNode& pass : ListOf(economy, "BattlePasses")) {
        const JsonNode& repeats = SectionOf(pass, "repeats");
        BattlePasses.push_back({pass.GetText("id"),
                                pass.GetBool("enabled"),
                                PriceOf(pass),
                                {},
                                repeats.GetText("package"),
                                repeats.GetLong("count"),
                                repeats.GetLong("exp")});
        BattlePass& read = BattlePasses.back();
        for (const JsonNode& step : ListOf(pass, "steps")) {
            read.Steps.push_back({step.GetText("package"), step.GetBool("premium"), step.GetLong("exp")});
            CheckPackage(read.Steps.back().Package, read.Id);
        }
        if (read.Steps.empty()) throw std::invalid_argument(read.Id + " has no steps");
        if (read.RepeatCount > 0 && read.RepeatExp <= 0) throw std::invalid_argument(read.Id + " repeats for no exp");
        CheckPackage(read.RepeatPackage, read.Id);
        CheckItem(read.Price.Item, read.Id);
    }
    for (const JsonNode& mission : ListOf(economy, "Missions")) {
        Missions.push_back({mission.GetText("id"), mission.GetText("event"), mission.GetLong("count"),
                            mission.GetLong("exp"), mission.GetText("battlePass")});
    }
    CheckPackage(DailyMissionsPackage, "MissionsConfig");

    const JsonNode& matches = SectionOf(economy, "Matches");
    Placements = matches.GetLong("placements");
    StartRating = matches.GetLong("startMmr");
    BotAfterSeconds = matches.GetLong("botAfterSeconds");
    MatchesBattlePass = matches.GetText("battlePass");
    for (const char* type : {"quickplay", "ranked", "private"}) {
        const JsonNode& reward = SectionOf(matches, type);
        MatchRewards[type] = {reward.GetText("win"), reward.GetText("loss"), reward.GetLong("winExp"),
                              reward.GetLong("lossExp")};
        CheckPackage(reward.GetText("win"), type);
        CheckPackage(reward.GetText("loss"), type);
    }
    if (Ranks.empty()) throw std::invalid_argument("the game data has no ranks");
    const JsonNode& leaderboard = SectionOf(economy, "Leaderboard");
    LeaderboardLength = leaderboard.GetLong("length");
    SeasonDays = leaderboard.GetLong("seasonDays");
    if (SeasonDays <= 0) throw std::invalid_argument("the leaderboard needs \"seasonDays\"");
    for (const JsonNode& reward : ListOf(leaderboard, "seasonalRewards")) {
        SeasonalRewards.push_back({reward.GetText("id"), reward.GetText("rank"), TextsOf(reward, "packages")});
        for (const std::string& package : SeasonalRewards.back().Packages) CheckPackage(package, "Leaderboard");
    }
}

void GameContent::CheckPackage(const std::string& id, const std::string& where) const {
    if (!id.empty() && !FindIn(_packages, id)) throw std::invalid_argument(where + " names an unknown package " + id);
}

void GameContent::CheckItem(const std::string& id, const std::string& where) const {
    if (!FindItem(id)) throw std::invalid_argument(where + " names an unknown item " + id);
}

const GameContent::Item* GameContent::FindItem(const std::string& id) const {
    return FindIn(_items, id);
}

const GameContent::Creature* GameContent::FindCreature(const std::string& id) const {
    return FindIn(_creatures, id);
}

const GameContent::Package& GameContent::GetPackage(const std::string& id) const {
    static const Package none;
    const Package* package = FindIn(_packages, id);
    return package ? *package : none;
}

const GameContent::Amount* GameContent::FindConversion(const std::string& rarity) const {
    return FindIn(_conversions, rarity);
}

const GameContent::Rank& GameContent::GetRank(const std::string& id) const {
    const auto found = std::ranges::find(Ranks, id, &Rank::Id);
    return found == Ranks.end() ? Ranks.front() : *found;
}

int64_t DrawNumber(int64_t first, int64_t last) {
    SystemRandom source;
    return std::uniform_int_distribution<int64_t>(first, last)(source);
}

std::vector<GameContent::Amount> DrawPackage(const GameContent::Package& package) {
    std::vector<GameContent::Amount> drawn;
    const auto take = [&](const GameContent::PackageEntry& entry) {
        drawn.push_back({entry.Items[DrawNumber(0, static_cast<int64_t>(entry.Items.size()) - 1)],
                         DrawNumber(entry.MinQuantity, std::max(entry.MinQuantity, entry.MaxQuantity))});
    };
    std::vector<std::string> drawnGroups;
    for (const auto& entry : package) {
        if (entry.Group.empty()) {
            if (DrawNumber(1, 100) <= entry.Weight) take(entry);
            continue;
        }
        if (std::ranges::count(drawnGroups, entry.Group)) continue;
        drawnGroups.push_back(entry.Group);
        int64_t total = 0;
        for (const auto& other : package) total += other.Group == entry.Group ? other.Weight : 0;
        int64_t left = DrawNumber(1, total);
        for (const auto& other : package) {
            if (other.Group != entry.Group) continue;
            left -= other.Weight;
            if (left > 0) continue;
            take(other);
            break;
        }
    }
    return drawn;
}

}  // namespace Ostrels::Online
