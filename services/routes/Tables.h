#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "services/game/Accounts.h"
#include "services/game/Matchmaking.h"
#include "services/store/Database.h"
#include "services/web/Faults.h"
#include "services/web/Pages.h"
#include "services/web/Routes.h"

// One table of routes for each service.
namespace Ostrels::Online {

// The layered remote configuration: the layers of the file, in which "$SERVER" is this server's own address, "$HOST"
// the name in it and "$GAMEDATA" the version of the game data, and those put in at run time.
std::vector<Route> ConfigRoutes(Database& store, std::filesystem::path file, std::string gameDataVersion);
// Puts a layer over those of the file, under its name.
void StoreLayer(Database& store, const std::string& name, Common::JsonNode layer);
std::optional<Common::JsonNode> FindLayer(Database& store, const std::string& name);
// In the document, too, "$SERVER" is this server's own address. With it comes the fingerprint of the timelines, which
// games have themselves.
std::vector<Route> GameDataRoutes(std::string document, std::string version, std::string timelines);
std::vector<Route> AnalyticsRoutes(Database& store);
// The log services' inputs.
std::vector<Route> LogRoutes(Database& store);
// Tells callers their own address.
std::vector<Route> AddressRoutes();
// The way into an account. With a name in `signInAs` nobody has to fill in the page: the game is signed in as that
// player when it asks for the second time.
std::vector<Route> LoginRoutes(Accounts& accounts, Logins& logins, const Pages& pages, std::string signInAs);
// What else the game opens in the browser, down to the end of an account.
std::vector<Route> PageRoutes(const Backend& backend, Accounts& accounts, Matchmaking& matchmaking, const Pages& pages);
// Everything that needs a signed-in player.
std::vector<Route> PlayerRoutes(const Backend& backend, Accounts& accounts);
std::vector<Route> ItemRoutes(const Backend& backend);
std::vector<Route> TrainingRoutes(const Backend& backend);
std::vector<Route> RewardRoutes(const Backend& backend);
std::vector<Route> MatchRoutes(const Backend& backend, Matchmaking& matchmaking);

// For people and tests: faults, and what arrived. `served` is what faults may be switched on for.
std::vector<Route> ControlRoutes(Database& store, FaultSwitches& faults, const Routes& served);

}  // namespace Ostrels::Online
