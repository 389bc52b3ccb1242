#pragma once
#include <cstdint>
#include <filesystem>
#include <string>

#include "services/match/MatchTable.h"
#include "services/store/Database.h"
#include "services/web/HttpServer.h"

namespace Ostrels::Online {

struct DevServerOptions {
    std::string Address = "127.0.0.1";
    uint16_t Port = 0;                  // 0 takes a free one
    std::string Database;               // a file; empty keeps everything in memory
    std::filesystem::path Content;      // the folder with "devserver/config.json"
    std::filesystem::path GameData;     // the game-data document
    std::string GameDataVersion = "1";  // the one version that is served
    HttpServer::AnswerNotice OnAnswered;
};

// Stands in for all online services of the game. Each service is a table of routes in services/routes.
class DevServer {
public:
    // Throws when the database or the address cannot be used.
    explicit DevServer(DevServerOptions options);

    // Stop cuts every connection; Start listens on the same port again. What was stored stays.
    void Start();
    void Stop() { _server.Stop(); }

    uint16_t Port() const { return _server.Port(); }
    std::string Url() const;

    FaultSwitches& Faults() { return _faults; }
    Database& Store() { return _store; }
    MatchTable& Matches() { return _matches; }

private:
    void Serve(std::vector<Route> table);

    DevServerOptions _options;
    Database _store;
    FaultSwitches _faults;
    MatchTable _matches;
    Routes _routes;
    HttpServer _server{_routes, _faults, _options.OnAnswered};
};

}  // namespace Ostrels::Online
