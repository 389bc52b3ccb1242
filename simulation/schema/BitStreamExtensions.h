#pragma once
#include <vector>

#include "common/DateTime.h"
#include "simulation/kit/BitStream.h"

// Values that a bit stream doesn't know itself. Like the stream they read or write, as its mode says.
namespace Ostrels::BitStreamExtensions {

struct SerializeItem {
    void operator()(SimKit::BitStream& stream, auto& item) const {
        if constexpr (requires { item.Serialize(stream); })
            item.Serialize(stream);
        else
            stream.Serialize(item);
    }
};

// The number of elements, then each in order. Reading replaces the list.
template <class T, class Item = SerializeItem>
void SerializeList(SimKit::BitStream& stream, std::vector<T>& list, const Item& serializeItem = {}) {
    uint32_t count = static_cast<uint32_t>(list.size());
    stream.SerializeCount(count);
    if (stream.Writing()) {
        for (T& element : list) serializeItem(stream, element);
        return;
    }
    list.clear();
    for (uint32_t i = 0; i < count && !stream.Failed(); ++i) serializeItem(stream, list.emplace_back());
}

inline void SerializeDateTime(SimKit::BitStream& stream, Common::DateTime& time) {
    stream.Serialize(time.Ticks);
}

}  // namespace Ostrels::BitStreamExtensions
