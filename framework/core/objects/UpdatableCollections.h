// Sets that are walked while their own elements add and remove each other: a pass visits what was there when it began,
// in the order of adding.
#pragma once
#include <cstddef>
#include <cstdint>
#include <map>
#include <mutex>
#include <unordered_map>
#include <utility>
#include <vector>

#include "framework/services/Logger.h"

namespace Ostrels {

/// A set that remembers the order of adding.
template <class T, class Hash = std::hash<T>>
class OrderedSet {
public:
    bool Add(T element) {
        if (!_places.emplace(element, _next).second) return false;
        _elements.emplace_hint(_elements.end(), _next++, std::move(element));
        return true;
    }
    bool Remove(const T& element) {
        const auto place = _places.find(element);
        if (place == _places.end()) return false;
        _elements.erase(place->second);
        _places.erase(place);
        return true;
    }
    bool Contains(const T& element) const { return _places.contains(element); }
    size_t Count() const { return _elements.size(); }
    void Clear() {
        _elements.clear();
        _places.clear();
    }
    void CopyTo(std::vector<T>& list) const {
        list.reserve(list.size() + _elements.size());
        for (const auto& [place, element] : _elements) list.push_back(element);
    }

private:
    std::map<uint64_t, T> _elements;
    std::unordered_map<T, uint64_t, Hash> _places;
    uint64_t _next = 0;
};

/// Storage of one pass, emptied also when an exception ends it.
template <class T>
class Snapshot {
public:
    explicit Snapshot(std::vector<T>& storage) : _storage(storage) {}
    ~Snapshot() { _storage.clear(); }
    Snapshot(const Snapshot&) = delete;
    Snapshot& operator=(const Snapshot&) = delete;

private:
    std::vector<T>& _storage;
};

/// Logs the exception of an element and goes on with the next. An element removed during the pass is still visited, so
/// the callback checks what it must not touch any more. Passes of one collection are not nested.
template <class T>
class UpdatableHash {
public:
    /// Free for the owner.
    int32_t Priority = 0;

    bool Add(T element) { return _hash.Add(std::move(element)); }
    void Remove(const T& element) { _hash.Remove(element); }
    bool Contains(const T& element) const { return _hash.Contains(element); }
    size_t Count() const { return _hash.Count(); }
    void Clear() { _hash.Clear(); }

    template <class Callback>
    void ForEach(Callback&& callback) {
        if (_hash.Count() == 0) return;
        const Snapshot<T> pass(_copy);
        _hash.CopyTo(_copy);
        for (size_t i = 0; i < _copy.size(); i++) {
            Guarded([&] { callback(_copy[i]); });
        }
    }

private:
    OrderedSet<T> _hash;
    std::vector<T> _copy;
};

/// Exceptions of the callback end the pass and reach the caller.
template <class T, class Hash = std::hash<T>>
class UpdatableList : public OrderedSet<T, Hash> {
public:
    template <class Callback>
    void Update(Callback&& callback) {
        const Snapshot<T> pass(_auxElements);
        this->CopyTo(_auxElements);
        for (size_t i = 0; i < _auxElements.size(); i++) callback(_auxElements[i]);
    }

private:
    std::vector<T> _auxElements;
};

/// A map whose values are walked; exceptions reach the caller.
template <class TKey, class TValue>
class UpdatableDictionary : public std::map<TKey, TValue> {
public:
    template <class Callback>
    void Update(Callback&& callback) {
        const Snapshot<TValue> pass(_auxElements);
        for (const auto& [key, value] : *this) _auxElements.push_back(value);
        for (size_t i = 0; i < _auxElements.size(); i++) callback(_auxElements[i]);
    }
    void Clean() { this->clear(); }

private:
    std::vector<TValue> _auxElements;
};

/// A set that any thread may change, also while another one walks it.
template <class T>
class ConcurrentUpdatableList {
public:
    bool Add(T element) {
        const std::lock_guard lock(_mutex);
        return _elements.Add(std::move(element));
    }
    bool Remove(const T& element) {
        const std::lock_guard lock(_mutex);
        return _elements.Remove(element);
    }
    void Clear() {
        const std::lock_guard lock(_mutex);
        _elements.Clear();
    }
    template <class Callback>
    void Update(Callback&& callback) {
        std::vector<T> elements;
        {
            const std::lock_guard lock(_mutex);
            _elements.CopyTo(elements);
        }
        for (T& element : elements) callback(element);
    }

private:
    std::mutex _mutex;
    OrderedSet<T> _elements;
};

}  // namespace Ostrels
