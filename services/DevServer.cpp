#include "services/DevServer.h"

#include "services/routes/Tables.h"

namespace Ostrels::Online {

DevServer::DevServer(DevServerOptions options) : _options(std::move(options)), _store(_options.Database) {
    _routes.Add(ConfigRoutes(_store, _options.Content / "devserver" / "config.json"));
    _routes.Add(GameDataRoutes(_options.GameData, _options.GameDataVersion));
    _routes.Add(AnalyticsRoutes(_store));
    _routes.Add(LogRoutes(_store));
    _routes.Add(AddressRoutes());
    _routes.Add(ControlRoutes(_store, _faults, _routes));
    Start();
}

void DevServer::Start() {
    _server.Start(_options.Address, Port() != 0 ? Port() : _options.Port);
}

}  // namespace Ostrels::Online
