#pragma once
#include <cstdint>

/// The nodes and tags of the navigation graph that code knows by itself, in the context "default". The content's
/// catalogue.json gives their names the same numbers. What an author may want to change stands in GameUINodes instead.
namespace Ostrels::NodeIds {

// Scenes.
inline constexpr int32_t Login = 10196173;
inline constexpr int32_t Menu = -2118685448;
// Pop-ups beside them.
inline constexpr int32_t ExitQuestion = -1513493182;
inline constexpr int32_t StartUpError = 1611535228;
// In a battle.
inline constexpr int32_t BattleHud = -370684673;
inline constexpr int32_t BattleSwitch = 411420311;
inline constexpr int32_t BattleQuestion = -2053873120;
inline constexpr int32_t BattleEnd = -1002050500;
inline constexpr int32_t SpectatorEnd = 183580631;
// Tags of links.
inline constexpr int32_t ErrorTag = 1816867273;
inline constexpr int32_t InputTag = 1350130668;

}  // namespace Ostrels::NodeIds
