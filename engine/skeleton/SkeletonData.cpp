/*
 * Finds bones and movements by name and samples the value of a bone line at a given time.
 */
#include "engine/skeleton/SkeletonData.h"

#include <algorithm>

namespace Engine {

// Needs at least one key. Before the first key its value holds, after the last key that one's.
// Between keys at 1 s and 3 s, a time of 1.5 s hands 0.25 to the later key's ease.
float BoneLine::At(float time) const {
    const auto next = std::ranges::find_if(Keys, [time](const SkeletonKey& key) { return key.Time > time; });
    if (next == Keys.begin()) return Keys.front().Value;
    const SkeletonKey& from = next[-1];
    if (next == Keys.end()) return from.Value;
    return from.Value +
           (next->Value - from.Value) * Apply(next->Arrival, (time - from.Time) / (next->Time - from.Time));
}

int SkeletonData::FindBone(std::string_view name) const {
    const auto found = std::ranges::find(Bones, name, &Bone::Name);
    return found == Bones.end() ? -1 : static_cast<int>(found - Bones.begin());
}

const SkeletonMovement* SkeletonData::FindMovement(std::string_view name) const {
    const auto found = std::ranges::find(Movements, name, &SkeletonMovement::Name);
    return found == Movements.end() ? nullptr : &*found;
}

}  // namespace Engine
