#pragma once
#include <functional>
#include <memory>
#include <mutex>
#include <stdexcept>
#include <vector>

namespace Ostrels {

/// Idle objects to use again. May be used from any thread; the callbacks run on the calling one.
template <class T>
class Pool {
public:
    /// `objectReturn` is optional and prepares every object that enters the pool, also the first ones.
    explicit Pool(std::function<std::unique_ptr<T>()> objectGenerator, std::function<void(T&)> objectReturn = {},
                  int initialCapacity = 0)
        : _objectGenerator(std::move(objectGenerator)), _objectReturn(std::move(objectReturn)) {
        if (!_objectGenerator) throw std::invalid_argument("objectGenerator");
        for (int i = 0; i < initialCapacity; i++) Return(_objectGenerator());
    }

    /// An idle object, or a new one when there is none.
    std::unique_ptr<T> Get() {
        {
            const std::lock_guard lock(_mutex);
            if (!_objects.empty()) {
                std::unique_ptr<T> object = std::move(_objects.back());
                _objects.pop_back();
                return object;
            }
        }
        return _objectGenerator();
    }
    void Return(std::unique_ptr<T> item) {
        if (!item) return;
        if (_objectReturn) _objectReturn(*item);
        const std::lock_guard lock(_mutex);
        _objects.push_back(std::move(item));
    }
    /// For every object that is idle now.
    template <class Callback>
    void ForEach(Callback&& callback) {
        const std::lock_guard lock(_mutex);
        for (const std::unique_ptr<T>& object : _objects) callback(*object);
    }
    void Clear() {
        const std::lock_guard lock(_mutex);
        _objects.clear();
    }

private:
    std::mutex _mutex;
    std::vector<std::unique_ptr<T>> _objects;
    std::function<std::unique_ptr<T>()> _objectGenerator;
    std::function<void(T&)> _objectReturn;
};

}  // namespace Ostrels
