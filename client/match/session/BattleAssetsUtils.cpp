#include "client/match/session/BattleAssetsUtils.h"

#include "client/state/gamedata/GameDataModule.h"
#include "simulation/rules/setup/BattleAssets.h"

namespace Ostrels::BattleAssetsUtils {

BattleContext::Assets GetInitialAssets(SimulationParameters::GameMode) {
    const auto assets = std::make_shared<SimKit::AssetDatabase>();
    const auto* gameData = Core::GetModule<GameDataModule>();
    if (gameData && gameData->Data())
        BattleAssets::CreateDynamicAssets(*assets, *gameData->Data());
    else
        Logger::LogError("A battle needs the game data, which has not been loaded");
    return assets;
}

BattleContext::Assets GetAuthoredAssets() {
    const auto* gameData = Core::GetModule<GameDataModule>();
    return gameData ? gameData->AuthoredAssets() : std::make_shared<SimKit::AssetDatabase>();
}

}  // namespace Ostrels::BattleAssetsUtils
