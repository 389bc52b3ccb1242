#pragma once
#include <algorithm>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

namespace Ostrels {

/// Records that screens may hold on to while the container is loaded anew: by id, and in the order in which they came.
template <class T>
class RecordsById {
public:
    using Ptr = std::shared_ptr<T>;

    /// Live: good until the next change.
    const std::vector<Ptr>& List() const { return _list; }
    bool IsEmpty() const { return _list.empty(); }

    /// Null when there is none.
    Ptr Find(const std::string& id) const {
        const auto found = _byId.find(id);
        return found == _byId.end() ? nullptr : found->second;
    }
    bool TryGet(const std::string& id, Ptr& record) const { return (record = Find(id)) != nullptr; }
    bool Contains(const std::string& id) const { return _byId.contains(id); }

    /// False when the id is taken; then nothing changes.
    bool Add(const std::string& id, Ptr record) {
        if (!_byId.emplace(id, record).second) return false;
        _list.push_back(std::move(record));
        return true;
    }
    /// Takes the place of the record with that id, if there is one.
    void Set(const std::string& id, Ptr record) {
        const auto [found, isNew] = _byId.try_emplace(id, record);
        if (isNew) {
            _list.push_back(std::move(record));
            return;
        }
        std::ranges::replace(_list, found->second, record);
        found->second = std::move(record);
    }
    bool Remove(const std::string& id) {
        const auto found = _byId.find(id);
        if (found == _byId.end()) return false;
        std::erase(_list, found->second);
        _byId.erase(found);
        return true;
    }
    void Clear() {
        _list.clear();
        _byId.clear();
    }

private:
    std::vector<Ptr> _list;
    std::unordered_map<std::string, Ptr> _byId;
};

}  // namespace Ostrels
