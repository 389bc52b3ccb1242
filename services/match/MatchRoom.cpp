#include "services/match/MatchRoom.h"

#include <random>

#include "simulation/rules/battlefield/SimFrame.h"

namespace Ostrels::Online {

using Common::JsonNode;
using RoomProtocol::Message;

namespace {

constexpr int TicksPerSecond = 60;
constexpr int ConfirmInterval = 6;        // ticks, while nobody waits for a confirmation
constexpr int MaxTicksAtOnce = 60;        // a server that is further behind lets the match wait
constexpr int TicksAheadOfPlayers = 600;  // without a clock
constexpr int TicksAtOnceAlone = 600;     // when everybody has left for good
constexpr int LastTick = LongestMatchSeconds * TicksPerSecond;
constexpr int StateInterval = 600;  // ticks between the states kept for those who come after the end
constexpr int TicksAfterEnd = 2 * TicksPerSecond;
constexpr auto TimeAfterEnd = std::chrono::minutes(5);
constexpr auto ChecksumPatience = std::chrono::seconds(2);
// Who makes the room may not have it closed before the others could come.
constexpr auto MinEmptyTtl = std::chrono::milliseconds(30'000);
constexpr auto MaxEmptyTtl = std::chrono::milliseconds(600'000);
constexpr size_t MaxProperties = 16;
constexpr size_t MaxPropertyLength = 256;

std::shared_ptr<const BattleSetup> MakeSetup(const Match& match, const GameData& gameData) {
    const auto setup = std::make_shared<BattleSetup>();
    setup->Deserialize(match.Descriptor);
    setup->RoomId = match.RoomId;
    if (setup->Stages.empty()) setup->SetStages(gameData);
    if (setup->Scene.empty()) setup->SetRandomScene(gameData);
    return setup;
}

}  // namespace

void RoomPeer::Send(Message kind, const JsonNode& data) {
    const std::string text = data.ToText();
    Send(kind, std::span(reinterpret_cast<const uint8_t*>(text.data()), text.size()));
}

MatchRoom::MatchRoom(MatchTable& table, const BattleContent& content, const Match& match, const JsonNode& request)
    : _table(table), _content(content), _setup(MakeSetup(match, content.GameData())), _humans(match.Players) {
    if (const JsonNode* properties = request.Find("properties")) SetProperties(*properties);
    _emptyTtl = std::clamp(std::chrono::milliseconds(request.GetInt("emptyRoomTtl")), MinEmptyTtl, MaxEmptyTtl);
}

MatchRoom::~MatchRoom() {
    for (const Member& member : _members)
        if (member.Peer) member.Peer->Room = nullptr;
}

// --- Who is there ---

const MatchRoom::Member* MatchRoom::FindMember(const std::string& user) const {
    const auto found = std::find_if(_members.begin(), _members.end(), [&](const Member& m) { return m.User == user; });
    return found == _members.end() ? nullptr : &*found;
}

JsonNode MatchRoom::Describe(const Member& member) {
    JsonNode node;
    node.Add("actor", member.Actor);
    node.Add("user", member.User);
    node.Add("nickname", member.Nickname);
    node.Add("inactive", member.Peer == nullptr);
    return node;
}

void MatchRoom::TellOthers(const RoomPeer& peer, Message kind, const JsonNode& data) {
    for (const Member& member : _members)
        if (member.Peer && member.Peer != &peer) member.Peer->Send(kind, data);
}

void MatchRoom::Enter(RoomPeer& peer, bool created) {
    auto* member = const_cast<Member*>(FindMember(peer.User));
    if (!member) member = &_members.emplace_back(Member{++_lastActor, peer.User, {}, nullptr});
    member->Peer = &peer;
    member->Nickname = peer.Nickname;
    peer.Room = this;
    peer.WantsMatch = peer.IsInMatch = false;
    peer.Slots.clear();
    for (size_t slot = 0; slot < _humans.size(); ++slot)
        if (_humans[slot] == peer.User) peer.Slots.push_back(static_cast<int>(slot));

    JsonNode entered;
    entered.Add("room", Name());
    entered.Add("created", created);
    entered.Add("you", member->Actor);
    JsonNode& properties = entered.Add("properties", JsonNode(JsonNode::Kind::Object));
    for (const auto& [key, value] : _properties) properties.Add(key, value);
    JsonNode& players = entered.Add("players", JsonNode(JsonNode::Kind::Array));
    for (const Member& other : _members) players.Append(Describe(other));
    peer.Send(Message::Entered, entered);
    TellOthers(peer, Message::PlayerEntered, Describe(*member));
}

void MatchRoom::Leave(RoomPeer& peer, bool becomeInactive) {
    peer.Room = nullptr;
    peer.WantsMatch = peer.IsInMatch = false;
    auto* member = const_cast<Member*>(FindMember(peer.User));
    if (!member || member->Peer != &peer) return;
    member->Peer = nullptr;
    JsonNode left = Describe(*member);
    left.Set("inactive", becomeInactive);
    // Players keep their place either way: the match goes on.
    if (!becomeInactive && peer.Slots.empty())
        std::erase_if(_members, [&](const Member& other) { return &other == member; });
    TellOthers(peer, Message::PlayerLeft, left);
    _emptySince = Clock::now();
}

void MatchRoom::SetProperties(const JsonNode& changed) {
    if (!changed.IsObject()) return;
    JsonNode accepted(JsonNode::Kind::Object);
    for (size_t i = 0; i < changed.Count(); ++i) {
        const std::string& key = changed.Keys()[i];
        const std::string& value = changed.Children()[i].Text();
        if (key.size() > MaxPropertyLength || value.size() > MaxPropertyLength) continue;
        if (!_properties.contains(key) && _properties.size() >= MaxProperties) continue;
        _properties[key] = value;
        accepted.Add(key, value);
    }
    for (const Member& member : _members)
        if (member.Peer) member.Peer->Send(Message::PropertiesChanged, accepted);
}

// --- The match ---

void MatchRoom::BeginMatch() {
    _config.Seed = static_cast<int32_t>(std::random_device()());
    _config.BattleSetup = _setup;
    _config.TimelineSpeed = 2;
    SimKit::SessionSettings settings;
    settings.KeepInputs = false;
    _game =
        std::make_unique<SimKit::Session>(_content.CreateContext(_config, static_cast<int>(_humans.size())), settings);
    _game->CheckPlayerData = [this](int player, std::span<const uint8_t> data) {
        const std::optional<RuntimePlayer> record = RuntimePlayer::FromByteArray(data);
        return record && static_cast<size_t>(player) < _humans.size() && record->Id == _humans[player];
    };
    _subscriptions.push_back(_game->Notify->Subscribe<EventOnGameEnd>([this](EventOnGameEnd& end) {
        End({end.Draw ? -1 : static_cast<int>(end.WinnerTeam), false});
    }));
    _subscriptions.push_back(
        _game->Notify->Subscribe<EventOnRequestCalculateChecksum>([this](EventOnRequestCalculateChecksum& request) {
            // One tick may ask twice, with changes in between. Players keep the first answer.
            if (_checksums.empty() || _checksums.back().Frame != request.Frame)
                _checksums.push_back({request.Frame, static_cast<uint64_t>(request.Checksum), Clock::now()});
        }));
    _startedAt = Clock::now();
}

void MatchRoom::StartMatch(RoomPeer& peer) {
    peer.WantsMatch = true;
    if (_game) return Open(peer);
    if (peer.Slots.empty()) return;  // spectators wait for the first player
    BeginMatch();
    for (const Member& member : _members)
        if (member.Peer && member.Peer->WantsMatch) Open(*member.Peer);
}

void MatchRoom::Open(RoomPeer& peer) {
    if (!_hasEnded) {
        Confirm();  // so that what is confirmed next is news for everybody
        peer.Send(Message::Opening, _game->WriteOpening(peer.Slots));
        peer.Reached = _game->VerifiedFrame().Number();
    } else {
        SimKit::Session earlier(_content.CreateContext(_config, static_cast<int>(_humans.size())), {});
        if (!_earlierState.empty() && !earlier.Restore(_earlierState)) return;
        peer.Send(Message::Opening, earlier.WriteOpening(peer.Slots));
        for (const auto& message : _confirmedSince) peer.Send(Message::Confirmations, message);
    }
    peer.ChecksumsTold = _checksums.size();
    peer.IsInMatch = true;
}

void MatchRoom::ReceiveInputs(RoomPeer& peer, std::span<const uint8_t> message) {
    if (!peer.IsInMatch || _hasEnded) return;
    const auto answer = _game->ReceiveInputs(peer.Slots, message);
    if (answer == SimKit::Session::Answer::Damaged || answer == SimKit::Session::Answer::Refused)
        peer.Dismiss(RoomProtocol::ByeCause::OperationLimit, "The match refused what was sent");
}

void MatchRoom::ReceiveReached(RoomPeer& peer, std::span<const uint8_t> message) {
    int32_t tick = 0;
    if (!peer.IsInMatch || message.size() != sizeof tick) return;
    std::memcpy(&tick, message.data(), sizeof tick);
    peer.Reached = std::clamp(tick, peer.Reached, _game->VerifiedFrame().Number());
}

int MatchRoom::TicksBehindClock(Clock::time_point now) const {
    const auto passed = std::chrono::duration_cast<std::chrono::microseconds>(now - _startedAt).count();
    return static_cast<int>(passed * TicksPerSecond / 1'000'000 - _game->VerifiedFrame().Number());
}

int MatchRoom::TicksDue(Clock::time_point now, bool followsClock) const {
    const int tick = _game->VerifiedFrame().Number();
    if (_hasEnded) {
        if (tick >= _endTick + TicksAfterEnd) return 0;
        if (!followsClock) return _endTick + TicksAfterEnd - tick;
    }
    bool isEmpty = true;
    int slowest = INT32_MAX;
    for (const Member& member : _members) {
        if (!member.Peer) continue;
        isEmpty = false;
        if (member.Peer->IsInMatch) slowest = std::min(slowest, member.Peer->Reached);
    }
    if (isEmpty && now - _emptySince > _emptyTtl) return TicksAtOnceAlone;
    if (followsClock) return std::min(TicksBehindClock(now), MaxTicksAtOnce);
    if (slowest == INT32_MAX) return 0;  // somebody will come back
    return std::clamp(slowest + TicksAheadOfPlayers - tick, 0, MaxTicksAtOnce);
}

bool MatchRoom::Advance(Clock::time_point now, bool followsClock) {
    if (!_game) return false;
    const int due = TicksDue(now, followsClock);
    if (due > 0) {
        // The clock goes with the match: it waits for a server that can't keep up, and hurries when everybody has left.
        _startedAt += std::chrono::microseconds((TicksBehindClock(now) - due) * 1'000'000LL / TicksPerSecond);
        RunTicks(due);
    }
    TellChecksums(now);
    return due > 0;
}

void MatchRoom::RunTicks(int ticks) {
    for (; ticks > 0; --ticks) {
        _game->AdvanceTicks(1);
        const int tick = _game->VerifiedFrame().Number();
        if (tick % StateInterval == 0 && !_hasEnded) {
            Confirm();
            _earlierState = _game->TakeSnapshot();
            _confirmedSince.clear();
        } else if (_game->HasInputsToConfirm() || tick - _confirmedTick >= ConfirmInterval) {
            Confirm();
        }
        if (tick >= LastTick && !_hasEnded) End({-1, true});
    }
    if (_hasEnded) Confirm();
}

void MatchRoom::Confirm() {
    std::vector<uint8_t> message = _game->TakeConfirmations();
    if (message.empty()) return;
    _confirmedTick = _game->VerifiedFrame().Number();
    for (const Member& member : _members)
        if (member.Peer && member.Peer->IsInMatch) member.Peer->Send(Message::Confirmations, message);
    _confirmedSince.push_back(std::move(message));
}

// A player compares only frames that it has computed already.
void MatchRoom::TellChecksums(Clock::time_point now) {
    for (const Member& member : _members) {
        RoomPeer* peer = member.Peer;
        if (!peer || !peer->IsInMatch) continue;
        for (; peer->ChecksumsTold < _checksums.size(); ++peer->ChecksumsTold) {
            const Checksum& checksum = _checksums[peer->ChecksumsTold];
            if (peer->Reached < checksum.Frame && now - checksum.MadeAt < ChecksumPatience) break;
            JsonNode content;
            content.Add("frame", checksum.Frame);
            content.Add("checksum", std::to_string(checksum.Value));
            JsonNode event;
            event.Add("code", RoomProtocol::ChecksumEvent);
            event.Add("content", content.ToText());
            peer->Send(Message::Event, event);
        }
    }
}

void MatchRoom::End(const MatchResult& result) {
    if (std::exchange(_hasEnded, true)) return;
    _endedAt = Clock::now();
    _endTick = _game->VerifiedFrame().Number();
    _table.End(Name(), result);
}

bool MatchRoom::IsDone(Clock::time_point now) const {
    const bool isEmpty = std::none_of(_members.begin(), _members.end(), [](const Member& m) { return m.Peer; });
    if (_hasEnded) return now - _endedAt > TimeAfterEnd;
    return !_game && isEmpty && now - _emptySince > _emptyTtl;
}

}  // namespace Ostrels::Online
