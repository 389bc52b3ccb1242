#pragma once
#include <array>
#include <string_view>
#include <tuple>
#include <utility>

#include "simulation/kit/BitStream.h"
#include "simulation/kit/FixedPoint.h"
#include "simulation/kit/FrameHeap.h"

// One description for each record of a frame. A record lists its fields once, in the order in which they are written:
//
//     struct AttackQueued {
//         uint8_t SkillSlot;
//         ListPtr<uint8_t> TargetSlots;
//         EntityRef MonsterRef;
//
//         static constexpr uint32_t HashSeed = 463;
//         static constexpr auto Fields = std::tuple{
//             Field{"SkillSlot", &AttackQueued::SkillSlot},
//             Field{"TargetSlotsPtr", &AttackQueued::TargetSlots, OnAdd},
//             Field{"MonsterRef", &AttackQueued::MonsterRef}};
//     };
//
// From it follow SerializeValue, HashValue, AllocatePointers and ClearPointers below. A type with a shape of its own
// (a text, a tagged union) has members Serialize(FrameSerializer&), GetHashCode() and, if it owns collections,
// ClearPointers(FrameHeap&) instead.
namespace SimKit {

enum FieldFlags {
    Plain = 0,
    OnAdd = 1,     // the collection is allocated when the component is added
    Detached = 2,  // clearing forgets the collection without freeing it: somebody else owns it
};

template <class Record, class Member>
struct Field {
    const char* Name;
    Member Record::*Pointer;
    int Flags;

    constexpr Field(const char* name, Member Record::*pointer, int flags = Plain)
        : Name(name), Pointer(pointer), Flags(flags) {}
};

struct FrameSerializer {
    BitStream& Stream;
    FrameHeap* Heap;  // of the collections; null writes as if there were none
};

template <class T>
concept DescribedRecord = requires {
    T::Fields;
};

template <class T>
inline constexpr bool IsCollection = false;
template <class T>
inline constexpr bool IsCollection<ListPtr<T>> = true;
template <class K, class V>
inline constexpr bool IsCollection<DictPtr<K, V>> = true;
template <class T>
inline constexpr bool IsCollection<SetPtr<T>> = true;

template <class Record, class Function>
constexpr void ForEachField(Function&& function) {
    std::apply([&](const auto&... field) { (function(field), ...); }, Record::Fields);
}

// --- Serialising ---

template <class T>
void SerializeValue(FrameSerializer& s, T& value);

template <class T>
void SerializeElements(FrameSerializer& s, uint32_t& reference, auto&& allocate) {
    // The count is stored plus one; 0 stands for a collection that does not exist.
    const List<T> existing = s.Stream.Writing() && s.Heap ? List<T>(*s.Heap, reference) : List<T>();
    uint32_t stored = existing ? static_cast<uint32_t>(existing.Count()) + 1 : 0;
    s.Stream.Serialize(stored);
    if (s.Stream.Writing()) {
        for (T& element : existing) SerializeValue(s, element);
        return;
    }
    reference = 0;
    if (stored == 0 || s.Stream.Failed()) return;
    if (stored - 1 > s.Stream.BytesLeft()) return s.Stream.Fail();
    reference = allocate();
    const List<T> list(*s.Heap, reference);
    for (uint32_t i = 1; i < stored && !s.Stream.Failed(); ++i) {
        T element{};
        SerializeValue(s, element);
        list.Add(element);
    }
}

template <class K, class V>
void SerializeValue(FrameSerializer& s, DictEntry<K, V>& entry) {
    SerializeValue(s, entry.Key);
    SerializeValue(s, entry.Value);
}
template <class T>
void SerializeValue(FrameSerializer& s, ListPtr<T>& list) {
    SerializeElements<T>(s, list.Offset, [&] { return s.Heap->AllocateList<T>().Offset; });
}
template <class K, class V>
void SerializeValue(FrameSerializer& s, DictPtr<K, V>& dict) {
    SerializeElements<DictEntry<K, V>>(s, dict.Offset, [&] { return s.Heap->AllocateDict<K, V>().Offset; });
}
template <class T>
void SerializeValue(FrameSerializer& s, SetPtr<T>& set) {
    SerializeElements<T>(s, set.Offset, [&] { return s.Heap->AllocateSet<T>().Offset; });
}

template <class T>
void SerializeValue(FrameSerializer& s, T& value) {
    if constexpr (DescribedRecord<T>) {
        ForEachField<T>([&](const auto& field) { SerializeValue(s, value.*field.Pointer); });
    } else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>) {
        s.Stream.Serialize(value);
    } else if constexpr (requires { value.RawValue; }) {
        s.Stream.Serialize(value.RawValue);
    } else if constexpr (std::is_same_v<T, EntityRef>) {
        s.Stream.Serialize(value.Index);
        s.Stream.Serialize(value.Version);
    } else if constexpr (std::is_same_v<T, PlayerRef>) {
        s.Stream.Serialize(value.Stored);
    } else if constexpr (std::is_same_v<T, Bool32>) {
        s.Stream.Serialize(value.Value);
    } else if constexpr (requires { value.Serialize(s); }) {
        value.Serialize(s);
    } else {
        value.Serialize(s.Stream);
    }
}

