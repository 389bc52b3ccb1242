/*
 * Counts played and won battles per room in the device's preferences and works out from them which
 * rooms are open. When a battle ends, the handler from OnDependenciesReady adds to the counters of
 * the room last given to OnStartMatch, so that call has to come before the end of the battle. The
 * static readers build the same key names as the writer, and IsTeamUnlocked compares their sums
 * with the configured rule.
 */
#include "client/menu/matchmaking/UserProgression.h"

#include <algorithm>
#include <numeric>

#include "client/GameCore.h"
#include "client/battle/assets/BattleRooms.h"
#include "client/match/session/BattleSimulation.h"
#include "client/state/session/OnlineSession.h"
#include "client/state/user/User.h"
#include "client/state/user/UserInfo.h"
#include "engine/world/World.h"
#include "framework/services/ConfigurationsManager.h"

namespace Ostrels {
namespace {

constexpr const char* PlayedKey = "team_";
constexpr const char* WonKey = "team_win_";
constexpr const char* OwnerKey = "team_owner";

/// The first player of a device has the plain names.
std::string NameOf(const char* key, int32_t teamIndex) {
    const std::string owner = Core::World()->Preferences.GetString(OwnerKey);
    // With no user at hand the owner stands in, which leads to the plain names.
    const std::string player = GameCore::User() ? GameCore::User()->Info().Id() : owner;
    // For room 2 the owner's key is "team_2", while a player with the id "abc" gets "team_abc_2".
    return key + (owner.empty() || player == owner ? "" : player + "_") + std::to_string(teamIndex);
}

int32_t Read(const char* key, int32_t teamIndex) {
    return Core::World()->Preferences.GetInt(NameOf(key, teamIndex));
}
void CountOneMore(const char* key, int32_t teamIndex) {
    // Does not save; the handler saves once after both counters.
    Core::World()->Preferences.SetInt(NameOf(key, teamIndex), Read(key, teamIndex) + 1);
}

void RememberFirstPlayer() {
    Engine::Preferences& store = Core::World()->Preferences;
    // The owner is written once and never replaced, and not before a login. A changed owner would
    // make the plain counters belong to someone else.
    if (store.Has(OwnerKey) || !GameCore::OnlineSession()->IsUserLogged()) return;
    store.SetString(OwnerKey, GameCore::User()->Info().Id());
    store.Save();
}

int32_t CountPlayed(std::span<const int32_t> rooms) {
    // Adds up games played, not won. A room that is listed twice counts twice.
    return std::accumulate(rooms.begin(), rooms.end(), 0,
                           [](int32_t sum, int32_t room) { return sum + UserProgression::GetPlayedBattles(room); });
}

}  // namespace

const DemoUnlockTeam::UnlockTeam* DemoUnlockTeam::FindUnlockTeam(int32_t teamIndex) const {
    const auto found = std::ranges::find(_unlockTeams, teamIndex, &UnlockTeam::TeamIndex);
    // Points into the list, so it is valid only while this configuration object lives.
    return found == _unlockTeams.end() ? nullptr : &*found;
}

int32_t UserProgression::GetPlayedBattles(int32_t teamIndex) {
    return Read(PlayedKey, teamIndex);
}
int32_t UserProgression::GetPlayedWinBattles(int32_t teamIndex) {
    return Read(WonKey, teamIndex);
}

UserProgression::UnlockState UserProgression::IsTeamUnlocked(int32_t teamIndex) {
    std::shared_ptr<const DemoUnlockTeam> rules;
    std::shared_ptr<const BattleRoomScriptable> rooms;
    // The default state is open, so a missing configuration locks nothing.
    if (!Core::Configurations()->TryGetConfiguration(rules) || !Core::Configurations()->TryGetConfiguration(rooms))
        return {};
    const DemoUnlockTeam::UnlockTeam* const rule = rules->FindUnlockTeam(teamIndex);
    if (!rule) return {};
    using Mode = DemoUnlockTeam::UnlockTeam::Mode;
    int32_t done = 0;
    auto needed = rule->WinCount;
    if (rule->UnlockMode == Mode::Any) {
        std::vector<int32_t> all(rooms->RoomCount());
        std::iota(all.begin(), all.end(), 0);
        done = CountPlayed(all);
    } else if (rule->UnlockMode == Mode::Teams) {
        done = CountPlayed(rule->TeamWinsIndex);
    } else {
        // WinCount plays no part in this mode. With two rooms named and one of them open, 1 of 2
        // is done and the room stays locked.
        needed = static_cast<int32_t>(rule->TeamWinsIndex.size());
        done = static_cast<int32_t>(
            std::ranges::count_if(rule->TeamWinsIndex, [](int32_t room) { return IsTeamUnlocked(room).IsOpen; }));
    }
    // A target of 0 is met at once, so such a rule leaves the room open.
    if (done >= needed) return {};
    return {false, rule, done};
}

std::vector<ModuleType> UserProgression::GetDependencies() {
    // OnDependenciesReady dereferences both, so they have to be ready first.
    return {typeid(BattleSimulation), typeid(User)};
}

void UserProgression::Dispose() {
    // The battle handler holds this module's pointer and must not be called after it is gone.
    _endListener.Disconnect();
    _userListener.Disconnect();
}

void UserProgression::OnDependenciesReady() {
    // Covers a player who is logged in already; the subscription below covers one who comes later.
    RememberFirstPlayer();
    _userListener = GameCore::User()->OnInitialized.Subscribe([](User&) { RememberFirstPlayer(); });
    BattleSimulation& battle = *GameCore::BattleSimulation();
    _endListener = battle.OnGameEnd.Subscribe([this, &battle](const EventOnGameEnd& end) {
        // A battle that was given up counts neither as played nor as won.
        if (end.Surrender) return;
        CountOneMore(PlayedKey, _currentTeamIndex);
        // A defeat still adds to the played count; a win needs team 0 as the winner and a local
        // battle.
        if (end.WinnerTeam == 0 && battle.Mode() == BattleSimulation::BattleMode::Local)
            CountOneMore(WonKey, _currentTeamIndex);
        Core::World()->Preferences.Save();
    });
}

}  // namespace Ostrels
