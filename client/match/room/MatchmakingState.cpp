#include "client/match/room/MatchmakingState.h"

#include <random>

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/api/sources/SocketModule.h"
#include "client/match/room/BattleRoom.h"
#include "client/match/room/RoomPhases.h"
#include "client/state/gamedata/GameDataModule.h"
#include "client/state/user/User.h"
#include "client/state/user/UserInfo.h"

namespace Ostrels {
namespace {

constexpr float MatchFoundSeconds = 1.5f;

// What the backend says.
constexpr const char* CannotPlay = "TSK_1030";
constexpr const char* WaitsAlready = "TSK_1031";
constexpr const char* HasOtherGameData = "TSK_1032";
constexpr const char* CannotLeave = "TSK_1036";
constexpr const char* BadCode = "TSK_1040";
constexpr const char* NotInPrivateMatch = "TSK_1041";
constexpr const char* CodeTaken = "TSK_1042";
constexpr const char* WaitsInPrivateMatch = "TSK_1043";
constexpr const char* NotInQueue = "User is not in queue";

struct Timings {
    std::chrono::seconds Timeout{200};
    float Cooldown = 15;  // seconds
};

Timings GetTimings() {
    const SimServerItemData* times = GameCore::GameData()->SimServer()->Find("default");
    if (!times) return {};
    return {std::chrono::seconds(times->MatchmakingTimeout), static_cast<float>(times->MatchmakingTimeoutCooldown)};
}

}  // namespace

std::string MatchmakingCodeGenerator::GenerateCode() {
    constexpr std::string_view characters = "ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789";
    static std::mt19937 random{std::random_device()()};
    std::uniform_int_distribution<size_t> index(0, characters.size() - 1);
    std::string code = "OST";
    for (int i = 0; i < 5; ++i) code += characters[index(random)];
    return code;
}

MatchmakingState::MatchmakingState(BattleRoom& room)
    : SteppedPhase(room,
                   {"Idle", "StartSearch", "Searching", "CancelingSearch", "MatchFound", "ConnectToRealtimeRegion"}),
      _uniqueCode(MatchmakingCodeGenerator::GenerateCode()) {}

void MatchmakingState::OnEnterState(RoomState*, const std::any& data) {
    SocketModule& socket = *GameCore::Socket();
    _matchFoundListener =
        socket.Events().OnMatchFound.Subscribe([this](const SocketIOResponse& response) { OnMatchFound(response); });
    _socketListener = socket.OnDisconnect.Subscribe([this](const std::string&) { OnSocketDisconnect(); });
    // Without it nobody tells of the match, which may have been found by the time it is there.
    _connectListener = socket.Events().OnConnect.Subscribe([this] {
        if (IsWaiting()) CheckUserInMatch("OnConnected", [] {});
    });
    socket.Reconnect();
    if (CurrentState() != State::Idle) return;
    const auto* start = std::any_cast<MatchmakingStartData>(&data);
    if (!start) {
        return Logger::LogError(std::string("Room name is null or is invalid data type ") + data.type().name() +
                                " for MatchmakingState");
    }
    _startData = *start;
    if (IsPrivate()) _uniqueCode = _startData.Code;
    _search = std::make_shared<bool>();
    _queueStartTime = Clock::now();
    ChangeState(State::StartSearch);
    QueueMatch();
}

void MatchmakingState::OnExitState(RoomState&) {
    _matchFoundListener.Disconnect();
    _socketListener.Disconnect();
    _connectListener.Disconnect();
    ResetState();
    _search.reset();
    _checkingUserInMatch = false;
}

void MatchmakingState::OnDisconnected(DisconnectCause, const std::string& message, bool fatalError) {
    if (fatalError) _battleRoom.ChangeState<SelectTeamState>(Disconnected(message));
}

bool MatchmakingState::IsWaiting() const {
    return CurrentState() == State::StartSearch || CurrentState() == State::Searching ||
           CurrentState() == State::CancelingSearch;
}

void MatchmakingState::End(const StateInfo& info) {
    ChangeState(State::Idle, info);
    _battleRoom.ChangeState<SelectTeamState>(info);
}

void MatchmakingState::Fail(const char* errorKey) {
    End({LocalizationKeys::GetErrorTranslation(errorKey)});
}

// --- The queue

void MatchmakingState::Listen(const Answer& request, void (MatchmakingState::*onDone)(),
                              void (MatchmakingState::*onError)(const std::string& code)) {
    request->OnComplete.Add(DuringSearch([this, onDone](const RequestHandle<bool>& answer) {
        if (answer.Result) (this->*onDone)();
    }));
    request->OnError.Add(DuringSearch(
        [this, onError](const ResponseHandle& answer) { (this->*onError)(BackendService::ErrorCodeOf(answer)); }));
}

void MatchmakingState::QueueMatch() {
    Listen(IsPrivate() ? MatchmakingService::QueuePrivateMatch(_startData.TeamId, _startData.Code)
                       : MatchmakingService::QueueMatch(_battleRoom.Queue(), _startData.TeamId),
           &MatchmakingState::OnQueued, &MatchmakingState::OnQueueError);
}

void MatchmakingState::OnQueued() {
    const bool isCancelled = CurrentState() == State::CancelingSearch;
    if (!isCancelled && CurrentState() != State::StartSearch) return;
    ChangeState(State::Searching);
    if (isCancelled) CancelSearch(false);
}

void MatchmakingState::OnQueueError(const std::string& code) {
    if (code == WaitsAlready || (IsPrivate() && code == WaitsInPrivateMatch)) return OnQueued();
    if (code == HasOtherGameData) return Fail("matchmaking_new_gamedata");
    if (code == CannotPlay) return Fail("matchmaking_team");
    if (IsPrivate() && code == CodeTaken) return Fail("matchmaking_code_taken");
    if (IsPrivate() && code == BadCode) return Fail("matchmaking_code");
    if (CurrentState() == State::StartSearch || CurrentState() == State::CancelingSearch) Fail("matchmaking_error");
}

void MatchmakingState::CancelSearch(bool showErrorOnUserIsNotInQueue) {
    const State before = CurrentState();
    if (before != State::Searching && before != State::StartSearch) return;
    _cancelShowsError = showErrorOnUserIsNotInQueue;
    ChangeState(State::CancelingSearch);
    if (before == State::StartSearch) return;  // it can be cancelled once it is queued
    Listen(
        IsPrivate() ? MatchmakingService::CancelPrivateMatch(_startData.Code) : MatchmakingService::CancelQueueMatch(),
        &MatchmakingState::OnCancelled, &MatchmakingState::OnCancelError);
}

void MatchmakingState::OnCancelled() {
    if (CurrentState() == State::CancelingSearch) End({});
}

void MatchmakingState::OnCancelError(const std::string& code) {
    // Without the socket nobody would tell of a match. One that has been found needs it no longer.
    if (IsWaiting() && !GameCore::Socket()->Connected()) return End({"Disconnected from matchmaking"});
    if (CurrentState() != State::CancelingSearch) return;
    if (!IsPrivate() && code == CannotLeave) return Fail("matchmaking_error");
    if (code != (IsPrivate() ? NotInPrivateMatch : NotInQueue)) return ChangeState(State::Searching);
    CheckUserInMatch("CancelSearch", [this] { End({_cancelShowsError ? "Disconnected from matchmaking" : ""}); });
}

// --- The match

void MatchmakingState::CheckUserInMatch(std::string remark, std::function<void()> onNotFound) {
    MatchService::GetLastMatch()->OnComplete.Add(DuringSearch(
        [this, remark = std::move(remark), onNotFound = std::move(onNotFound)](const RequestHandle<BattleSetup>& last) {
            if (!IsWaiting()) return;
            if (last.HasError() || !last.Result.CanCreateOrJoinToBattle()) return onNotFound();
            Logger::Log("User connected to match via " + remark);
            TakeMatch(std::make_shared<const BattleSetup>(last.Result));
        }));
}

void MatchmakingState::OnSocketDisconnect() {
    if (CurrentState() == State::Searching) CheckUserInMatch("OnDisconnected", [this] { CancelSearch(true); });
}

void MatchmakingState::OnMatchFound(const SocketIOResponse& response) {
    if (CurrentState() == State::Idle) return;
    if (response.Count() == 0 || !response.Arguments().Children()[0].IsObject()) {
        Logger::LogError("Match found response is invalid");
        return End({"Matchmaking Error"});
    }
    TakeMatch(std::make_shared<const BattleSetup>(response.GetValue<BattleSetup>()));
}

void MatchmakingState::TakeMatch(std::shared_ptr<const BattleSetup> match) {
    if (!IsWaiting()) return;
    _uniqueCode = MatchmakingCodeGenerator::GenerateCode();
    _matchFoundDuration = MatchFoundSeconds;
    _battleRoom.SetBattleSetup(std::move(match));
    ChangeState(State::MatchFound);
}

void MatchmakingState::OnUpdate() {
    if (CurrentState() == State::Searching) {
        WatchTimeout();
    } else if (CurrentState() == State::MatchFound) {
        if (_matchFoundDuration > 0) {
            _matchFoundDuration -= Core::Time()->DeltaTime();
            return;
        }
        Connect(GameCore::User()->Info().Id());
        ChangeState(State::ConnectToRealtimeRegion);
    } else if (CurrentState() == State::ConnectToRealtimeRegion && WaitUntilConnected()) {
        if (!_battleRoom.JoinRoom()) GiveUp("Failed to join or create room");
    }
}

/// The message about a match may have been lost.
void MatchmakingState::WatchTimeout() {
    if (_checkingUserInMatch) return;
    const Timings timings = GetTimings();
    if (Clock::now() - _queueStartTime > timings.Timeout && _checkUserInMatchCooldown <= 0) {
        Logger::Log("Matchmaking timeout, checking if user is in a match");
        _checkUserInMatchCooldown = timings.Cooldown;
        _checkingUserInMatch = true;
        CheckUserInMatch("InternalOnUpdate", [this] { _checkingUserInMatch = false; });
        return;
    }
    _checkUserInMatchCooldown -= Core::Time()->DeltaTime();
}

}  // namespace Ostrels
