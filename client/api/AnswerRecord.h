// Records that the backend's answers are made of: each lists its fields once, with the keys that they have in an
// answer.
//
//     struct ShopPackage : AnswerRecord<ShopPackage> {
//         std::string Id;
//         int32_t DailyLimit = 0;
//
//         static constexpr auto Fields = std::tuple{AnswerField{"id", &ShopPackage::Id},
//                                                   AnswerField{"daily_limit", &ShopPackage::DailyLimit}};
//     };
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <tuple>
#include <type_traits>
#include <vector>

#include "framework/core/values/JSONObjectExt.h"

namespace Ostrels {

namespace AnswerParts {

struct Nothing {};
template <class Value>
using FallbackOf = std::conditional_t<std::is_same_v<Value, std::string>, std::string_view,
                                      std::conditional_t<std::is_arithmetic_v<Value>, Value, Nothing>>;

template <class T>
void Read(const JsonNode& json, T& value) {
    value = JSONObjectExt::Detail::ReadElement<T>(json);
}
inline void Read(const JsonNode& json, JsonNode& value) {
    value = json;
}
inline void Read(const JsonNode& json, DateTime& value) {
    if (!DateTime::TryParse(json.Text(), value)) value = {};
}
template <class T>
void Read(const JsonNode& json, std::shared_ptr<T>& value) {
    value = std::make_shared<T>();
    value->Deserialize(json);
}
/// A single value stands for a list of one.
template <class T>
void Read(const JsonNode& json, std::vector<T>& list) {
    list.clear();
    if (json.IsNull()) return;
    if (!json.IsArray()) {
        Read(json, list.emplace_back());
        return;
    }
    list.reserve(json.Count());
    for (const JsonNode& element : json.Children()) Read(element, list.emplace_back());
}

}  // namespace AnswerParts

/// One field of a record. A missing key gives the fallback: zero or nothing unless another is named.
template <class Record, class Value>
struct AnswerField {
    constexpr AnswerField(std::string_view key, Value Record::*member, AnswerParts::FallbackOf<Value> fallback = {})
        : Key(key), Member(member), Fallback(fallback) {}

    void ReadFrom(const JsonNode& json, Record& record) const {
        Value& value = record.*Member;
        if (const JsonNode* found = json.Find(Key)) {
            AnswerParts::Read(*found, value);
        } else if constexpr (std::is_same_v<AnswerParts::FallbackOf<Value>, AnswerParts::Nothing>) {
            value = Value();
        } else {
            value = Value(Fallback);
        }
    }

    std::string_view Key;
    Value Record::*Member;
    AnswerParts::FallbackOf<Value> Fallback;
};

template <class T>
class AnswerRecord {
public:
    void Deserialize(const JsonNode& json) { ReadFields(json); }

protected:
    /// For records that do more when they are read.
    void ReadFields(const JsonNode& json) {
        std::apply([&](const auto&... field) { (field.ReadFrom(json, static_cast<T&>(*this)), ...); }, T::Fields);
    }
};

/// The list behind a key of an answer; empty without that key.
template <class T>
std::vector<T> ReadAnswerList(const JsonNode& json, std::string_view key) {
    std::vector<T> list;
    if (const JsonNode* found = json.Find(key)) AnswerParts::Read(*found, list);
    return list;
}

/// An object from its members, in order.
inline JsonNode MakeObject(std::initializer_list<std::pair<std::string_view, JsonNode>> members) {
    JsonNode object(JsonNode::Kind::Object);
    for (const auto& [key, value] : members) object.Add(key, value);
    return object;
}
inline JsonNode MakeArray(const std::vector<std::string>& texts) {
    JsonNode array(JsonNode::Kind::Array);
    for (const std::string& text : texts) array.Append(text);
    return array;
}

}  // namespace Ostrels
