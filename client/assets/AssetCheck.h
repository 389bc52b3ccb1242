#pragma once
#include <string>
#include <vector>

namespace Engine {
class AssetCatalogue;
}

namespace Ostrels {

class GameData;

/// Names every picture and template that the game asks for with that game data and that the content does not have.
/// Timelines are checked with the rules of the battle.
std::vector<std::string> FindMissingAssets(const Engine::AssetCatalogue& assets, const GameData& data);

}  // namespace Ostrels
