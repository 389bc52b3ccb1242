#pragma once
#include <memory>

#include "client/api/services/LeaderboardService.h"
#include "framework/core/modules/MonoModule.h"

namespace Ostrels {

/// Holds the ladder as it was fetched last. Lives in the menu's scene.
class MenuLeaderboardController : public MonoModule {
    ENGINE_CLASS(MenuLeaderboardController, MonoModule) {}

public:
    using Ladder = std::shared_ptr<const Ostrels::LeaderboardData>;

    /// Null until an answer has come; a failed request gives an empty one.
    const Ladder& LeaderboardData() const { return _leaderboardData; }
    bool IsLoading() const { return !_leaderboardData; }
    /// Forgets the ladder and asks for a fresh one.
    void UpdateLeaderboardData();

    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override;
    void Dispose() override;

private:
    Ladder _leaderboardData;
    int32_t _request = 0;  // only the last one counts
    Engine::Subscription _userListener;
};

}  // namespace Ostrels
