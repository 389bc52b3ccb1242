#pragma once
#include <cstdint>

namespace SimKit {

// Names an entity of a frame; stops resolving once that entity is destroyed. All zero names none.
struct alignas(8) EntityRef {
    int32_t Index = 0;
    int32_t Version = 0;

    explicit constexpr operator bool() const { return Version != 0; }
    friend constexpr bool operator==(EntityRef, EntityRef) = default;
};

// Names one of the input slots of a match. The empty value is distinct from slot 0.
struct PlayerRef {
    int32_t Stored = 0;  // slot + 1

    static constexpr PlayerRef FromSlot(int slot) { return {slot + 1}; }
    constexpr int Slot() const { return Stored - 1; }
    explicit constexpr operator bool() const { return Stored != 0; }
    friend constexpr bool operator==(PlayerRef, PlayerRef) = default;
};

// A flag with a fixed width of 32 bits.
struct Bool32 {
    int32_t Value = 0;

    constexpr Bool32() = default;
    constexpr Bool32(bool value) : Value(value ? 1 : 0) {}
    constexpr operator bool() const { return Value != 0; }
};

// Names a list, dictionary or set in the heap of a frame. 0 names none. Copies name the same collection; who frees it
// is told where the field is declared.
template <class T>
struct ListPtr {
    using Element = T;
    uint32_t Offset = 0;
    explicit constexpr operator bool() const { return Offset != 0; }
    friend constexpr bool operator==(ListPtr, ListPtr) = default;
};
template <class K, class V>
struct DictPtr {
    using Key = K;
    using Value = V;
    uint32_t Offset = 0;
    explicit constexpr operator bool() const { return Offset != 0; }
    friend constexpr bool operator==(DictPtr, DictPtr) = default;
};
template <class T>
struct SetPtr {
    using Element = T;
    uint32_t Offset = 0;
    explicit constexpr operator bool() const { return Offset != 0; }
    friend constexpr bool operator==(SetPtr, SetPtr) = default;
};

}  // namespace SimKit
