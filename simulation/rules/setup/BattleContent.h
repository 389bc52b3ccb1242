#pragma once
#include <filesystem>

#include "simulation/data/GameData.h"
#include "simulation/kit/Session.h"
#include "simulation/rules/setup/BattleContext.h"

namespace Ostrels {

class BattleSetup;

// Everything that battles are made of, loaded once and shared by any number of them.
class BattleContent {
public:
    // The game-data document, and the timelines and animations that FindFile finds. What is wrong in the game data
    // alone is only logged.
    bool TryLoad(const std::string& gameDataPath, std::string& problem, const std::filesystem::path& content = {});
    // A file of the folder "battle" next to the game data, or of the one in the content folder when there is none.
    static std::filesystem::path FindFile(const std::filesystem::path& gameData, const std::filesystem::path& content,
                                          const char* name);

    const Ostrels::GameData& GameData() const { return _gameData; }
    const SimKit::AssetDatabase& AuthoredAssets() const { return *_authoredAssets; }

    // For a session. The player count is that of the slots that people play in.
    std::unique_ptr<BattleContext> CreateContext(RuntimeConfig config, int playerCount) const;
    // For a session that follows another: its battle is made from the configuration that the other one sends. This
    // object must outlive the session.
    SimKit::MatchFactory Factory() const;

private:
    Ostrels::GameData _gameData;
    std::shared_ptr<SimKit::AssetDatabase> _authoredAssets;
    std::shared_ptr<SimKit::AssetDatabase> _dataAssets;
};

}  // namespace Ostrels
