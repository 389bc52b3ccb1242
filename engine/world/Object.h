// Everything that others may hold on to while it can disappear: scene objects, components, assets.
#pragma once
#include <cstdint>
#include <type_traits>

namespace Engine {

template <class T>
class Ref;

/// Base of all that a Ref can point to. Main thread only.
class Object {
public:
    Object();
    virtual ~Object();
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

private:
    template <class T>
    friend class Ref;
    static uint32_t GenerationOf(uint32_t slot);

    uint32_t _slot;
    uint32_t _generation;
};

/// A weak reference: reads as missing once its target is destroyed. Hold this in members, never a raw pointer.
/// T may be a scene object, a component, an asset or an interface that such a class implements.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* target) : _target(target) {
        if (!target) return;
        const Object* object;
        if constexpr (std::is_base_of_v<Object, T>) {
            object = target;
        } else {
            object = dynamic_cast<const Object*>(target);
        }
        if (!object) {
            _target = nullptr;
            return;
        }
        _slot = object->_slot;
        _generation = object->_generation;
    }
    template <class U>
    requires(std::is_convertible_v<U*, T*> && !std::is_same_v<U, T>) Ref(const Ref<U>& other)
        : Ref(static_cast<T*>(other.Get())) {}

    /// The target, or null when there is none or it has been destroyed.
    T* Get() const { return _target && Object::GenerationOf(_slot) == _generation ? _target : nullptr; }
    T* operator->() const { return Get(); }
    T& operator*() const { return *Get(); }
    explicit operator bool() const { return Get() != nullptr; }

    /// Same target; a reference whose target is gone equals an empty one.
    friend bool operator==(const Ref& a, const Ref& b) { return a.Get() == b.Get(); }
    friend bool operator==(const Ref& a, const T* b) { return a.Get() == b; }
    friend bool operator==(const Ref& a, std::nullptr_t) { return a.Get() == nullptr; }

private:
    T* _target = nullptr;
    uint32_t _slot = 0;
    uint32_t _generation = 0;
};

}  // namespace Engine
