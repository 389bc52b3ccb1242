#pragma once
#include <map>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "simulation/data/ClassName.h"

namespace Ostrels {

class GameDataFragmentItem;
class IGameDataFragment;

// The classes that game data is made of: the fragments, and the item classes by the names that "type" uses. Built once
// before the first document is loaded; afterwards it is only read, from any thread.
class DataTypeClasses {
public:
    // Adds classes with Add<T>(). The order is kept: fragments load in it.
    using Source = void (*)(DataTypeClasses&);

    ~DataTypeClasses() { Dispose(); }

    // The registry in use; null until one is built.
    static const DataTypeClasses* Instance();

    // Makes this the registry in use, filled with the simulation's classes and those of the further sources. Does
    // nothing while another one is in use. When two classes share a name the registry stays empty and says so.
    bool Initialize(const std::vector<Source>& further = {});
    void Dispose();

    template <class T>
    void Add() {
        static_assert(!std::is_abstract_v<T>, "only concrete classes can be made from data");
        const std::string_view name = ClassName<T>();
        if constexpr (std::is_base_of_v<IGameDataFragment, T>) {
            for (const Fragment& other : _fragments) RefuseTwice(name, other.Name == name);
            _fragments.push_back({name, []() -> std::unique_ptr<IGameDataFragment> { return std::make_unique<T>(); }});
        } else {
            const CreateItemFunction create = []() -> std::unique_ptr<GameDataFragmentItem> {
                return std::make_unique<T>();
            };
            RefuseTwice(name, !_items.try_emplace(name, create).second);
        }
    }

    std::vector<std::unique_ptr<IGameDataFragment>> CreateFragments() const;
    // Null for a name that is no item class.
    std::unique_ptr<GameDataFragmentItem> CreateItem(std::string_view className) const;
    std::vector<std::string_view> ItemClassNames() const;

private:
    using CreateItemFunction = std::unique_ptr<GameDataFragmentItem> (*)();
    struct Fragment {
        std::string_view Name;
        std::unique_ptr<IGameDataFragment> (*Create)();
    };
    static void RefuseTwice(std::string_view name, bool twice) {
        if (twice) throw std::runtime_error("Two data classes are called " + std::string(name));
    }

    std::vector<Fragment> _fragments;
    std::map<std::string_view, CreateItemFunction> _items;
};

}  // namespace Ostrels
