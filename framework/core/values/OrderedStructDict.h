#pragma once
#include <algorithm>
#include <concepts>
#include <cstddef>
#include <unordered_map>
#include <utility>
#include <vector>

namespace Ostrels {

/// Value records by key, in the order of adding. A record is changed by a callback that works on a copy, which then
/// replaces the stored one: changes that the callback makes to the same record on another way are lost, those to other
/// records stay. A callback may add records; it must not remove any.
template <class TKey, class TValue>
class OrderedStructDict {
public:
    /// False when the key is present; then nothing changes.
    bool Add(const TKey& key, TValue value) {
        if (!_dict.emplace(key, std::move(value)).second) return false;
        _list.push_back(key);
        return true;
    }
    void Remove(const TKey& key) {
        if (_dict.erase(key) > 0) _list.erase(std::find(_list.begin(), _list.end(), key));
    }
    /// Replaces the record; an absent key stays absent.
    void Update(const TKey& key, TValue newValue) {
        const auto found = _dict.find(key);
        if (found != _dict.end()) found->second = std::move(newValue);
    }
    template <class Action>
    requires std::invocable<Action&, TValue&>
    void Update(const TKey& key, Action&& action) {
        const auto found = _dict.find(key);
        if (found == _dict.end()) return;
        TValue copy = found->second;
        action(copy);
        Update(key, std::move(copy));
    }
    /// Oldest first; records added by the action are reached in the same walk.
    template <class Action>
    void Iterate(Action&& action) {
        for (size_t i = 0; i < _list.size(); i++) {
            const TKey key = _list[i];
            Update(key, action);
        }
    }
    /// Newest first.
    template <class Condition>
    void RemoveElements(Condition&& condition) {
        for (size_t i = _list.size(); i-- > 0;) {
            const auto found = _dict.find(_list[i]);
            if (condition(std::as_const(found->second))) {
                _dict.erase(found);
                _list.erase(_list.begin() + static_cast<std::ptrdiff_t>(i));
            }
        }
    }
    bool Contains(const TKey& key) const { return _dict.contains(key); }
    /// A copy, or an empty record when the key is absent.
    TValue GetValue(const TKey& key) const {
        const auto found = _dict.find(key);
        return found == _dict.end() ? TValue{} : found->second;
    }
    std::vector<TValue> ValuesInOrder() const {
        std::vector<TValue> values;
        for (const TKey& key : _list) values.push_back(_dict.at(key));
        return values;
    }
    size_t Count() const { return _dict.size(); }
    void Clear() {
        _dict.clear();
        _list.clear();
    }

private:
    std::unordered_map<TKey, TValue> _dict;
    std::vector<TKey> _list;
};

}  // namespace Ostrels
