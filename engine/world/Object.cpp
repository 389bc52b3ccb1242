#include "engine/world/Object.h"

#include <vector>

namespace Engine {
namespace {

// One table for the whole process, so that a Ref needs no owner to be tested.
struct SlotTable {
    std::vector<uint32_t> Generations;
    std::vector<uint32_t> Free;
};

// Never destroyed: objects with static lifetime may outlast any other order.
SlotTable& Slots() {
    static auto* table = new SlotTable;
    return *table;
}

}  // namespace

Object::Object() {
    SlotTable& slots = Slots();
    if (slots.Free.empty()) {
        _slot = static_cast<uint32_t>(slots.Generations.size());
        slots.Generations.push_back(1);
    } else {
        _slot = slots.Free.back();
        slots.Free.pop_back();
    }
    _generation = slots.Generations[_slot];
}

Object::~Object() {
    SlotTable& slots = Slots();
    ++slots.Generations[_slot];
    slots.Free.push_back(_slot);
}

uint32_t Object::GenerationOf(uint32_t slot) {
    return Slots().Generations[slot];
}

}  // namespace Engine
