#pragma once
#include <map>
#include <memory>
#include <string>

#include "client/api/services/MatchServices.h"
#include "client/match/room/BaseRoom.h"

namespace Ostrels {

struct MatchToJoin;

/// Takes the player from the choice of a queue to the end of a match, and back into a match that was lost. Its states
/// are in RoomPhases.h, MatchmakingState.h and TestRooms.h; screens follow them by OnChangeState of the room and of the
/// states.
class BattleRoom : public BaseRoom {
public:
    using QueueType = MatchmakingService::QueueType;

    /// The server's match has gone another way than ours.
    Engine::Event<> OnChecksumErrorEvent;

    BattleRoom();

    /// From the menu only. The next step is SelectTeamState::SelectTeam.
    void Start(QueueType queueType);
    /// Into a match that was running when the game started; false for one that can't be joined.
    bool StartRejoin(const BattleSetup& setup);
    /// Before a search has begun, and while nothing is searched for. It takes effect with the next update.
    void Stop();

    // For trying things out: a match without the backend, and two bots to watch.
    void StartTestMatchmaking(const MatchToJoin& match);
    void StartTestSpectator();

    QueueType Queue() const { return _queueType; }
    /// The match that is played or about to be; null while idle.
    const std::shared_ptr<const Ostrels::BattleSetup>& BattleSetup() const { return _setup; }
    /// Null, or what is no description of a match, changes nothing.
    void SetBattleSetup(std::shared_ptr<const Ostrels::BattleSetup> setup);
    void SetBattleSetup(const std::string& json);
    void ForgetMatch();
    /// Empty without a connection.
    std::string LocalUserId() const;

    /// The checksums of another run say nothing about the next one.
    void ForgetChecksums() { _checksums.clear(); }
    void EndStartRejoin() { _isRejoinOnInitialization = false; }

    bool JoinRoom() override;
    void OnCreate() override;
    void Dispose() override;
    void ModuleUpdate(float deltaTime) override;
    void OnEvent(const RealtimeEvent& event) override;

protected:
    bool IsActive() const override;
    void JoinRoomSuccess(bool created) override;

private:
    void Cancel();
    void ValidateChecksum(const RealtimeEvent& event);

    std::shared_ptr<const Ostrels::BattleSetup> _setup;
    QueueType _queueType = QueueType::None;
    bool _cancel = false;
    bool _isRejoinOnInitialization = false;
    std::map<int32_t, uint64_t> _checksums;  // of verified frames, as the match here has them
    Engine::Subscription _checksumListener, _stateListener;
};

}  // namespace Ostrels
