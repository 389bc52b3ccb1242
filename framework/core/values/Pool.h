#pragma once
#include <concepts>
#include <cstdint>
#include <functional>
#include <iterator>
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
    /// For every object that is idle now. Nobody else gets one of them meanwhile; the callback may use the pool.
    template <class Callback>
    void ForEach(Callback&& callback) {
        Visit visit(*this);
        for (const std::unique_ptr<T>& object : visit.Objects) callback(*object);
    }
    void Clear() override {
        std::vector<std::unique_ptr<T>> cleared;
        const std::lock_guard lock(_mutex);
        cleared.swap(_objects);
        _clears++;
    }

private:
    /// Takes all idle objects out and brings them back at its end, unless the pool was cleared meanwhile.
    struct Visit {
        explicit Visit(Pool& pool) : Owner(pool) {
            const std::lock_guard lock(pool._mutex);
            Objects.swap(pool._objects);
            Clears = pool._clears;
        }
        ~Visit() {
            const std::lock_guard lock(Owner._mutex);
            if (Clears != Owner._clears) return;
            std::move(Objects.begin(), Objects.end(), std::back_inserter(Owner._objects));
        }
        Visit(const Visit&) = delete;
        Visit& operator=(const Visit&) = delete;

        Pool& Owner;
        std::vector<std::unique_ptr<T>> Objects;
        uint64_t Clears;
    };

    std::unique_ptr<Poolable> GetAny() override { return Get(); }
    void ReturnAny(std::unique_ptr<Poolable> item) override { Return(Cast<T>(std::move(item))); }

    std::mutex _mutex;
    std::vector<std::unique_ptr<T>> _objects;
    uint64_t _clears = 0;
    std::function<std::unique_ptr<T>()> _objectGenerator;
    std::function<void(T&)> _objectReturn;
};

}  // namespace Ostrels
