// What the menu adds to the game, area by area. The functions of an area lie in its folder, in <Area>Classes.cpp.
#pragma once

namespace Engine {
class ClassTable;
}

namespace Ostrels {

void AddGridComponents(Engine::ClassTable& classes);  // and their cells and stats
void AddHubComponents(Engine::ClassTable& classes);
void AddSettingsComponents(Engine::ClassTable& classes);
void AddTutorialComponents(Engine::ClassTable& classes);
void AddTeamComponents(Engine::ClassTable& classes);
void AddTrainingComponents(Engine::ClassTable& classes);
void AddMatchmakingComponents(Engine::ClassTable& classes);
void AddInventoryComponents(Engine::ClassTable& classes);
void AddShopComponents(Engine::ClassTable& classes);
void AddGachaComponents(Engine::ClassTable& classes);
void AddBattlePassComponents(Engine::ClassTable& classes);
void AddMissionsComponents(Engine::ClassTable& classes);
void AddLeaderboardComponents(Engine::ClassTable& classes);

/// The components of all areas.
void AddMenuComponents(Engine::ClassTable& classes);
/// The modules of all areas. Call it before the core starts.
void RegisterMenuModules();

}  // namespace Ostrels
