#pragma once
#include "client/match/session/SimulationModule.h"

namespace Ostrels::BattleAssetsUtils {

/// What battles need of the game data.
BattleContext::Assets GetInitialAssets(SimulationParameters::GameMode mode);
/// The authored timelines and animations that battles run on.
BattleContext::Assets GetAuthoredAssets();

}  // namespace Ostrels::BattleAssetsUtils
