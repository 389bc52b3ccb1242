/*
 * Collects the tagged slot objects of a scene once, by side and index, and looks them up
 * afterwards. Slots added to the scene later are not seen.
 */
#include "client/battle/view/BattleSlots.h"

#include "engine/world/World.h"
#include "framework/services/Logger.h"

namespace Ostrels::Client {

BattleSlots::BattleSlots(const Engine::World& world) {
    for (Engine::SceneObject* object : world.FindAllByTag("BattleSlot")) {
        const auto* slot = object->Get<BattleSlot>();
        if (!slot) continue;
        const auto index = static_cast<uint8_t>(slot->SlotIndex);
        // The first object with an index keeps it; a duplicate is only logged.
        if (!_slots[slot->SlotCategory].try_emplace(index, object).second)
            Logger::LogError("Slot with index " + std::to_string(index) + " already exists", object);
    }
}

bool BattleSlots::TryGetSlot(BattleSlot::Category category, int32_t slotIndex, Engine::SceneObject*& place) const {
    place = nullptr;
    const auto slots = _slots.find(category);
    if (slots == _slots.end()) return false;
    // Narrowed just as in the constructor, so that the keys match.
    const auto slot = slots->second.find(static_cast<uint8_t>(slotIndex));
    if (slot != slots->second.end()) place = slot->second.Get();
    return place != nullptr;
}

}  // namespace Ostrels::Client
