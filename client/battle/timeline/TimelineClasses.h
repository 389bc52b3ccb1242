#pragma once

namespace Engine {
class World;
}

namespace Ostrels {

/// Lets timelines use the game's clips, and templates the components of effects and battle cameras. The names of the
/// tables in GameTables.h can be written as "place:spine_center", "event:skill_start", "wait:impact" and
/// "movement:attack".
void AddBattleTimelineComponents(Engine::World& world);

}  // namespace Ostrels
