#include "services/DevServer.h"

#include <ctime>
#include <fstream>
#include <iterator>

#include "services/routes/Tables.h"
#include "services/store/Repeats.h"
#include "services/store/Schema.h"
#include "services/web/Refusal.h"
#include "services/web/Secrets.h"
#include "simulation/rules/setup/BattleAssets.h"
#include "simulation/rules/setup/BattleContent.h"

namespace Ostrels::Online {

using Common::JsonNode;

namespace {

constexpr char RoomsLayer[] = "battle rooms";

std::string ReadText(const std::filesystem::path& file) {
    std::ifstream stream(file);
    return {std::istreambuf_iterator<char>(stream), {}};
}

}  // namespace

DevServer::DevServer(DevServerOptions options)
    : _options(std::move(options)),
      _store(_options.Database),
      _server(
          _routes, _faults, _options.OnAnswered, &_sockets, [this] { Tick(); }, [this] { return _options.Now(); }) {
    const std::filesystem::path own = _options.Content / "devserver";
    if (_options.GameData.empty()) _options.GameData = _options.Content / "gamedata.json";
    if (!_options.Now) _options.Now = [] { return static_cast<int64_t>(std::time(nullptr)); };
    PrepareSchema(_store);
    // Kept as it is now: games, services and match rooms must go by the same data when the file changes.
    std::string gameData = ReadText(_options.GameData);
    std::string timelines;
    if (!_options.Content.empty()) {
        LoadBattles();
        timelines = BattleAssets::FingerprintOf(_battles->AuthoredAssets());
    }
    constexpr size_t versionLength = 12;
    _gameDataVersion = Fingerprint(gameData + timelines).substr(0, versionLength);
    Serve(ConfigRoutes(_store, own / "config.json", _gameDataVersion));
    Serve(GameDataRoutes(std::move(gameData), _gameDataVersion, timelines));
    Serve(AnalyticsRoutes(_store));
    Serve(LogRoutes(_store));
    Serve(AddressRoutes());
    if (!_options.Content.empty()) {
        _game = std::make_unique<GameServices>(_store, GameContent(_options.GameData, own / "economy.json"),
                                               _gameDataVersion, _options.Now, _sockets, _matches, own / "pages");
        Serve(_game->Routes(_options.SignInAs));
        OpenRooms();
    }
    Serve(ControlRoutes(_store, _faults, _routes));
    Start();
}

DevServer::~DevServer() = default;

void DevServer::Tick() {
    if (_game) _game->Tick();
    const int64_t now = _options.Now();
    constexpr int64_t hour = 3600;
    if (now >= _nextTrim && !TrimStore(_store, now)) _nextTrim = now + hour;
}

void DevServer::LoadBattles() {
    _battles = std::make_unique<BattleContent>();
    std::string problem;
    if (!_battles->TryLoad(_options.GameData.string(), problem, _options.Content)) throw std::runtime_error(problem);
}

void DevServer::OpenRooms() {
    // Games that run on while the services start anew know the rooms by port and certificate.
    RoomServerOptions rooms{.Address = _options.Address, .Port = _options.MatchPort};
    if (const auto former = FindLayer(_store, RoomsLayer); former && former->Find("Realtime"))
        rooms.FormerPort = static_cast<uint16_t>(former->Find("Realtime")->GetInt("Port"));
    if (!_options.Database.empty()) rooms.Identity = KeepCertificate(_options.Database + ".pem");
    _rooms = std::make_unique<RoomServer>(_matches, *_battles, std::move(rooms));
    _rooms->Start();  // takes its port
    JsonNode layer;
    layer.Add("Tags", JsonNode(JsonNode::Kind::Array)).Append("Default");
    layer.Add("Weight", 1);
    JsonNode& settings = layer.Add("Realtime", JsonNode());
    settings.Add("Port", _rooms->Port());
    settings.Add("Certificate", _rooms->PublicCertificate());
    StoreLayer(_store, RoomsLayer, std::move(layer));
}

void DevServer::Serve(std::vector<Route> table) {
    for (Route& route : table) {
        const bool isForDevelopers = route.Path.starts_with("/dev/") || route.Path.starts_with("/api/dev/");
        if (isForDevelopers && !_options.IsOpenToDevelopers) {
            route.Handle = [handle = std::move(route.Handle)](const Request& request) {
                if (!request.IsFromThisMachine) throw Refusal("Only this machine may do that", 403);
                return handle(request);
            };
        }
        route = HandleOnce(_store, std::move(route));
    }
    _routes.Add(std::move(table));
}

std::string DevServer::Url() const {
    const std::string& address = _options.Address;
    const bool isVersion6 = address.find(':') != std::string::npos;
    return "http://" + (isVersion6 ? "[" + address + "]" : address) + ":" + std::to_string(Port());
}

void DevServer::Stop() {
    _server.Stop();
    if (_rooms) _rooms->Stop();
}

void DevServer::Start() {
    if (_rooms) _rooms->Start();
    _server.Start(_options.Address, Port() != 0 ? Port() : _options.Port);
}

}  // namespace Ostrels::Online
