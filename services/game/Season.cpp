#include "services/game/Season.h"

#include <algorithm>
#include <stdexcept>

#include "services/game/Inventory.h"
#include "services/game/Players.h"
#include "services/web/SocketChannel.h"

namespace Ostrels::Online {

int64_t CurrentSeason(const Backend& backend) {
    return backend.Today() / backend.Content.SeasonDays;
}

void EnterSeason(const Backend& backend, const std::string& user) {
    const int64_t season = CurrentSeason(backend);
    const auto players = backend.Store.Run("SELECT season FROM users WHERE id = ?", {user});
    if (players.empty()) throw std::runtime_error("There is no player " + user);
    const int64_t last = NumberOf(players[0][0]);
    if (last == season) return;
    Database::Transaction entering(backend.Store);
    backend.Store.Run("UPDATE users SET season = ? WHERE id = ?", {season, user});
    // New accounts have no season yet.
    if (last != 0) {
        const LadderPlace before = ReadPlayer(backend, user).Place;
        StorePlace(backend, user, {.Rating = (before.Rating + backend.Content.StartRating) / 2});
        const auto& rewards = backend.Content.SeasonalRewards;
        const auto reward = std::ranges::find(rewards, before.Rank, &GameContent::SeasonalReward::Rank);
        Inventory inventory(backend, user);
        if (!before.IsOnPlacements(backend.Content) && reward != rewards.end())
            for (const std::string& package : reward->Packages) inventory.GivePackage(package);
        Common::JsonNode gift;
        inventory.TellChanges(gift);
        backend.Store.Run("INSERT INTO season_gifts (user, gift) VALUES (?, ?)", {user, gift.ToText()});
    }
    entering.Commit();
}

void TellSeasonGifts(const Backend& backend) {
    for (const Row& row : backend.Store.Run("SELECT id, user, gift FROM season_gifts ORDER BY id")) {
        const std::string user = TextOf(row[1]);
        if (!backend.Sockets.IsConnected(user)) continue;
        // First, because the game would add the gift again each time that it is told.
        backend.Store.Run("DELETE FROM season_gifts WHERE id = ?", {row[0]});
        Common::JsonNode gift;
        Common::JsonNode::TryParse(TextOf(row[2]), gift);
        backend.Sockets.Emit(user, "add_rewards", gift);
    }
}

}  // namespace Ostrels::Online
