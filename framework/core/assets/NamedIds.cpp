/*
 * Builds a look-up from id to name out of the authored list and answers queries from it in both
 * directions. Init has to run before the list's entries can be found; names from Add live in the
 * look-up alone.
 */
#include "framework/core/assets/NamedIds.h"

#include "framework/core/values/IntUtils.h"
#include "framework/services/Logger.h"

namespace Ostrels {

void NamedIds::Init() {
    // Without this a second Init would find its own ids taken. It also drops names that Add
    // brought in.
    _namesPerId.clear();
    for (Item& item : _list) {
        // An item without an id keeps the same one in every run.
        if (item.UniqueID == 0) item.UniqueID = IntUtils::GetDeterministicHashCode(item.Name);
        // emplace keeps the entry that is there, so the earlier item holds on to its id.
        if (!_namesPerId.emplace(item.UniqueID, item.Name).second) {
            Logger::LogError("The id " + std::to_string(item.UniqueID) + " of \"" + item.Name + "\" is taken already");
            item.UniqueID = Add(item.Name);
        }
    }
}

int32_t NamedIds::Add(const std::string& name) {
    const int32_t id = IntUtils::GenerateId([this](int32_t taken) { return _namesPerId.contains(taken); });
    _namesPerId.emplace(id, name);
    return id;
}

bool NamedIds::TryGetName(int32_t id, std::string& name) const {
    const auto found = _namesPerId.find(id);
    name = found == _namesPerId.end() ? "" : found->second;
    return found != _namesPerId.end();
}

// Walks through the whole look-up, so it costs more than TryGetName. A miss sets the id to 0.
bool NamedIds::TryGetId(const std::string& name, int32_t& id) const {
    const auto found =
        std::find_if(_namesPerId.begin(), _namesPerId.end(), [&](const auto& entry) { return entry.second == name; });
    id = found == _namesPerId.end() ? 0 : found->first;
    return found != _namesPerId.end();
}

}  // namespace Ostrels
