/*
 * Works through a fixed list of misbehaviours on a player's own connection and notes which of them
 * did not lead to a disconnection. Update is meant to be called over and over beside the player's
 * own Update; it compares the player's count of cuts with the count from the last attempt to learn
 * whether that one was answered, then goes on to the next. The tricks send either well-formed
 * inputs with wrong contents or random bytes from the seeded generator.
 */
#include "apps/matches/Cheat.h"

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/write.hpp>

namespace Ostrels {

using RoomProtocol::Message;

namespace {

constexpr auto PauseBetweenTricks = std::chrono::milliseconds(10);
constexpr auto PunishmentTime = std::chrono::seconds(10);

}  // namespace

Cheat::Cheat(HeadlessPlayer& player, RealtimeSettings server, uint32_t seed)
    : _player(player), _server(std::move(server)), _random(seed) {}

// The order of the calls is the layout of the message, so no field can move without shifting those
// after it. The flag for player data is always written; size and bytes follow only when there are
// any.
void Cheat::SendInput(int slot, int tick, const std::vector<uint8_t>& playerData) {
    SimKit::BitStream stream;
    uint8_t count = 1, player = static_cast<uint8_t>(slot), none = 0;
    uint32_t number = 1'000'000;
    SimKit::Input choice{.Type = 10};
    stream.Serialize(count);
    stream.Serialize(player);
    stream.Serialize(tick);
    stream.Serialize(number);
    choice.Serialize(stream);
    stream.Serialize(none);  // no command
    bool hasData = !playerData.empty();
    stream.Serialize(hasData);
    if (hasData) {
        uint32_t size = static_cast<uint32_t>(playerData.size());
        stream.Serialize(size);
        std::vector<uint8_t> data = playerData;
        stream.SerializeRaw(data.data(), data.size());
    }
    _player.Client().SendToMatch(Message::Inputs, stream.Written());
}

void Cheat::SendBytes(Message kind, size_t size) {
    std::vector<uint8_t> bytes(size);
    for (uint8_t& byte : bytes) byte = static_cast<uint8_t>(_random());
    _player.Client().SendToMatch(kind, bytes);
}

// Connections that never become encrypted ones.
void Cheat::KnockWithoutManners() {
    using boost::asio::ip::tcp;
    // Never run: connect and write are the blocking calls here. Errors go into ignored and not
    // into exceptions, and each socket closes at the end of its pass.
    boost::asio::io_context context;
    for (int i = 0; i < 20; ++i) {
        tcp::socket socket(context);
        boost::system::error_code ignored;
        socket.connect({boost::asio::ip::address_v4::loopback(), _server.Port}, ignored);
        std::vector<uint8_t> bytes(_random() % 5000);
        for (uint8_t& byte : bytes) byte = static_cast<uint8_t>(_random());
        boost::asio::write(socket, boost::asio::buffer(bytes), ignored);
    }
}

void Cheat::Update() {
    SimKit::Session* game = _player.Game();
    const int tick = _player.Tick();
    // After a cut the player has no game for a while. _cutBefore is not touched until it is back,
    // so the cut is still noticed then.
    if (!game || tick == 0 || game->LocalPlayers().empty()) return;
    const bool wasCut = _player.TimesCut() > _cutBefore;
    const auto passed = std::chrono::steady_clock::now() - _triedAt;
    // A cut ends the waiting at once. Without one, the next trick comes after 10 s if the last had
    // to be punished, and after 10 ms if not.
    if (!wasCut && passed < (_mustBeCut ? PunishmentTime : PauseBetweenTricks)) return;
    // _trick has already moved on, so the text counts from 1: case 0 is reported as trick 1.
    if (_mustBeCut && !wasCut) _problem = "trick " + std::to_string(_trick) + " went unpunished";
    _mustBeCut = false;
    _cutBefore = _player.TimesCut();
    _triedAt = std::chrono::steady_clock::now();

    const int slot = game->LocalPlayers().front();
    const auto punished = [&](auto&& trick) {
        _mustBeCut = true;
        trick();
    };
    switch (_trick++) {
        case 0:
            // The slots are 0 and 1, so this is the opponent's: 1 - 0 = 1 and 1 - 1 = 0.
            return punished([&] { SendInput(1 - slot, tick + 5); });
        case 1:  // for the past, and for a time that will never come
            SendInput(slot, 1);
            SendInput(slot, -5);
            return SendInput(slot, INT32_MAX);
        case 2:
            return punished([&] { SendInput(slot, tick + 5, RuntimePlayer::ToByteArray({"somebody else"})); });
        case 3:  // a configuration and a course of the match of its own
            return punished([&] { SendBytes(Message::Opening, 9000); });
        case 4:
            return punished([&] { SendBytes(Message::Confirmations, 300); });
        case 5:
            return punished([&] { SendBytes(Message::Inputs, 2000); });
        case 6:
            return punished([&] {
                for (int i = 0; i < 200'000; ++i) SendBytes(Message::Ping, 1);
            });
        case 7:
            return punished([&] { SendBytes(Message::Inputs, 1 << 20); });
        case 8:
            return KnockWithoutManners();
        default:
            return;
    }
}

}  // namespace Ostrels
