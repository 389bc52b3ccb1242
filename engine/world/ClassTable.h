#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "engine/world/ClassInfo.h"
#include "engine/world/Component.h"

namespace Engine {

/// A short form in templates: "text": "Hello" means {"Text": {"_text": "Hello"}}. Without a field, the value holds the
/// fields of the class itself.
struct Shorthand {
    std::string Key;
    std::string Class;
    std::string Field;
};

/// A field whose value may be a symbol that a component of its own looks after: with {"term", "Text", "_text",
/// "LocalizeComponent", "_term"}, the text "term:Shop/title" gives the object a LocalizeComponent for "Shop/title".
struct Caretaker {
    std::string Symbol;
    std::string Class, Field;
    std::string Component, ComponentField;
};

/// The classes that templates may name. Each library has one function that adds its own, in a deliberate order.
class ClassTable {
public:
    template <class T>
    void Add() {
        Add(ClassInfoOf<T>());
    }
    /// A second class of the same name is a mistake: it is logged and the first stays.
    void Add(const ClassInfo& info);

    /// Null when there is none.
    const ClassInfo* Find(std::string_view name) const;
    const ClassInfo* Find(std::type_index type) const;
    const std::vector<const ClassInfo*>& All() const { return _all; }

    void AddShorthand(std::string key, std::string className, std::string field = {}) {
        _shorthands.push_back({std::move(key), std::move(className), std::move(field)});
    }
    const Shorthand* FindShorthand(std::string_view key) const;
    const std::vector<Shorthand>& Shorthands() const { return _shorthands; }

    void AddCaretaker(Caretaker caretaker) { _caretakers.push_back(std::move(caretaker)); }
    const std::vector<Caretaker>& Caretakers() const { return _caretakers; }

    /// An idle instance of a class that can be made, to ask what it is; it belongs to no object.
    const Component& Sample(const ClassInfo& info) const;

private:
    std::vector<const ClassInfo*> _all;
    std::unordered_map<std::string_view, const ClassInfo*> _byName;
    std::unordered_map<std::type_index, const ClassInfo*> _byType;
    std::vector<Shorthand> _shorthands;
    std::vector<Caretaker> _caretakers;
    mutable std::unordered_map<const ClassInfo*, std::unique_ptr<Component>> _samples;
};

}  // namespace Engine
