#pragma once
#include <concepts>
#include <functional>
#include <memory>
#include <mutex>
#include <stdexcept>
#include <vector>

namespace Ostrels {

/// Base of what a pool can hold.
class Poolable {
public:
    virtual ~Poolable() = default;
};

/// A pool for those who do not know its class.
class IPool {
public:
    virtual ~IPool() = default;

    /// Null when the object is no U; it has left the pool all the same.
    template <std::derived_from<Poolable> U>
    std::unique_ptr<U> GetObject() {
        return Cast<U>(GetAny());
    }
    /// An item of a foreign class is not kept.
    void Return(std::unique_ptr<Poolable> item) { ReturnAny(std::move(item)); }
    virtual void Clear() = 0;

protected:
    template <class U>
    static std::unique_ptr<U> Cast(std::unique_ptr<Poolable> object) {
        U* const cast = dynamic_cast<U*>(object.get());
        if (cast) object.release();
        return std::unique_ptr<U>(cast);
    }

private:
    virtual std::unique_ptr<Poolable> GetAny() = 0;
    virtual void ReturnAny(std::unique_ptr<Poolable> item) = 0;
};

/// Idle objects to use again. May be used from any thread; the callbacks run on the calling one.
template <std::derived_from<Poolable> T>
class Pool : public IPool {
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
    void Clear() override {
        const std::lock_guard lock(_mutex);
        _objects.clear();
    }

private:
    std::unique_ptr<Poolable> GetAny() override { return Get(); }
    void ReturnAny(std::unique_ptr<Poolable> item) override { Return(Cast<T>(std::move(item))); }

    std::mutex _mutex;
    std::vector<std::unique_ptr<T>> _objects;
    std::function<std::unique_ptr<T>()> _objectGenerator;
    std::function<void(T&)> _objectReturn;
};

}  // namespace Ostrels
