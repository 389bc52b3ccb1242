#pragma once
#include <string>

#include "common/json/JsonNode.h"
#include "simulation/kit/Asset.h"
#include "simulation/kit/Fields.h"

// A readable form of any record, made from its description: how people find out where two peers began to differ.
namespace SimKit {

using Common::JsonNode;

template <class T>
JsonNode DumpValue(FrameHeap& heap, const T& value);

template <class T>
JsonNode DumpElements(FrameHeap& heap, const List<T>& list) {
    if (!list) return {};
    JsonNode array(JsonNode::Kind::Array);
    for (const T& element : list) array.Append(DumpValue(heap, element));
    return array;
}

template <class K, class V>
JsonNode DumpValue(FrameHeap& heap, const DictEntry<K, V>& entry) {
    JsonNode node;
    node.Add("key", DumpValue(heap, entry.Key));
    node.Add("value", DumpValue(heap, entry.Value));
    return node;
}
template <class T>
JsonNode DumpValue(FrameHeap& heap, const ListPtr<T>& list) {
    return DumpElements(heap, heap.Resolve(list));
}
template <class K, class V>
JsonNode DumpValue(FrameHeap& heap, const DictPtr<K, V>& dict) {
    return DumpElements(heap, heap.Resolve(dict).Entries());
}
template <class T>
JsonNode DumpValue(FrameHeap& heap, const SetPtr<T>& set) {
    return DumpElements(heap, heap.Resolve(set).Elements());
}

template <class T>
JsonNode DumpValue(FrameHeap& heap, const T& value) {
    if constexpr (DescribedRecord<T>) {
        JsonNode node(JsonNode::Kind::Object);
        ForEachField<T>([&](const auto& field) {
            std::string_view name = field.Name;
            if (name.ends_with("Ptr")) name.remove_suffix(3);
            node.Add(name, DumpValue(heap, value.*field.Pointer));
        });
        return node;
    } else if constexpr (std::is_same_v<T, Bool32>) {
        return JsonNode(bool(value));
    } else if constexpr (std::is_enum_v<T>) {
        return JsonNode(static_cast<int64_t>(value));
    } else if constexpr (std::is_integral_v<T>) {
        return JsonNode(value);
    } else if constexpr (requires { value.RawValue; }) {
        return JsonNode(value.RawValue);  // in 1/65536
    } else if constexpr (std::is_same_v<T, EntityRef>) {
        return value ? JsonNode(std::to_string(value.Index) + "." + std::to_string(value.Version)) : JsonNode();
    } else if constexpr (std::is_same_v<T, PlayerRef>) {
        return value ? JsonNode(value.Slot()) : JsonNode();
    } else if constexpr (requires { value.Dump(heap); }) {
        return value.Dump(heap);
    } else {
        return JsonNode(value.ToString());
    }
}

}  // namespace SimKit
