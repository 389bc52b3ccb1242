/*
 * Reads what each item shares, then hands its object to the class's own ItemDeserialize.
 */
#include "simulation/data/GameDataFragment.h"

namespace Ostrels {

void GameDataFragmentItem::Deserialize(SharedJson data) {
    _data = std::move(data);
    JSONUtils::GetField(*_data, _id, "id", JSONFieldNotFound::LogError);
    // GetField has just set _enabled to false for a missing key, so the default is put back.
    if (!JSONUtils::GetField(*_data, _enabled, "enabled", JSONFieldNotFound::None)) _enabled = true;
    ItemDeserialize(*_data);
}

}  // namespace Ostrels
