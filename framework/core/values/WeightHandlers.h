#pragma once
#include <algorithm>
#include <cstdint>
#include <vector>

namespace Ostrels {

/// Somebody who asks for a visual value, with as much influence as its weight; 0 is none.
class IWeightHandler {
public:
    virtual ~IWeightHandler() = default;
    virtual uint16_t Weight() const = 0;
};

/// All who ask for one visual value. Its owner blends the requests each frame: the sum of value times weight, divided
/// by the total weight. With a total of 0 nobody asks. T is an IWeightHandler that can tell what it asks for.
template <class T>
class WeightHandlers {
public:
    /// Drops every handler.
    void Initialize() { _handlers.clear(); }
    /// A handler removes itself before it goes.
    void Add(T* handler) {
        if (std::find(_handlers.begin(), _handlers.end(), handler) == _handlers.end()) _handlers.push_back(handler);
    }
    void Remove(T* handler) { std::erase(_handlers, handler); }
    int32_t GetTotalWeight() const {
        int32_t total = 0;
        for (const T* handler : _handlers) total += handler->Weight();
        return total;
    }
    const std::vector<T*>& Handlers() const { return _handlers; }

private:
    std::vector<T*> _handlers;
};

}  // namespace Ostrels
