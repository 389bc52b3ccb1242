#include "client/api/services/LeaderboardService.h"

#include "client/state/gamedata/GameDataModule.h"

namespace Ostrels {

std::vector<const ItemPackageData*> LeaderboardSeasonalReward::Packages() const {
    std::vector<const ItemPackageData*> packages;
    for (const std::string& id : PackageIds) {
        if (const auto* package = GameDataModule::FindItem<ItemPackagesData>(id)) packages.push_back(package);
    }
    return packages;
}

BackendService::Handle<LeaderboardData> LeaderboardService::GetLeaderboard() {
    return Get<LeaderboardData>("/leaderboard", Whole<LeaderboardData>);
}

}  // namespace Ostrels
