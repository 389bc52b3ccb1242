#pragma once
#include "simulation/kit/Dump.h"

namespace Ostrels {

// A fixed number of elements in place. Each exists always; one that is not in use is all zero.
template <class T, int Capacity, uint32_t Seed>
struct InlineArray {
    static constexpr int Count = Capacity;

    T Values[Capacity] = {};

    T& operator[](int index) { return Values[index]; }
    const T& operator[](int index) const { return Values[index]; }
    T* begin() { return Values; }
    T* end() { return Values + Capacity; }
    const T* begin() const { return Values; }
    const T* end() const { return Values + Capacity; }

    void Serialize(SimKit::FrameSerializer& s) {
        for (T& element : Values) SimKit::SerializeValue(s, element);
    }
    int32_t GetHashCode() const {
        uint32_t hash = 0;
        for (const T& element : Values) hash = hash * 31 + static_cast<uint32_t>(SimKit::HashValue(element));
        return static_cast<int32_t>(Seed * 31 + hash);
    }
    void ClearPointers(SimKit::FrameHeap& heap) {
        for (T& element : Values) SimKit::ClearPointers(heap, element);
    }
    SimKit::JsonNode Dump(const SimKit::Dumper& dumper) const {
        SimKit::JsonNode array(SimKit::JsonNode::Kind::Array);
        for (const T& element : Values) array.Append(SimKit::DumpValue(dumper, element));
        return array;
    }
};

}  // namespace Ostrels
