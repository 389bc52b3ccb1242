// A list of listeners that may add and remove themselves and each other while it is being raised.
#pragma once
#include <cstdint>
#include <functional>
#include <utility>
#include <vector>

namespace Engine {

template <class... Args>
class Event {
public:
    using Listener = std::function<void(Args...)>;
    using Id = uint32_t;

    /// Adds a run-time listener; the id takes it out again.
    Id Add(Listener listener) { return Add(std::move(listener), false); }
    /// Adds a listener that belongs to the template; RemoveAll leaves it in place.
    Id AddAuthored(Listener listener) { return Add(std::move(listener), true); }

    void Remove(Id id) {
        std::erase_if(_listeners, [id](const Entry& entry) { return entry.Key == id; });
    }
    /// Removes every run-time listener.
    void RemoveAll() {
        std::erase_if(_listeners, [](const Entry& entry) { return !entry.Authored; });
    }
    bool IsEmpty() const { return _listeners.empty(); }

    /// Calls all that listened when the call began, in the order in which they were added.
    void Raise(Args... args) const {
        const std::vector<Entry> snapshot = _listeners;
        for (const Entry& entry : snapshot) entry.Call(args...);
    }

private:
    struct Entry {
        Id Key;
        bool Authored;
        Listener Call;
    };
    Id Add(Listener listener, bool authored) {
        _listeners.push_back({++_lastId, authored, std::move(listener)});
        return _lastId;
    }

    std::vector<Entry> _listeners;
    Id _lastId = 0;
};

}  // namespace Engine
