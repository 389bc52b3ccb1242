#include "services/game/SampleAccount.h"

#include <algorithm>

#include "common/RandomId.h"
#include "services/game/Inventory.h"
#include "services/game/Players.h"
#include "services/game/Progress.h"
#include "services/game/Roster.h"

namespace Ostrels::Online {

namespace {

constexpr int64_t Copies = 3;
constexpr int64_t Savings = 25'000, Tickets = 120;
constexpr int64_t ManyItems = 5'000, ManyAccessories = 1'000, ManyPresets = 300;
constexpr size_t UnknownSkills = 3;  // of each creature, left to teach
constexpr int64_t PassExp = 3'300, Draws = 35;
constexpr size_t Rivals = 60;

int64_t CountOf(const Backend& backend, const char* table, const std::string& user) {
    return NumberOf(backend.Store.Run(std::string("SELECT COUNT(*) FROM ") + table + " WHERE user = ?", {user})[0][0]);
}

void GiveItems(const Backend& backend, Inventory& inventory) {
    for (const auto& [id, item] : backend.Content.Items()) {
        const int64_t count = !item.IsConsumable                       ? (item.IsUnique ? 1 : Copies)
                              : id.find("ticket") != std::string::npos ? Tickets
                                                                       : Savings;
        if (!item.IsUnique || inventory.Count(id) == 0) inventory.Give({id, count});
    }
}

// A second setup for every creature, with everything that it can wear.
void MakePresets(const Backend& backend, const std::string& user, Roster& roster) {
    std::vector<std::string> free;
    for (const auto& [id, item] : backend.Content.Items()) {
        if (item.Category != "Accessories") continue;
        for (const Row& row :
             backend.Store.Run("SELECT id FROM items WHERE user = ? AND key = ? AND preset = '' LIMIT 1", {user, id}))
            free.push_back(TextOf(row[0]));
    }
    for (const auto& [id, creature] : backend.Content.Creatures()) {
        if (!roster.HasCreature(id)) continue;
        const size_t known = creature.LearnSet.size() - std::min(creature.LearnSet.size(), UnknownSkills);
        for (size_t i = 0; i < known; ++i)
            if (!roster.Knows(id, creature.LearnSet[i])) roster.Teach(id, creature.LearnSet[i]);
        const auto presets = roster.Presets();
        if (std::ranges::count(presets, id, &Roster::Preset::Creature) > 1) continue;
        Roster::Preset preset{.Name = "All in", .Creature = id, .IsFavorite = free.size() % 3 == 0};
        preset.Skills = roster.LearnedBy(id);
        if (preset.Skills.size() > 4) preset.Skills.erase(preset.Skills.begin(), preset.Skills.end() - 4);
        for (int slot = 0; slot < 2 && !free.empty(); ++slot) {
            preset.Accessories.push_back(free.back());
            free.pop_back();
        }
        roster.Save(std::move(preset));
    }
}

void MakeTeams(const Backend& backend, Roster& roster, const std::string& user) {
    const auto ownedIn = [&](const char* category) {
        std::vector<std::string> owned;
        for (const Row& row : backend.Store.Run("SELECT id, key FROM items WHERE user = ?", {user})) {
            const auto* item = backend.Content.FindItem(TextOf(row[1]));
            if (item && item->Category == category) owned.push_back(TextOf(row[0]));
        }
        return owned;
    };
    const auto tamers = ownedIn("Tamers"), skills = ownedIn("TamerSkills");
    std::vector<Roster::Preset> firsts;
    for (const auto& preset : roster.Presets())
        if (!std::ranges::count(firsts, preset.Creature, &Roster::Preset::Creature)) firsts.push_back(preset);
    const auto size = static_cast<size_t>(backend.Content.TeamSize);
    for (const char* name : {"Storm front", "Slow and steady", "Friday night", "Half a team"}) {
        const size_t place = roster.Teams().size();
        if (place >= static_cast<size_t>(backend.Content.TeamLimit) || firsts.size() < size) return;
        Roster::Team team{.Name = name, .Tamer = tamers[place % tamers.size()], .Skill = skills[place % skills.size()]};
        const bool isComplete = name != std::string("Half a team");
        for (size_t i = 0; i < (isComplete ? size : size / 2); ++i)
            team.Presets.push_back(firsts[(place * 3 + i) % firsts.size()].Id);
        roster.Save(std::move(team));
    }
}

void MakeClaimable(const Backend& backend, const std::string& user) {
    Progress progress(backend, user);
    for (const char* event : {"match_played", "match_won", "gacha_drawn"}) progress.Count(event, 100);
    for (const auto& pass : backend.Content.BattlePasses) progress.AddExp(pass.Id, PassExp);
    for (const auto& gacha : backend.Content.Gachas)
        backend.Store.Run("INSERT OR REPLACE INTO tracks VALUES (?, ?, ?, 0)", {user, gacha.Track, Draws});
}

LadderPlace PlaceOf(const GameContent& content, int64_t rating) {
    LadderPlace place{
        .Rating = rating, .Points = rating % 100, .StreakWins = rating % 4, .Placements = content.Placements};
    for (const auto& rank : content.Ranks) {
        if (rank.Center > rating && !place.Rank.empty()) break;
        place.Rank = rank.Id;
        place.Division = 1 + rating % rank.Divisions;
    }
    return place;
}

void MakeRivals(const Backend& backend) {
    constexpr const char* first[] = {"Mossy", "Tilda", "Captain", "Old", "Lucky", "Nori", "Pepper", "Sir"};
    constexpr const char* second[] = {"Pine", "Otter", "Lantern", "Biscuit", "Gale", "Thimble", "Quill"};
    if (!backend.Store.Run("SELECT 1 FROM users WHERE name = 'rival 1'").empty()) return;
    std::vector<std::string> avatars;
    for (const auto& [id, item] : backend.Content.Items())
        if (item.Category == "Avatars") avatars.push_back(id);
    for (size_t i = 1; i <= Rivals; ++i) {
        const std::string user = Common::RandomId(), avatar = Common::RandomId();
        const std::string nickname = std::string(first[i % std::size(first)]) + " " + second[i % std::size(second)];
        backend.Store.Run(
            "INSERT INTO users (id, name, password, created, nickname, avatar) VALUES (?, ?, '', ?, ?, ?)",
            {user, "rival " + std::to_string(i), backend.Now(), nickname, avatar});
        backend.Store.Run("INSERT INTO items (id, user, key, quantity) VALUES (?, ?, ?, 1)",
                          {avatar, user, avatars[i % avatars.size()]});
        StorePlace(backend, user, PlaceOf(backend.Content, 700 + static_cast<int64_t>(i * 977 % 1500)));
    }
}

void MakeLongLists(const Backend& backend, const std::string& user, Inventory& inventory) {
    const auto giveUpTo = [&](std::string_view category, int64_t most) {
        std::vector<std::string> keys;
        for (const auto& [id, item] : backend.Content.Items())
            if (item.Category == category) keys.push_back(id);
        for (int64_t i = 0; i < most; ++i) inventory.Give({keys[static_cast<size_t>(i) % keys.size()], 1});
    };
    giveUpTo("Accessories", ManyAccessories);
    giveUpTo("Skills", ManyItems - std::min(ManyItems, CountOf(backend, "items", user)));
    // More than the rules allow: copies of what is there, without the accessories, which can be worn only once.
    const auto presets = backend.Store.Run("SELECT id, creature FROM presets WHERE user = ?", {user});
    for (int64_t i = CountOf(backend, "presets", user); i < ManyPresets; ++i) {
        backend.Store.Run(
            "INSERT INTO presets SELECT ?, user, ?, creature, skin, 0, '[]', skills, ? FROM presets WHERE id = ?",
            {Common::RandomId(), "Setup " + std::to_string(i), i, presets[static_cast<size_t>(i) % presets.size()][0]});
    }
}

}  // namespace

void FillAccount(const Backend& backend, const std::string& user, SampleKind kind) {
    Database::Transaction filling(backend.Store);
    Inventory inventory(backend, user);
    Roster roster(backend, user);
    GiveItems(backend, inventory);
    MakePresets(backend, user, roster);
    MakeTeams(backend, roster, user);
    MakeClaimable(backend, user);
    MakeRivals(backend);
    StorePlace(backend, user, PlaceOf(backend.Content, 1364));
    if (kind == SampleKind::Huge) MakeLongLists(backend, user, inventory);
    filling.Commit();
}

}  // namespace Ostrels::Online
