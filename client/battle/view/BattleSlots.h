#pragma once
#include <cstdint>
#include <map>

#include "engine/world/SceneObject.h"
#include "framework/core/objects/MonoObject.h"

namespace Engine {
class World;
}

/// What has the same name in the simulation is told apart by this namespace: here it is the battle as this client
/// shows it.
namespace Ostrels::Client {

/// Marks the place, rotation and scale of a creature that stands in that slot. Its object is tagged "BattleSlot".
class BattleSlot : public MonoObject {
    ENGINE_CLASS(BattleSlot, MonoObject) {
        FIELD(SlotIndex);
        FIELD(SlotCategory);
    }

public:
    enum class Category : int32_t { LocalTeam = 0, RemoteTeam = 1 };

    int32_t SlotIndex = 0;
    Category SlotCategory = Category::LocalTeam;
};
constexpr std::pair<const char*, BattleSlot::Category> BattleSlotCategoryNames[] = {
    {"LocalTeam", BattleSlot::Category::LocalTeam}, {"RemoteTeam", BattleSlot::Category::RemoteTeam}};
constexpr auto& NamesOf(BattleSlot::Category) {
    return BattleSlotCategoryNames;
}

/// The places of the scene for creatures.
class BattleSlots {
public:
    explicit BattleSlots(const Engine::World& world);
    bool TryGetSlot(BattleSlot::Category category, int32_t slotIndex, Engine::SceneObject*& place) const;

private:
    std::map<BattleSlot::Category, std::map<uint8_t, Engine::Ref<Engine::SceneObject>>> _slots;
};

}  // namespace Ostrels::Client
