#include "client/match/room/RoomPhases.h"

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/match/realtime/RealtimeModule.h"
#include "client/match/room/BattleRoom.h"
#include "client/match/room/MatchmakingState.h"
#include "client/match/session/BattleSimulation.h"
#include "client/match/session/LocalBattleController.h"
#include "client/state/session/InitialState.h"
#include "client/state/user/User.h"
#include "client/state/user/UserInfo.h"
#include "framework/ui/loading/LoadingScreenManager.h"

namespace Ostrels {
namespace {

using QueueType = BattleRoom::QueueType;

// A match that keeps going out of step will not get better.
constexpr int MostChecksumErrors = 3;
constexpr size_t TeamSize = 4;

void TellServer(const BattleRoom& room, const char* state) {
    if (const auto& client = room.Client()->Client()) client->SetRoomProperties({{"state", state}});
}

}  // namespace

// --- IdleState

void IdleState::OnEnterState(RoomState*, const std::any&) {
    _battleRoom.ForgetMatch();
    _battleRoom.Client()->Disconnect(DisconnectCause::DisconnectByServerLogic);
}

// --- SelectTeamState

void SelectTeamState::OnEnterState(RoomState*, const std::any&) {
    _battleRoom.Client()->Disconnect(DisconnectCause::DisconnectByClientLogic);
    ChangeState(State::SelectingTeam);
}

void SelectTeamState::SelectTeam(const std::string& teamId) {
    switch (_battleRoom.Queue()) {
        case QueueType::QuickPlay:
        case QueueType::Ranked:
            return _battleRoom.ChangeState<MatchmakingState>(MatchmakingStartData{teamId, ""}, false, {});
        case QueueType::Private:
            return _battleRoom.ChangeState<PrivateMatchmakingState>(teamId, false, {});
        case QueueType::Practice: {
            const bool hasStarted = Core::GetModule<LocalBattleController>()->StartPracticeBattle(teamId, false);
            return _battleRoom.ChangeState<IdleState>(
                {hasStarted ? "" : LocalizationKeys::GetErrorTranslation("error_failed_start_practice")});
        }
        default:
            return;
    }
}

void SelectTeamState::OnDisconnected(DisconnectCause, const std::string& message, bool fatalError) {
    if (fatalError) _battleRoom.ChangeState<SelectTeamState>(true, Disconnected(message));
}

// --- PrivateMatchmakingState

void PrivateMatchmakingState::OnEnterState(RoomState*, const std::any& data) {
    const auto* teamId = std::any_cast<std::string>(&data);
    _teamId = teamId ? *teamId : "";
    ChangeState(State::SelectingCode);
}

void PrivateMatchmakingState::SelectCode(const std::string& code) {
    _battleRoom.ChangeState<MatchmakingState>(MatchmakingStartData{_teamId, code}, false, {});
}

void PrivateMatchmakingState::Exit() {
    _battleRoom.ChangeState<SelectTeamState>();
}

void PrivateMatchmakingState::OnDisconnected(DisconnectCause, const std::string& message, bool fatalError) {
    if (fatalError) _battleRoom.ChangeState<SelectTeamState>(true, Disconnected(message));
}

// --- SelectMonstersState

void SelectMonstersState::OnEnterState(RoomState*, const std::any&) {
    _sendConfirm = _isJoining = false;
    if (!_battleRoom.BattleSetup()) {
        Logger::LogError("There is no match to pick creatures for");
        return _battleRoom.ChangeState<IdleState>();
    }
    ChangeState(State::SelectMonsterTeam);
}

bool SelectMonstersState::CanSendConfirmTeam(const std::vector<int32_t>& teamOrder) const {
    return CurrentState() == State::SelectMonsterTeam && _battleRoom.BattleSetup() && teamOrder.size() == TeamSize;
}

bool SelectMonstersState::SendConfirm(const std::vector<int32_t>& teamOrder) {
    if (CanSendConfirmTeam(teamOrder)) {
        _teamOrder = teamOrder;
        _sendConfirm = true;
        return true;
    }
    Logger::Log("Can't send confirm, " + (_battleRoom.BattleSetup()
                                              ? "invalid state " + std::to_string(static_cast<int>(CurrentState()))
                                              : std::string("room data is null")));
    return false;
}

void SelectMonstersState::OnUpdate() {
    if (std::exchange(_sendConfirm, false)) Send();
    if (CurrentState() != State::WaitingJoinRoom || _isJoining || !WaitUntilConnected()) return;
    _isJoining = true;
    if (!_battleRoom.JoinRoom()) GiveUp("Failed to join or create room");
}

void SelectMonstersState::Send() {
    const std::string userId = GameCore::User()->Info().Id();
    const auto match = std::make_shared<BattleSetup>(*_battleRoom.BattleSetup());
    for (BattleSetup::SimTeam& team : match->Teams) {
        for (BattleSetup::SimUser& user : team.Users)
            if (user.Id == userId) user.MonsterOrder = _teamOrder;
    }
    _battleRoom.SetBattleSetup(match);
    Connect(userId);
    ChangeState(State::WaitingJoinRoom);
}

void SelectMonstersState::OnDisconnected(DisconnectCause, const std::string& message, bool fatalError) {
    if (fatalError) _battleRoom.ChangeState<SelectTeamState>(Disconnected(message));
}

// --- BattleRoomState

void BattleRoomState::OnEnterState(RoomState* previous, const std::any&) {
    if (previous != this) _checksumErrors = 0;
    BattleSimulation& battle = *GameCore::BattleSimulation();
    _listeners.push_back(battle.OnFailStartGame.Subscribe([this](const std::string& message) { Leave(message); }));
    _listeners.push_back(battle.OnChecksumErrorEvent.Subscribe([this] { OnChecksumError(); }));
    _listeners.push_back(_battleRoom.OnChecksumErrorEvent.Subscribe([this] { OnChecksumError(); }));
    _listeners.push_back(
        battle.OnGameEnd.Subscribe([this](const EventOnGameEnd&) { _battleRoom.ChangeState<BattleEndState>(); }));
    if (!_battleRoom.BattleSetup()) {
        Logger::LogError("The battle room has no match to play");
        return _battleRoom.ChangeState<IdleState>();
    }
    ChangeState(State::Battle);
    TellServer(_battleRoom, "battle");
    _battleRoom.ForgetChecksums();
    battle.StartBattle(BattleSimulation::BattleMode::Online, false, _battleRoom.BattleSetup(),
                       _battleRoom.LocalUserId());
}

void BattleRoomState::OnExitState(RoomState&) {
    _listeners.clear();
    ResetState();
}

void BattleRoomState::OnChecksumError() {
    if (!_battleRoom.IsConnected()) return;  // on the way out already
    Leave(++_checksumErrors > MostChecksumErrors ? "The match can't be kept in step" : "Checksum error");
}

void BattleRoomState::Leave(const std::string& message) {
    _battleRoom.Client()->LeaveRoom(true, false);
    GiveUp(message);
}

void BattleRoomState::OnDisconnected(DisconnectCause, const std::string& message, bool fatalError) {
    if (!fatalError && CurrentState() == State::Battle) return GameCore::BattleSimulation()->OnDisconnect();
    const StateInfo info = Disconnected(message);
    GameCore::BattleSimulation()->Exit();
    _battleRoom.ChangeState<IdleState>(info);
}

// --- BattleEndState

void BattleEndState::OnEnterState(RoomState*, const std::any&) {
    _exitListener = GameCore::BattleSimulation()->OnBattleExit.Subscribe([this] {
        if (_battleRoom.IsConnected()) _battleRoom.Client()->LeaveRoom(true, false);
        _battleRoom.ChangeState<IdleState>();
    });
    TellServer(_battleRoom, "battle_end");
}

// --- JoinMatchState

void JoinMatchState::OnEnterState(RoomState*, const std::any& data) {
    if (CurrentState() != State::Idle) return;
    const auto* match = std::any_cast<MatchToJoin>(&data);
    if (!match || !match->Setup) return _battleRoom.ChangeState<IdleState>();
    _rejoin = match->Rejoin;
    _battleRoom.SetBattleSetup(match->Setup);
    Connect(match->LocalUserId);
    ChangeState(State::ConnectToRealtimeRegion);
}

void JoinMatchState::OnUpdate() {
    if (CurrentState() == State::Idle || !WaitUntilConnected() || CurrentState() != State::ConnectToRealtimeRegion)
        return;
    ChangeState(State::WaitingJoinRoom);
    if (_rejoin) return _battleRoom.Rejoin();
    if (!_battleRoom.JoinRoom()) GiveUp("Failed to join or create room");
}

// --- InitializationRejoinState

void InitializationRejoinState::OnEnterState(RoomState* previous, const std::any& data) {
    Core::LoadingScreen()->AddLoadingObject(this);
    JoinMatchState::OnEnterState(previous, data);
}

void InitializationRejoinState::OnExitState(RoomState& next) {
    Core::LoadingScreen()->RemoveLoadingObject(this, 0);
    _battleRoom.EndStartRejoin();
    JoinMatchState::OnExitState(next);
}

void InitializationRejoinState::OnDisconnected(DisconnectCause, const std::string& message, bool fatalError) {
    if (!fatalError) return;
    const StateInfo info = Disconnected(message, "Can't rejoin to battle");
    if (GameCore::InitialState()->LoadMainMenu()) _battleRoom.ChangeState<IdleState>(info);
}

}  // namespace Ostrels
