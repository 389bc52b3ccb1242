#pragma once
#include <functional>
#include <memory>

#include "client/match/room/MatchmakingState.h"
#include "client/match/room/RoomPhases.h"
#include "framework/core/modules/IModule.h"

namespace Ostrels {

class GameUINodes;

/// Opens the screens that the battle room asks for, keeps the player on them while a search must not be left, lets the
/// way back from them stop it, and shows why the room went back to idle.
class MatchmakingUIListener : public IModule {
public:
    void OnCreate() override;
    void Dispose() override { _listeners.clear(); }
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override;

private:
    void OnRoomChanged(const StateInfo& info);
    void OnSelectTeamChanged(SelectTeamStep step);
    void OnPrivateMatchmakingChanged(PrivateMatchmakingStep step);
    void OnMatchmakingChanged(MatchmakingStep step);
    void OnSelectMonstersChanged(SelectMonstersStep step);

    void Block();
    void Unblock();
    /// On the way back from the current screen, in place of what was to happen there.
    void SetGoBack(std::function<void()> action);

    std::shared_ptr<const GameUINodes> _uiNodes;
    std::vector<Engine::Subscription> _listeners;
    Engine::Subscription _goBackListener;
};

}  // namespace Ostrels
