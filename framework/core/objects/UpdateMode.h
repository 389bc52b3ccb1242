/*
 * Numbers the phases and pairs each with its name. UpdatableGroup turns list index plus one into
 * these values, so 1 to 4 must match the order of its lists.
 */
#pragma once
#include <utility>

namespace Ostrels {

/// The phases of a frame in which the framework calls its objects.
enum class UpdateMode { Any = 0, Update = 1, FixedUpdate = 2, LateUpdate = 3, EndOfFrameUpdate = 4 };
constexpr std::pair<const char*, UpdateMode> UpdateModeNames[] = {{"Any", UpdateMode::Any},
                                                                  {"Update", UpdateMode::Update},
                                                                  {"FixedUpdate", UpdateMode::FixedUpdate},
                                                                  {"LateUpdate", UpdateMode::LateUpdate},
                                                                  {"EndOfFrameUpdate", UpdateMode::EndOfFrameUpdate}};
// The parameter picks the overload by type; its value is not read.
constexpr auto& NamesOf(UpdateMode) {
    return UpdateModeNames;
}

}  // namespace Ostrels
