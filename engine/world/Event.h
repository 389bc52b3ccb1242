// A list of listeners that may add and remove themselves and each other while it is being raised.
#pragma once
#include <algorithm>
#include <cstdint>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

namespace Engine {

/// Listens to an event as long as it lives, as a member of whoever listens. The event may go first.
///
///     _languageListener = language.OnChange.Subscribe([this] { Refresh(); });
class [[nodiscard]] Subscription {
public:
    Subscription() = default;
    Subscription(Subscription&&) = default;
    Subscription& operator=(Subscription&&) = default;

    void Disconnect() { _listener.reset(); }
    bool IsConnected() const { return _listener != nullptr; }

private:
    template <class... Args>
    friend class Event;
    explicit Subscription(std::shared_ptr<void> listener) : _listener(std::move(listener)) {}

    std::shared_ptr<void> _listener;
};

template <class... Args>
class Event {
public:
    using Listener = std::function<void(Args...)>;
    using Id = uint32_t;

    /// Adds a run-time listener; the id takes it out again.
    Id Add(Listener listener) { return Add(std::move(listener), false); }
    /// Adds a listener that goes with the subscription, also when it goes while the event is being raised.
    Subscription Subscribe(Listener listener) {
        auto shared = std::make_shared<Listener>(std::move(listener));
        std::erase_if(_listeners, [](const Entry& entry) { return entry.IsGone(); });
        _listeners.push_back({++_lastId, false, {}, shared});
        return Subscription(std::move(shared));
    }
    /// Adds a listener that belongs to the template; RemoveAll leaves it in place.
    Id AddAuthored(Listener listener) { return Add(std::move(listener), true); }

    void Remove(Id id) {
        std::erase_if(_listeners, [id](const Entry& entry) { return entry.Key == id; });
    }
    /// Removes every run-time listener.
    void RemoveAll() {
        std::erase_if(_listeners, [](const Entry& entry) { return !entry.Authored; });
    }
    bool IsEmpty() const {
        return std::all_of(_listeners.begin(), _listeners.end(), [](const Entry& entry) { return entry.IsGone(); });
    }

    /// Calls all that listened when the call began, in the order in which they were added.
    void Raise(Args... args) const {
        const std::vector<Entry> snapshot = _listeners;
        for (const Entry& entry : snapshot) {
            if (entry.Call) {
                entry.Call(args...);
            } else if (auto listener = entry.Subscribed.lock()) {
                // A copy is called: kept alive by this call, the listener could not end while it runs.
                const Listener call = *listener;
                listener.reset();
                call(args...);
            }
        }
    }

private:
    struct Entry {
        Id Key;
        bool Authored;
        Listener Call;
        std::weak_ptr<Listener> Subscribed;  // instead of Call

        bool IsGone() const { return !Call && Subscribed.expired(); }
    };
    Id Add(Listener listener, bool authored) {
        _listeners.push_back({++_lastId, authored, std::move(listener), {}});
        return _lastId;
    }

    std::vector<Entry> _listeners;
    Id _lastId = 0;
};

}  // namespace Engine
