#pragma once
#include <functional>
#include <string>

#include "common/json/JsonNode.h"
#include "simulation/kit/Asset.h"
#include "simulation/kit/Fields.h"

// A readable form of any record, made from its description: how people find out where two peers began to differ.
namespace SimKit {

using Common::JsonNode;

struct Dumper {
    FrameHeap* Heap = nullptr;                  // of the collections; without it they are left out
    std::function<JsonNode(EntityRef)> Entity;  // how to tell one; otherwise "index.version"

    template <class Reference>
    auto Resolve(Reference reference) const {
        return Heap ? Heap->Resolve(reference) : decltype(Heap->Resolve(reference)){};
    }
};

template <class T>
JsonNode DumpValue(const Dumper& dumper, const T& value);

template <class T>
JsonNode DumpElements(const Dumper& dumper, const List<T>& list) {
    if (!list) return {};
    JsonNode array(JsonNode::Kind::Array);
    for (const T& element : list) array.Append(DumpValue(dumper, element));
    return array;
}

template <class K, class V>
JsonNode DumpValue(const Dumper& dumper, const DictEntry<K, V>& entry) {
    JsonNode node;
    node.Add("key", DumpValue(dumper, entry.Key));
    node.Add("value", DumpValue(dumper, entry.Value));
    return node;
}
template <class T>
JsonNode DumpValue(const Dumper& dumper, const ListPtr<T>& list) {
    return DumpElements(dumper, dumper.Resolve(list));
}
template <class K, class V>
JsonNode DumpValue(const Dumper& dumper, const DictPtr<K, V>& dict) {
    return DumpElements(dumper, dumper.Resolve(dict).Entries());
}
template <class T>
JsonNode DumpValue(const Dumper& dumper, const SetPtr<T>& set) {
    return DumpElements(dumper, dumper.Resolve(set).Elements());
}

template <class T>
JsonNode DumpValue(const Dumper& dumper, const T& value) {
    if constexpr (DescribedRecord<T>) {
        JsonNode node(JsonNode::Kind::Object);
        ForEachField<T>([&](const auto& field) {
            std::string_view name = field.Name;
            if (name.ends_with("Ptr")) name.remove_suffix(3);
            node.Add(name, DumpValue(dumper, value.*field.Pointer));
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
        if (!value) return {};
        if (dumper.Entity) return dumper.Entity(value);
        return JsonNode(std::to_string(value.Index) + "." + std::to_string(value.Version));
    } else if constexpr (std::is_same_v<T, PlayerRef>) {
        return value ? JsonNode(value.Slot()) : JsonNode();
    } else if constexpr (requires { value.Dump(dumper); }) {
        return value.Dump(dumper);
    } else {
        return JsonNode(value.ToString());
    }
}

}  // namespace SimKit
