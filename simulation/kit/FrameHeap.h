#pragma once
#include <cstring>
#include <span>
#include <type_traits>

#include "simulation/kit/FrameMemory.h"
#include "simulation/kit/References.h"

namespace SimKit {

// What a collection's reference names: fixed in place, while the elements may move when the collection grows.
struct CollectionHeader {
    uint32_t Count;
    uint32_t Capacity;
    uint32_t Elements;  // offset; 0 while the capacity is 0
    uint32_t Unused;
};

// Growing storage for values in a frame's memory. Copies of the view see the same elements. Walking by iterator
// tolerates adding while it goes on; a pointer to an element holds until the same collection grows or loses an element.
template <class T>
class List {
    static_assert(std::is_trivially_copyable_v<T> && alignof(T) <= 16);

public:
    class Iterator {
    public:
        Iterator(const List& list, int index) : _list(list), _index(index) {}
        T& operator*() const { return _list.Data()[_index]; }
        Iterator& operator++() { return ++_index, *this; }
        bool operator!=(const Iterator&) const { return _index < _list.Count(); }

    private:
        List _list;
        int _index;
    };

    List() = default;
    List(FrameMemory& memory, uint32_t offset)
        : _memory(&memory), _header(offset ? static_cast<CollectionHeader*>(memory.At(offset)) : nullptr) {}

    explicit operator bool() const { return _header != nullptr; }
    int Count() const { return _header ? static_cast<int>(_header->Count) : 0; }
    bool Empty() const { return Count() == 0; }
    T* Data() const { return _header ? static_cast<T*>(_memory->At(_header->Elements)) : nullptr; }
    T& operator[](int index) const { return Data()[index]; }
    Iterator begin() const { return {*this, 0}; }
    Iterator end() const { return {*this, Count()}; }
    operator std::span<const T>() const { return {Data(), static_cast<size_t>(Count())}; }  // until it grows

    // The list must have been allocated.
    T& Add(const T& value) const {
        const T copy = value;  // the value may be an element that moves
        if (_header->Count == _header->Capacity) Grow(_header->Capacity < 8 ? 8 : _header->Capacity * 2);
        T& added = Data()[_header->Count++];
        return added = copy;
    }
    void RemoveAt(int index) const {  // the order of the others is kept
        T* at = Data() + index;
        const uint32_t behind = _header->Count - static_cast<uint32_t>(index) - 1;
        std::memmove(static_cast<void*>(at), at + 1, sizeof(T) * behind);
        --_header->Count;
    }
    bool Remove(const T& value) const {  // the first equal one
        const int index = IndexOf(value);
        if (index < 0) return false;
        RemoveAt(index);
        return true;
    }
    int IndexOf(const T& value) const {
        for (int i = 0; i < Count(); ++i)
            if (Data()[i] == value) return i;
        return -1;
    }
    bool Contains(const T& value) const { return IndexOf(value) >= 0; }
    void Clear() const {
        if (_header) _header->Count = 0;
    }
    void Grow(uint32_t capacity) const {
        const uint32_t elements = _memory->Allocate(capacity * uint64_t{sizeof(T)});
        if (_header->Elements) {
            std::memcpy(_memory->At(elements), _memory->At(_header->Elements), sizeof(T) * _header->Count);
            _memory->Free(_header->Elements, _header->Capacity * static_cast<uint32_t>(sizeof(T)));
        }
        _header->Elements = elements;
        _header->Capacity = capacity;
    }

private:
    FrameMemory* _memory = nullptr;
    CollectionHeader* _header = nullptr;
};

template <class K, class V>
struct DictEntry {
    K Key;
    V Value;
};

// Keys with values, in the order in which the keys were added. Made for the few dozen keys that a battle needs.
template <class K, class V>
class Dict {
public:
    using Entry = DictEntry<K, V>;

    Dict() = default;
    Dict(FrameMemory& memory, uint32_t offset) : _entries(memory, offset) {}

