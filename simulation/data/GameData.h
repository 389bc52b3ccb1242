#pragma once
#include <future>
#include <memory>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "simulation/data/GameDataFragment.h"

namespace Ostrels {

// The whole game-data document as typed items. Needs a DataTypeClasses in use. After loading it is only read, from any
// thread.
class GameData {
public:
    std::string Version;

    // Loads what is sound and reports the rest to the simulation's log. False when the text is no JSON, or nothing
    // could be loaded at all.
    bool Initialize(std::string_view text);
    bool Initialize(SharedJson document);
    // The text is read at once, the fragments on a worker. Until it is done nobody else may use this object.
    std::future<bool> InitializeAsync(std::string_view text);
    std::future<bool> InitializeAsync(SharedJson document);
    void Dispose();

    // The fragment of exactly that class; null when there is none.
    template <class T>
    const T* GetDataFragment() const {
        for (const auto& owned : _fragments) {
            const IGameDataFragment& fragment = *owned;
            if (typeid(fragment) == typeid(T)) return static_cast<const T*>(&fragment);
        }
        return nullptr;
    }
    template <class T>
    bool TryGetDataFragment(const T*& fragment) const {
        return (fragment = GetDataFragment<T>()) != nullptr;
    }
    const IGameDataFragment* GetDataFragment(std::string_view name) const;
    // The item with that id of a fragment class; null when there is no such fragment or item.
    template <class T>
    const typename T::Item* FindItem(std::string_view id) const {
        const T* fragment = GetDataFragment<T>();
        return fragment ? fragment->Find(id) : nullptr;
    }
    const std::vector<std::unique_ptr<IGameDataFragment>>& Fragments() const { return _fragments; }

private:
    bool InitializeCentralized(SharedJson document);

    std::vector<std::unique_ptr<IGameDataFragment>> _fragments;
};

}  // namespace Ostrels
