#pragma once
#include <chrono>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "client/api/services/MatchServices.h"
#include "client/match/room/BattleRoomPhase.h"

namespace Ostrels {

class SocketIOResponse;

struct MatchmakingStartData {
    std::string TeamId;
    std::string Code;  // players with the same code meet; empty for the public queue
};

enum class MatchmakingStep {
    Idle = 0,
    StartSearch = 1,  // the request to queue is on its way
    Searching = 2,
    CancelingSearch = 3,
    MatchFound = 4,
    ConnectToRealtimeRegion = 5
};

/// Looks for an opponent and joins the room of the match. When it ends without a match, the room goes back to the
/// choice of a team, with the reason.
class MatchmakingState : public SteppedPhase<MatchmakingStep> {
public:
    using State = MatchmakingStep;
    using Clock = std::chrono::system_clock;

    explicit MatchmakingState(BattleRoom& room);

    /// A match that is found meanwhile is played all the same. Whoever turns out not to wait at all hears of it only if
    /// wanted.
    void CancelSearch(bool showErrorOnUserIsNotInQueue);

    const MatchmakingStartData& StartData() const { return _startData; }
    Clock::time_point QueueStartTime() const { return _queueStartTime; }
    /// The code of this search, or one to offer for the next private match.
    const std::string& UniqueCode() const { return _uniqueCode; }
    /// Until when the match must be accepted; matches begin without asking, so there is none.
    std::optional<Clock::time_point> AcceptEventData() const { return std::nullopt; }

    void OnEnterState(RoomState* previous, const std::any& data) override;
    void OnExitState(RoomState& next) override;
    void OnUpdate() override;
    void Dispose() override { _search.reset(); }
    void OnDisconnected(DisconnectCause cause, const std::string& message, bool fatalError) override;

private:
    using Answer = BackendService::Handle<bool>;

    bool IsWaiting() const;
    bool IsPrivate() const { return !_startData.Code.empty(); }
    /// Calls back while this search lasts; answers to an earlier one are of no interest any more.
    template <class Callback>
    auto DuringSearch(Callback callback) {
        return [search = std::weak_ptr(_search), callback](const auto&... arguments) {
            if (!search.expired()) callback(arguments...);
        };
    }
    void Listen(const Answer& request, void (MatchmakingState::*onDone)(),
                void (MatchmakingState::*onError)(const std::string& code));

    void QueueMatch();
    void OnQueued();
    void OnQueueError(const std::string& code);
    void OnCancelled();
    void OnCancelError(const std::string& code);
    void CheckUserInMatch(std::string remark, std::function<void()> onNotFound);
    void WatchTimeout();
    void OnMatchFound(const SocketIOResponse& response);
    void TakeMatch(std::shared_ptr<const BattleSetup> match);
    void OnSocketDisconnect();
    void End(const StateInfo& info);
    void Fail(const char* errorKey);

    MatchmakingStartData _startData;
    std::shared_ptr<bool> _search;  // exists while a search lasts
    Clock::time_point _queueStartTime;
    std::string _uniqueCode;
    float _matchFoundDuration = 0;  // seconds left until the room is joined
    bool _checkingUserInMatch = false;
    float _checkUserInMatchCooldown = 0;  // seconds
    bool _cancelShowsError = false;
    Engine::Subscription _matchFoundListener, _socketListener, _connectListener;
};

namespace MatchmakingCodeGenerator {
/// "OST" and five letters or digits.
std::string GenerateCode();
}  // namespace MatchmakingCodeGenerator

}  // namespace Ostrels
