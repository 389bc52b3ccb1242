#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "engine/world/ClassInfo.h"
#include "engine/world/Event.h"
#include "framework/core/modules/IModule.h"

namespace Ostrels {

/// When the rooms of local battles open. Rooms without a rule are open.
class DemoUnlockTeam {
    ENGINE_RECORD(DemoUnlockTeam) { FIELD(_unlockTeams); }

public:
    struct UnlockTeam {
        /// Games in any rooms, games in the named rooms, or the named rooms being open themselves.
        enum class Mode : int32_t { Any = 0, Teams = 1, Unlocked = 2 };

        ENGINE_RECORD(UnlockTeam) {
            FIELD(UnlockMode);
            FIELD(TeamIndex);
            FIELD(TeamWinsIndex);
            FIELD(WinCount);
        }

        Mode UnlockMode = Mode::Any;
        int32_t TeamIndex = 0;               // the room that it locks
        std::vector<int32_t> TeamWinsIndex;  // the named rooms; never such that depend on this one
        int32_t WinCount = 0;                // games played, also lost ones
    };

    /// Null when there is no rule for that room.
    const UnlockTeam* FindUnlockTeam(int32_t teamIndex) const;

private:
    std::vector<UnlockTeam> _unlockTeams;
};
constexpr std::pair<const char*, DemoUnlockTeam::UnlockTeam::Mode> UnlockModeNames[] = {
    {"Any", DemoUnlockTeam::UnlockTeam::Mode::Any},
    {"Teams", DemoUnlockTeam::UnlockTeam::Mode::Teams},
    {"Unlocked", DemoUnlockTeam::UnlockTeam::Mode::Unlocked}};
constexpr auto& NamesOf(DemoUnlockTeam::UnlockTeam::Mode) {
    return UnlockModeNames;
}

/// Counts the battles that a player fights in each room, on this device.
class UserProgression : public IModule {
public:
    struct UnlockState {
        bool IsOpen = true;
        const DemoUnlockTeam::UnlockTeam* Rule = nullptr;  // that keeps it locked
        int32_t Progression = 0;                           // how much of it is done
    };

    static int32_t GetPlayedBattles(int32_t teamIndex);
    static int32_t GetPlayedWinBattles(int32_t teamIndex);
    static UnlockState IsTeamUnlocked(int32_t teamIndex);
    /// The next battles to end count for that room.
    void OnStartMatch(int32_t teamIndex) { _currentTeamIndex = teamIndex; }

    void OnCreate() override {}
    void Dispose() override;
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override;

private:
    int32_t _currentTeamIndex = 0;
    Engine::Subscription _endListener, _userListener;
};

}  // namespace Ostrels
