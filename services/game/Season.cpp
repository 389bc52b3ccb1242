#include "services/game/Season.h"

#include <algorithm>

#include "services/game/Inventory.h"
#include "services/game/Players.h"
#include "services/web/SocketChannel.h"

namespace Ostrels::Online {

int64_t CurrentSeason(const Backend& backend) {
    return backend.Today() / backend.Content.SeasonDays;
}

void EnterSeason(const Backend& backend, const std::string& user) {
    const int64_t season = CurrentSeason(backend);
    const int64_t last = NumberOf(backend.Store.Run("SELECT season FROM users WHERE id = ?", {user})[0][0]);
    if (last == season) return;
    Database::Transaction entering(backend.Store);
    backend.Store.Run("UPDATE users SET season = ? WHERE id = ?", {season, user});
    // New accounts have no season yet.
    if (last != 0) {
        const LadderPlace before = ReadPlayer(backend, user).Place;
        StorePlace(backend, user, {.Rating = (before.Rating + backend.Content.StartRating) / 2});
        const auto& rewards = backend.Content.SeasonalRewards;
        const auto reward = std::ranges::find(rewards, before.Rank, &GameContent::SeasonalReward::Rank);
        if (!before.IsOnPlacements(backend.Content) && reward != rewards.end()) {
            Inventory inventory(backend, user);
            for (const std::string& package : reward->Packages) inventory.GivePackage(package);
            Common::JsonNode gift;
            inventory.TellChanges(gift);
            backend.Sockets.Emit(user, "add_rewards", gift);
        }
    }
    entering.Commit();
}

}  // namespace Ostrels::Online
