#pragma once
#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>

#include "services/game/GameServices.h"
#include "services/match/MatchTable.h"
#include "services/match/RoomServer.h"
#include "services/store/Database.h"
#include "services/web/HttpServer.h"

namespace Ostrels::Online {

struct DevServerOptions {
    std::string Address = "127.0.0.1";
    uint16_t Port = 0;                // 0 takes a free one
    uint16_t MatchPort = 0;           // of the match rooms; the remote configuration tells it to the game
    std::string Database;             // a file; empty keeps everything in memory
    std::filesystem::path Content;    // the folder with "devserver"
    std::filesystem::path GameData;   // the game-data document, read at the start; default: the one of that folder
    std::string SignInAs;             // signs the game in as that player without the page; for tests and pictures
    std::function<int64_t()> Now;     // seconds since the start of 1970; default: the system's clock
    bool IsOpenToDevelopers = false;  // answers development routes to other machines, too
    HttpServer::AnswerNotice OnAnswered;
};

// Stands in for all online services of the game. Each service is a table of routes in services/routes.
class DevServer {
public:
    // Throws when the database or the address cannot be used.
    explicit DevServer(DevServerOptions options);
    ~DevServer();

    // Stop cuts every connection; Start listens on the same port again. What was stored stays.
    void Start();
    void Stop();

    uint16_t Port() const { return _server.Port(); }
    std::string Url() const;
    // Another one for each other document and other timelines, so that games with older data are known.
    const std::string& GameDataVersion() const { return _gameDataVersion; }

    FaultSwitches& Faults() { return _faults; }
    Database& Store() { return _store; }
    MatchTable& Matches() { return _matches; }
    // Null without content.
    RoomServer* Rooms() { return _rooms.get(); }
    // Null without content.
    GameServices* Game() { return _game.get(); }

private:
    void Serve(std::vector<Route> table);
    void LoadBattles();
    void OpenRooms();
    // Ten times a second, on the server's thread.
    void Tick();

    DevServerOptions _options;
    std::string _gameDataVersion;
    int64_t _nextTrim = 0;
    Database _store;
    FaultSwitches _faults;
    MatchTable _matches;
    SocketChannel _sockets;
    std::unique_ptr<GameServices> _game;
    std::unique_ptr<BattleContent> _battles;
    std::unique_ptr<RoomServer> _rooms;
    Routes _routes;
    HttpServer _server;
};

}  // namespace Ostrels::Online