// --- Hash of the stored form ---

constexpr int32_t HashWords(int64_t value) {
    return static_cast<int32_t>(static_cast<uint32_t>(value) ^ static_cast<uint32_t>(value >> 32));
}

template <class Record>
constexpr auto FieldOrderByName() {
    constexpr size_t count = std::tuple_size_v<std::remove_const_t<decltype(Record::Fields)>>;
    std::array<std::string_view, count> names{};
    std::array<size_t, count> order{};
    size_t next = 0;
    ForEachField<Record>([&](const auto& field) { names[next] = field.Name, order[next] = next, ++next; });
    for (size_t i = 1; i < count; ++i)
        for (size_t j = i; j > 0 && names[order[j]] < names[order[j - 1]]; --j) std::swap(order[j], order[j - 1]);
    return order;
}

template <class T>
int32_t HashValue(const T& value) {
    if constexpr (DescribedRecord<T>) {
        uint32_t hash = T::HashSeed;
        const auto addAll = [&]<size_t... I>(std::index_sequence<I...>) {
            [[maybe_unused]] constexpr auto order = FieldOrderByName<T>();
            ((hash = hash * 31 + static_cast<uint32_t>(HashValue(value.*std::get<order[I]>(T::Fields).Pointer))), ...);
        };
        addAll(std::make_index_sequence<std::tuple_size_v<std::remove_const_t<decltype(T::Fields)>>>{});
        return static_cast<int32_t>(hash);
    } else if constexpr (std::is_same_v<T, int16_t>) {
        const uint32_t low = static_cast<uint16_t>(value);
        return static_cast<int32_t>(low | low << 16);
    } else if constexpr (std::is_same_v<T, int64_t> || std::is_same_v<T, uint64_t>) {
        return HashWords(static_cast<int64_t>(value));
    } else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>) {
        return static_cast<int32_t>(value);
    } else if constexpr (requires { value.RawValue; }) {
        return HashWords(value.RawValue);
    } else if constexpr (std::is_same_v<T, EntityRef>) {
        return static_cast<int32_t>(static_cast<uint32_t>(value.Index) * 59209u + static_cast<uint32_t>(value.Version));
    } else if constexpr (std::is_same_v<T, PlayerRef>) {
        return value.Stored;
    } else if constexpr (std::is_same_v<T, Bool32>) {
        return value.Value;
    } else if constexpr (IsCollection<T>) {
        return static_cast<int32_t>(value.Offset);
    } else {
        return value.GetHashCode();
    }
}

// --- Collections of a record ---

template <class T>
ListPtr<T> AllocateLike(FrameHeap& heap, ListPtr<T>) {
    return heap.AllocateList<T>();
}
template <class K, class V>
DictPtr<K, V> AllocateLike(FrameHeap& heap, DictPtr<K, V>) {
    return heap.AllocateDict<K, V>();
}
template <class T>
SetPtr<T> AllocateLike(FrameHeap& heap, SetPtr<T>) {
    return heap.AllocateSet<T>();
}

// Allocates the collections marked OnAdd that do not exist yet, in nested records too.
template <DescribedRecord T>
void AllocatePointers(FrameHeap& heap, T& record) {
    ForEachField<T>([&](const auto& field) {
        auto& member = record.*field.Pointer;
        using Member = std::remove_reference_t<decltype(member)>;
        if constexpr (IsCollection<Member>) {
            if ((field.Flags & OnAdd) && !member) member = AllocateLike(heap, member);
        } else if constexpr (DescribedRecord<Member>) {
            AllocatePointers(heap, member);
        }
    });
}

// Frees the record's own collections and forgets the detached ones, then does the same in nested records. What the
// elements of a freed collection own is not freed.
template <class T>
void ClearPointers(FrameHeap& heap, T& record) {
    if constexpr (DescribedRecord<T>) {
        ForEachField<T>([&](const auto& field) {
            auto& member = record.*field.Pointer;
            if constexpr (IsCollection<std::remove_reference_t<decltype(member)>>) {
                if (!(field.Flags & Detached)) heap.Free(member);
                member = {};
            }
        });
        ForEachField<T>([&](const auto& field) {
            auto& member = record.*field.Pointer;
            if constexpr (!IsCollection<std::remove_reference_t<decltype(member)>>) ClearPointers(heap, member);
        });
    } else if constexpr (requires { record.ClearPointers(heap); }) {
        record.ClearPointers(heap);
    }
}

}  // namespace SimKit
