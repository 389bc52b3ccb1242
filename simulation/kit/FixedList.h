#pragma once
#include <cstdint>
#include <span>

namespace SimKit {

// Up to so many values, kept in place: for answers that nobody has to free. What doesn't fit is left out.
template <class T, int Most>
class FixedList {
public:
    int Count() const { return _count; }
    bool Empty() const { return _count == 0; }
    bool Contains(const T& value) const {
        for (const T& known : *this)
            if (known == value) return true;
        return false;
    }
    bool Add(const T& value) {
        if (_count == Most) return false;
        _values[_count++] = value;
        return true;
    }
    void RemoveAt(int index) {  // the order of the others is kept
        for (--_count; index < _count; ++index) _values[index] = _values[index + 1];
    }
    void Clear() { _count = 0; }

    T& operator[](int index) { return _values[index]; }
    const T& operator[](int index) const { return _values[index]; }
    const T* begin() const { return _values; }
    const T* end() const { return _values + _count; }
    operator std::span<const T>() const { return {_values, static_cast<size_t>(_count)}; }

private:
    T _values[Most] = {};
    int _count = 0;
};

}  // namespace SimKit
