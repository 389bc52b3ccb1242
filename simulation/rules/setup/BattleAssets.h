#pragma once
#include <string>

#include "simulation/kit/Asset.h"

namespace Ostrels {

class GameData;

class BattleAssets {
public:
    // Fills an empty database with what battles need of the game data. Every peer does the same with its own game data
    // before the match; one database may serve any number of matches.
    static void CreateDynamicAssets(SimKit::AssetDatabase& db, const GameData& gameData);
    // Tells other timelines and animations from these: peers play together only when theirs are the same.
    static std::string FingerprintOf(const SimKit::AssetDatabase& authoredAssets);
};

}  // namespace Ostrels