    explicit operator bool() const { return bool(_entries); }
    int Count() const { return _entries.Count(); }
    V* TryGet(const K& key) const {
        Entry* entry = _entries.Data();
        for (int left = Count(); left > 0; --left, ++entry)
            if (entry->Key == key) return &entry->Value;
        return nullptr;
    }
    bool Contains(const K& key) const { return TryGet(key) != nullptr; }
    V& GetOrAdd(const K& key) const {  // a new value is all zero
        if (V* value = TryGet(key)) return *value;
        return _entries.Add(Entry{key, V{}}).Value;
    }
    void Set(const K& key, const V& value) const { GetOrAdd(key) = value; }
    bool Remove(const K& key) const {
        V* value = TryGet(key);
        if (!value) return false;
        for (int i = 0; i < Count(); ++i)
            if (&_entries[i].Value == value) return _entries.RemoveAt(i), true;
        return false;
    }
    void Clear() const { _entries.Clear(); }
    auto begin() const { return _entries.begin(); }
    auto end() const { return _entries.end(); }
    const List<Entry>& Entries() const { return _entries; }

private:
    List<Entry> _entries;
};

// Distinct values, in the order in which they were added.
template <class T>
class Set {
public:
    Set() = default;
    Set(FrameMemory& memory, uint32_t offset) : _elements(memory, offset) {}

    explicit operator bool() const { return bool(_elements); }
    int Count() const { return _elements.Count(); }
    bool Contains(const T& value) const { return _elements.Contains(value); }
    bool Add(const T& value) const { return !Contains(value) && (_elements.Add(value), true); }
    bool Remove(const T& value) const { return _elements.Remove(value); }
    void Clear() const { _elements.Clear(); }
    auto begin() const { return _elements.begin(); }
    auto end() const { return _elements.end(); }
    const List<T>& Elements() const { return _elements; }

private:
    List<T> _elements;
};

// Frame memory with typed collections. Freeing the none reference does nothing; resolving it gives an empty view that
// must not be added to.
class FrameHeap : public FrameMemory {
public:
    using FrameMemory::FrameMemory;
    using FrameMemory::Free;

    template <class T>
    ListPtr<T> AllocateList(int capacity = 8) {
        return {AllocateCollection<T>(capacity)};
    }
    template <class K, class V>
    DictPtr<K, V> AllocateDict(int capacity = 8) {
        return {AllocateCollection<DictEntry<K, V>>(capacity)};
    }
    template <class T>
    SetPtr<T> AllocateSet(int capacity = 8) {
        return {AllocateCollection<T>(capacity)};
    }

    template <class T>
    List<T> Resolve(ListPtr<T> reference) {
        return {*this, reference.Offset};
    }
    template <class K, class V>
    Dict<K, V> Resolve(DictPtr<K, V> reference) {
        return {*this, reference.Offset};
    }
    template <class T>
    Set<T> Resolve(SetPtr<T> reference) {
        return {*this, reference.Offset};
    }

    template <class T>
    void Free(ListPtr<T> reference) {
        FreeCollection<T>(reference.Offset);
    }
    template <class K, class V>
    void Free(DictPtr<K, V> reference) {
        FreeCollection<DictEntry<K, V>>(reference.Offset);
    }
    template <class T>
    void Free(SetPtr<T> reference) {
        FreeCollection<T>(reference.Offset);
    }

private:
    template <class T>
    uint32_t AllocateCollection(int capacity) {
        const uint32_t offset = Allocate(sizeof(CollectionHeader));
        if (capacity > 0) List<T>(*this, offset).Grow(static_cast<uint32_t>(capacity));
        return offset;
    }
    template <class T>
    void FreeCollection(uint32_t offset) {
        if (offset == 0) return;
        const CollectionHeader header = *static_cast<CollectionHeader*>(At(offset));
        if (header.Elements) Free(header.Elements, header.Capacity * static_cast<uint32_t>(sizeof(T)));
        Free(offset, sizeof(CollectionHeader));
    }
};

}  // namespace SimKit
