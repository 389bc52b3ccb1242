/*
 * Looks up fields, functions, classes and shorthands by name or type, and answers null for
 * whatever is unknown. Registration fills three views of the same tables, which later lookups
 * read. The class table stores pointers and views of names, so a ClassInfo has to outlive it.
 */
#include "engine/world/ClassTable.h"

#include "engine/world/Log.h"

namespace Engine {

const FieldInfo* ClassInfo::FindField(std::string_view name) const {
    // From the back, because a class may narrow the meaning of a field of its base.
    for (auto field = Fields.rbegin(); field != Fields.rend(); ++field) {
        if (field->Name == name) return &*field;
    }
    return nullptr;
}

const MethodInfo* ClassInfo::FindMethod(std::string_view name) const {
    for (auto method = Methods.rbegin(); method != Methods.rend(); ++method) {
        if (method->Name == name) return &*method;
    }
    return nullptr;
}

void ClassTable::Add(const ClassInfo& info) {
    // Adding the same table twice is silently ignored; only a different one under a taken name is
    // an error.
    if (!_byName.emplace(info.Name, &info).second) {
        if (_byName[info.Name] != &info) Log::Error("Two classes are called " + info.Name);
        return;
    }
    _byType.emplace(info.Type, &info);
    _all.push_back(&info);
}

const ClassInfo* ClassTable::Find(std::string_view name) const {
    const auto found = _byName.find(name);
    return found == _byName.end() ? nullptr : found->second;
}

const ClassInfo* ClassTable::Find(std::type_index type) const {
    const auto found = _byType.find(type);
    return found == _byType.end() ? nullptr : found->second;
}

const Shorthand* ClassTable::FindShorthand(std::string_view key) const {
    const auto found = std::find_if(_shorthands.begin(), _shorthands.end(),
                                    [key](const Shorthand& shorthand) { return shorthand.Key == key; });
    return found == _shorthands.end() ? nullptr : &*found;
}

// Needs a Make that is not null. The instance is made on the first request and kept for later
// ones.
const Component& ClassTable::Sample(const ClassInfo& info) const {
    std::unique_ptr<Component>& sample = _samples[&info];
    if (!sample) sample = info.Make();
    return *sample;
}

}  // namespace Engine
