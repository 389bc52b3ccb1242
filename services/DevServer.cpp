#include "services/DevServer.h"

#include "services/routes/Tables.h"
#include "services/store/Repeats.h"

namespace Ostrels::Online {

DevServer::DevServer(DevServerOptions options) : _options(std::move(options)), _store(_options.Database) {
    Serve(ConfigRoutes(_store, _options.Content / "devserver" / "config.json"));
    Serve(GameDataRoutes(_options.GameData, _options.GameDataVersion));
    Serve(AnalyticsRoutes(_store));
    Serve(LogRoutes(_store));
    Serve(AddressRoutes());
    Serve(ControlRoutes(_store, _faults, _routes));
    Start();
}

void DevServer::Serve(std::vector<Route> table) {
    for (Route& route : table) route = HandleOnce(_store, std::move(route));
    _routes.Add(std::move(table));
}

std::string DevServer::Url() const {
    const std::string& address = _options.Address;
    const bool isVersion6 = address.find(':') != std::string::npos;
    return "http://" + (isVersion6 ? "[" + address + "]" : address) + ":" + std::to_string(Port());
}

void DevServer::Start() {
    _server.Start(_options.Address, Port() != 0 ? Port() : _options.Port);
}

}  // namespace Ostrels::Online
