// Typed reads and writes of JSON members. A read never fails and never logs: it tells whether the member exists and
// leaves the fallback in place otherwise. A member of another kind gives its stored view (see JsonNode).
#pragma once

#include <concepts>
#include <cstdint>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <iterator>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "common/DateTime.h"
#include "common/json/JsonNode.h"

namespace Ostrels {

using Common::DateTime;
using Common::JsonNode;

/// A record that reads itself from a node.
template <class T>
concept JsonDeserializable = std::default_initializable<T> && requires(T value, const JsonNode& json) {
    value.Deserialize(json);
};
/// A record that writes itself into a node and reads itself back.
template <class T>
concept JsonSerializable = std::default_initializable<T> && requires(T value, const T& constant, JsonNode& json) {
    constant.Save(json);
    value.Load(json);
};

namespace JSONObjectExt {

namespace Detail {

template <class T>
T Read(const JsonNode& node) {
    if constexpr (std::is_same_v<T, std::string>) {
        return node.Text();
    } else if constexpr (std::is_same_v<T, bool>) {
        return node.Bool();
    } else if constexpr (std::is_floating_point_v<T>) {
        return static_cast<T>(node.Double());
    } else if constexpr (std::is_enum_v<T>) {
        return static_cast<T>(node.Int());
    } else if constexpr (std::is_integral_v<T>) {
        return static_cast<T>(node.Long());
    } else if constexpr (std::is_same_v<T, glm::vec2>) {
        return {node.GetFloat("X"), node.GetFloat("Y")};
    } else if constexpr (std::is_same_v<T, glm::vec3>) {
        return {node.GetFloat("X"), node.GetFloat("Y"), node.GetFloat("Z")};
    } else {
        T value;
        value.Deserialize(node);
        return value;
    }
}

/// An element of a list: another kind than the list's gives zero or nothing.
template <class T>
T ReadElement(const JsonNode& node) {
    if constexpr (std::is_same_v<T, std::string>) {
        return node.IsString() ? node.Text() : std::string();
    } else {
        return Read<T>(node);
    }
}

}  // namespace Detail

/// The member, or an empty object when there is none.
const JsonNode& GetNode(const JsonNode& json, std::string_view name);
/// The member; a missing one is added as an empty object.
JsonNode& CreateAndGetField(JsonNode& json, std::string_view name);

/// Numbers, bool, text, enumerations (as numbers), vectors ({"X", "Y", "Z"}) and records that deserialise themselves.
template <class T>
bool GetField(const JsonNode& json, std::string_view name, T& value, const std::type_identity_t<T>& fallback = {}) {
    const JsonNode* member = json.Find(name);
    value = member ? Detail::Read<T>(*member) : fallback;
    return member != nullptr;
}

/// A member that is no array or object gives the fallback and false.
bool GetArray(const JsonNode& json, std::string_view name, std::vector<int32_t>& value,
              const std::vector<int32_t>& fallback = {});

// Numbers and dates kept as text. The result also tells whether the text could be read; if not, the value is 0 or the
// earliest date.
/// Allows white space, a sign and commas between groups of digits.
bool GetDecimal(const JsonNode& json, std::string_view name, double& value, double fallback = 0);
bool GetDate(const JsonNode& json, std::string_view name, DateTime& value, DateTime fallback = {});

/// The node itself as a list: one element for each child; one element in all for a node without children.
template <class T>
bool GetList(const JsonNode& json, std::vector<T>& list) {
    list.clear();
    if (!json.HasChildList()) {
        if constexpr (JsonDeserializable<T>) return false;
        list.push_back(Detail::ReadElement<T>(json));
        return true;
    }
    list.reserve(json.Count());
    for (const JsonNode& child : json.Children()) list.push_back(Detail::ReadElement<T>(child));
    return true;
}
/// A member as a list. False and an empty list when there is none.
template <class T>
bool GetList(const JsonNode& json, std::string_view name, std::vector<T>& list) {
    list.clear();
    const JsonNode* member = json.Find(name);
    if (!member) return false;
    if constexpr (JsonDeserializable<T>) {
        if (!member->HasChildList()) {
            list.push_back(Detail::Read<T>(*member));
            return true;
        }
    }
    return GetList(*member, list);
}

/// Reads a collection of records that load themselves. A member without children gives the fallback and false.
template <class Collection>
requires JsonSerializable<typename Collection::value_type>
bool GetCollection(const JsonNode& json, std::string_view name, Collection& value, const Collection& fallback = {}) {
    const JsonNode* member = json.Find(name);
    if (!member || !member->HasChildList()) {
        value = fallback;
        return false;
    }
    value = {};
    for (const JsonNode& child : member->Children()) {
        typename Collection::value_type element;
        element.Load(child);
        value.insert(value.end(), std::move(element));
    }
    return true;
}

// Plain values are written with JsonNode::Set.

/// Writes the components into the existing member, whose other members stay.
void SetField(JsonNode& json, std::string_view name, glm::vec2 value);
void SetField(JsonNode& json, std::string_view name, glm::vec3 value);
/// Appends the numbers to what the member holds already.
void SetField(JsonNode& json, std::string_view name, std::span<const int32_t> values);
template <class T>
requires std::is_enum_v<T>
void SetEnumField(JsonNode& json, std::string_view name, T value) {
    json.Set(name, static_cast<int32_t>(value));
}
template <JsonSerializable T>
void SetField(JsonNode& json, std::string_view name, const T& value) {
    const JsonNode* existing = json.Find(name);
    JsonNode node = existing ? *existing : JsonNode();
    value.Save(node);
    json.Set(name, std::move(node));
}
/// An empty collection is written as null.
template <class Collection>
requires JsonSerializable<typename Collection::value_type>
void SetCollection(JsonNode& json, std::string_view name, const Collection& values) {
    JsonNode array;
    for (const auto& value : values) {
        JsonNode node;
        value.Save(node);
        array.Append(std::move(node));
    }
    json.Set(name, std::move(array));
}
/// Appends a member with an array. Without any element that is [] for texts and null for numbers.
template <class Sequence>
void AddField(JsonNode& json, std::string_view name, const Sequence& values) {
    constexpr bool isText = std::is_convertible_v<decltype(*std::begin(values)), std::string_view>;
    JsonNode array(isText ? JsonNode::Kind::Array : JsonNode::Kind::Null);
    for (const auto& value : values) array.Append(value);
    json.Add(name, std::move(array));
}

}  // namespace JSONObjectExt

}  // namespace Ostrels
