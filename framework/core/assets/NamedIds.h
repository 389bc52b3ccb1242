#pragma once
#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/world/ClassInfo.h"

namespace Ostrels {

/// An authored list that gives names to ids.
class NamedIds {
    ENGINE_RECORD(NamedIds) { FIELD(_list); }

public:
    struct Item {
        ENGINE_RECORD(Item) {
            FIELD(Name);
            FIELD(UniqueID);
        }

    public:
        std::string Name;
        int32_t UniqueID = 0;
    };

    NamedIds() = default;
    explicit NamedIds(std::vector<Item> list) : _list(std::move(list)) {}

    const std::vector<Item>& List() const { return _list; }
    /// Fills the look-up from the list. An item without an id gets one from its name; of two with the same id the later
    /// one gets another, and the log names it.
    void Init();
    /// Adds a name for this run only, under a new id.
    int32_t Add(const std::string& name);
    bool TryGetName(int32_t id, std::string& name) const;
    bool TryGetId(const std::string& name, int32_t& id) const;

private:
    std::vector<Item> _list;
    std::unordered_map<int32_t, std::string> _namesPerId;
};

}  // namespace Ostrels
