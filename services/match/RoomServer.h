#pragma once
#include <cstdint>
#include <memory>
#include <string>

#include "services/match/Certificate.h"
#include "services/match/MatchTable.h"

namespace Ostrels {
class BattleContent;
}

namespace Ostrels::Online {

struct RoomServerOptions {
    std::string Address = "127.0.0.1";
    uint16_t Port = 0;  // 0 takes the former one or, where that is taken, any free one
    uint16_t FormerPort = 0;
    Certificate Identity;      // empty: a fresh one that signs itself
    bool FollowsClock = true;  // false: matches run as fast as their players follow, to try things out
    size_t MaxConnections = 10'000;
    size_t MaxStrangers = 1'000;  // of those, who have not signed in; the one that took longest makes room
};

// The rooms in which online matches are played. They run on one thread of their own; what asks
// the store, which may take long, runs on another.
class RoomServer {
public:
    // The table and the content must outlive the server.
    RoomServer(MatchTable& table, const BattleContent& content, RoomServerOptions options);
    ~RoomServer();

    // Throws when the address cannot be listened on.
    void Start();
    // Cuts every connection and forgets the rooms.
    void Stop();

    uint16_t Port() const { return _port; }
    // What players must trust, as PEM.
    const std::string& PublicCertificate() const { return _options.Identity.Public; }

    struct Status {
        size_t Connections = 0;
        size_t Rooms = 0;
        size_t LiveMatches = 0;
    };
    // From any thread.
    Status GetStatus() const;

private:
    struct Running;

    MatchTable& _table;
    const BattleContent& _content;
    RoomServerOptions _options;
    std::unique_ptr<Running> _running;
    uint16_t _port = 0;
};

}  // namespace Ostrels::Online
