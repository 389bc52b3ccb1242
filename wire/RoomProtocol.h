#pragma once
#include <chrono>
#include <cstdint>

// What a player and the room server tell each other. Messages about rooms are JSON objects; their members stand here.
// Those of the match are made and read by the simulation's session; nobody on the way looks into them.
namespace Ostrels::RoomProtocol {

constexpr int32_t Version = 1;

enum class Message : uint8_t {
    // --- From the player ---
    Hello = 1,  // version, app, appVersion, region, user, nickname, token; first and once
    Enter,      // room, rejoin, properties, playerTtl, emptyRoomTtl
    Leave,      // becomeInactive
    SetProperties,
    StartMatch,  // nothing: the player is ready for the match of the room
    Inputs,      // of the match
    Reached,     // the tick up to which the player has followed the match, as four bytes

    // --- From the server ---
    Welcome = 32,  // region
    Bye,           // cause, text; the last one
    Entered,       // room, created, you, properties, players
    Refused,       // code, text: the room was not entered
    Left,
    PlayerEntered,  // actor, user, nickname, inactive
    PlayerLeft,     // the same
    PropertiesChanged,
    Event,          // code, content
    Opening,        // of the match
    Confirmations,  // of the match
    MatchEnded,     // text: the server has no match for this player any more

    // --- From both ---
    Ping = 64,  // any bytes
    Pong        // the same bytes
};

// Why the server sends somebody away.
enum class ByeCause : int32_t {
    ConnectedElsewhere = 9,
    ServerError = 10,
    AuthenticationFailed = 12,
    Full = 14,
    OperationLimit = 18,  // too many messages, or such as no honest game sends
};

// Why a room was not entered.
enum class Refusal : int16_t {
    NoSuchMatch = 1,
    OtherVersion = 2,
    UnknownPlayer = 32748  // this user was not in the room before, so there is nothing to rejoin
};

// Custom events of a match. The content is JSON.
constexpr uint8_t ChecksumEvent = 200;  // frame, checksum as decimal text

// Ticks between two Reached.
constexpr int ReachedInterval = 60;

// Both sides: who has heard nothing for so long gives the connection up. Pings keep it alive.
constexpr std::chrono::seconds SilenceLimit{10};
constexpr std::chrono::seconds PingInterval{1};

}  // namespace Ostrels::RoomProtocol
