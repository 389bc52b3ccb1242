/*
 * Takes part in one match through a client connection and a simulation session that follows the
 * server. Update services the client, lets a bot choose for the local slot and advances the
 * session; the client's callbacks create the session on joining the room and drop it on a
 * disconnection. The outcome, checksums and counters live outside the session, so they survive a
 * reconnection and can be compared after the match.
 */
#include "apps/matches/HeadlessPlayer.h"

#include "common/json/JsonNode.h"
#include "simulation/rules/bot/BotAsset.h"
#include "simulation/rules/turns/Commands.h"

namespace Ostrels {

namespace {

// Whole microseconds: 1'000'000 / 60 gives 16'666.
constexpr int64_t FrameTime = 1'000'000 / 60;  // microseconds of a pass, however long it took

std::string TextOf(const EventOnGameEnd& end) {
    if (end.Draw) return "draw";
    return "team " + std::to_string(end.WinnerTeam) + (end.Surrender ? " by surrender" : "");
}

}  // namespace

HeadlessPlayer::HeadlessPlayer(const BattleContent& content, RealtimeSettings settings, std::string room)
    : _content(content), _settings(std::move(settings)), _room(std::move(room)) {}

HeadlessPlayer::~HeadlessPlayer() {
    EndSession();
}

void HeadlessPlayer::Connect() {
    _client = std::make_shared<RealtimeClient>();
    _client->AddCallbackTarget(*this);
    if (!_client->Connect(_settings)) _problem = "can't connect to " + _settings.ToString();
}

void HeadlessPlayer::EndSession() {
    // The subscriptions and the connection were made from the game, so they go before it.
    _subscriptions.clear();
    _connection.reset();
    _game.reset();
}

void HeadlessPlayer::Crash() {
    EndSession();
    if (_client) _client->Drop();
    // Without a client the next Update connects again. _wasInRoom stays set, which turns that
    // visit into a rejoin.
    _client.reset();
}

bool HeadlessPlayer::Update() {
    if (!_client) Connect();
    _client->Service();
    if (!_game) return false;
    const int before = Tick();
    Think();
    _connection->Prepare();
    _game->Advance(FrameTime);
    _connection->Send();
    // Only progress of the verified tick counts as movement; callers use it to decide whether to
    // sleep.
    return Tick() != before;
}

void HeadlessPlayer::OnConnectedToMaster() {
    if (_wasInRoom)
        _client->RejoinRoom(_room);
    else
        _client->JoinOrCreateRoom({.RoomName = _room, .PlayerTtl = INT32_MAX, .EmptyRoomTtl = 60'000});
}

void HeadlessPlayer::OnJoinedRoom() {
    // exchange returns the old value, so the first join only sets the flag and the second makes
    // _rejoins 1.
    if (std::exchange(_wasInRoom, true)) ++_rejoins;
    Begin();
}

void HeadlessPlayer::OnJoinRoomFailed(int16_t code, const std::string& message) {
    _problem = message + " (" + std::to_string(code) + ")";
}

void HeadlessPlayer::OnDisconnected(DisconnectCause cause) {
    EndSession();
    ++_timesCut;
    // Timeouts count as cuts but not as dismissals: a timeout and a kick together give _timesCut 2
    // and _timesDismissed 1.
    if (cause != DisconnectCause::ServerTimeout && cause != DisconnectCause::ClientTimeout) ++_timesDismissed;
    if (!_client->ReconnectToMaster()) _problem = "can't reconnect";
}

void HeadlessPlayer::Begin() {
    EndSession();
    _choices.clear();
    // Each session starts without knowledge of the last one. {-1, -1} also lets Think send the
    // player data again if the verified frame has none.
    _decided = {-1, -1};
    SimKit::SessionSettings settings;
    settings.Role = SimKit::SessionRole::Follower;
    settings.PredictionWindow = 10;
    _game = std::make_unique<SimKit::Session>(_content.Factory(), settings);
    SimKit::Notifications& notify = *_game->Notify;
    _subscriptions.push_back(notify.InputPolled.Subscribe([this](SimKit::InputPoll& poll) {
        // One queued choice goes out per poll, in the bot's order. With an empty queue the poll is
        // left as it came.
        if (_choices.empty()) return;
        poll.Choice = _choices.front();
        _choices.pop_front();
    }));
    _subscriptions.push_back(notify.ChecksumFailed.Subscribe([this](SimKit::Session&) { ++_checksumErrors; }));
    _subscriptions.push_back(notify.Disconnected.Subscribe(
        [this](SimKit::Session&, const std::string& reason) { _problem = "the match ended: " + reason; }));
    _subscriptions.push_back(notify.Subscribe<EventOnGameEnd>([this](EventOnGameEnd& end) {
        _outcome = {end.Tick, TextOf(end), end.Draw ? -1 : end.WinnerTeam};
    }));
    _subscriptions.push_back(
        notify.Subscribe<EventOnRequestCalculateChecksum>([this](EventOnRequestCalculateChecksum& request) {
            // emplace keeps the first checksum of a frame; one computed again after a rejoin does
            // not replace it.
            _checksums.emplace(request.Frame, static_cast<uint64_t>(request.Checksum));
        }));
    _connection = std::make_unique<MatchConnection>(_client, *_game);
}

int HeadlessPlayer::Tick() const {
    const SimKit::Frame* frame = _game ? _game->FindFrame(true) : nullptr;
    return frame ? frame->Number() : 0;
}

bool HeadlessPlayer::IsInTurn() const {
    const SimKit::Frame* frame = _game ? _game->FindFrame(true) : nullptr;
    const BattleState* state = frame ? frame->GetSingleton<BattleState>() : nullptr;
    return state && state->Phase == BattlePhase::Executing;
}

void HeadlessPlayer::Think() {
    if (!_game->FindFrame(true) || _game->LocalPlayers().empty()) return;
    const int slot = _game->LocalPlayers().front();
    // The player data takes time to reach the verified frame, so -2 keeps later passes from
    // sending it again meanwhile.
    if (_game->VerifiedFrame().GetPlayerData(slot).empty() && _decided.first == -1) {
        _decided.first = -2;  // sent
        _game->SendPlayerData(slot, RuntimePlayer::ToByteArray({_settings.UserId}));
    }
    const BattleState* state = _game->VerifiedFrame().GetSingleton<BattleState>();
    if (!state || (state->Phase != BattlePhase::Waiting && state->Phase != BattlePhase::WaitingForPlayerSwitch)) return;
    // This comes after the check of the phase, so a wish to surrender is kept until a phase that
    // takes it, and is sent once.
    if (std::exchange(_isGivingUp, false)) _game->SendCommand(slot, std::make_unique<SurrenderCommand>());
    const std::pair now{state->Turn, static_cast<int>(state->Phase)};
    // One decision for each pair of turn and phase: Waiting and WaitingForPlayerSwitch of the same
    // turn are decided separately, and further passes in the same phase do nothing.
    if (_decided == now) return;
    _decided = now;
    _choices.clear();  // what came too late for the last turn

    // The bot needs an entity and a component of its own and writes to the frame it gets, so it
    // works on the scratch frame and not on the verified one. Only the inputs are taken from
    // there, copied into _choices.
    auto& f = static_cast<SimFrame&>(_game->ScratchFrame(true));
    for (auto [playerRef, player] : f.Each<BattlePlayer>()) {
        if (player->SimPlayerRef != SimKit::PlayerRef::FromSlot(slot)) continue;
        Bot& bot = *f.Add<Bot>(f.Create());
        SimpleBot().Update(f, playerRef, bot);
        for (const BotInput& input : f.Resolve(bot.Inputs)) _choices.push_back(input.Input);
        return;
    }
}

void HeadlessPlayer::OnEvent(const RealtimeEvent& event) {
    Common::JsonNode content;
    const auto text = event.Parameters.find(RealtimeEvent::ContentParameter);
    if (event.Code != RoomProtocol::ChecksumEvent || text == event.Parameters.end() ||
        !Common::JsonNode::TryParse(text->second, content))
        return;
    const auto own = _checksums.find(content.GetInt("frame"));
    // A frame for which this player has no checksum of its own can't be compared and counts
    // neither as compared nor as an error.
    if (own == _checksums.end()) return;
    ++_checksumsCompared;
    if (std::to_string(own->second) != content.GetText("checksum")) ++_checksumErrors;
}

}  // namespace Ostrels
