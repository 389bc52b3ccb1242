#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "simulation/kit/Log.h"

namespace SimKit {

// Ends a subscription when it is disposed or destroyed. Outliving the publisher is harmless.
class Subscription {
public:
    Subscription() = default;
    explicit Subscription(std::weak_ptr<bool> active) : _active(std::move(active)) {}
    Subscription(Subscription&&) = default;
    Subscription& operator=(Subscription&& other) {
        Dispose();
        _active = std::move(other._active);
        return *this;
    }
    ~Subscription() { Dispose(); }

    void Dispose() {
        if (const auto active = _active.lock()) *active = false;
        _active.reset();
    }

private:
    std::weak_ptr<bool> _active;
};

// Calls its subscribers in the order in which they came. They may subscribe and dispose while being called; who comes
// during a call is not called in it. What one of them throws is logged, and the others are called all the same.
template <class... Args>
class Publisher {
public:
    [[nodiscard]] Subscription Subscribe(std::function<void(Args...)> call, bool once = false) {
        auto active = std::make_shared<bool>(true);
        _subscribers.push_back({active, std::move(call), once});
        return Subscription(active);
    }

    void Publish(Args... args) {
        ++_publishing;
        const size_t count = _subscribers.size();
        for (size_t i = 0; i < count; ++i) {
            if (!*_subscribers[i].Active) continue;
            if (_subscribers[i].Once) *_subscribers[i].Active = false;
            const auto call = _subscribers[i].Call;  // a copy: subscribing may move the list
            try {
                call(args...);
            } catch (const std::exception& error) {
                Log::Exception(Log::Format("A subscriber failed: {0}", error.what()));
            }
        }
        if (--_publishing == 0) std::erase_if(_subscribers, [](const Subscriber& s) { return !*s.Active; });
    }

    void Clear() {
        for (Subscriber& subscriber : _subscribers) *subscriber.Active = false;
    }

private:
    struct Subscriber {
        std::shared_ptr<bool> Active;
        std::function<void(Args...)> Call;
        bool Once;
    };
    std::vector<Subscriber> _subscribers;
    int _publishing = 0;
};

}  // namespace SimKit
