#pragma once
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Common {

struct JsonLimits {
    size_t MaxBytes = 256u << 20;
    size_t MaxDepth = 512;
};

struct JsonError {
    std::string Message;
    size_t Offset = 0;  // bytes from the start of the text
    size_t Line = 0;    // from 1
    size_t Column = 0;  // from 1, in bytes

    /// "line 3, column 7: reason"
    std::string ToString() const;
};

/// One value of a JSON document. Members keep the order they were written in, also when a key occurs twice (look-ups
/// find the first), and a number keeps the text it was written with.
///
/// The reads Text, Long, Int, Unsigned, Double, Float and Bool give the stored view without looking at the kind: a
/// string read as a number is 0, a number read as text is its source text.
class JsonNode {
public:
    enum class Kind : uint8_t { Null = 0, String = 1, Number = 2, Object = 3, Array = 4, Bool = 5 };

    JsonNode() = default;
    explicit JsonNode(Kind kind) : _kind(kind) {}
    JsonNode(std::string text) : _kind(Kind::String), _text(std::move(text)) {}
    JsonNode(std::string_view text) : JsonNode(std::string(text)) {}
    JsonNode(const char* text) : JsonNode(std::string(text)) {}
    JsonNode(std::same_as<bool> auto flag) : _kind(Kind::Bool), _flag(flag) {}
    template <std::integral T>
    requires(!std::same_as<T, bool>) JsonNode(T value)
        : _kind(Kind::Number), _text(std::to_string(value)), _integer(static_cast<int64_t>(value)) {}
    /// A value that JSON cannot express (infinite, not a number) becomes null.
    JsonNode(double value);
    JsonNode(float value);

    /// Reads one whole document. On failure `node` is null-kind and `error`, when given, tells where and why.
    static bool TryParse(std::string_view text, JsonNode& node, JsonError* error = nullptr,
                         const JsonLimits& limits = {});

    std::string ToText(bool indented = false) const;

    Kind GetKind() const { return _kind; }
    bool IsNull() const { return _kind == Kind::Null; }
    bool IsString() const { return _kind == Kind::String; }
    bool IsNumber() const { return _kind == Kind::Number; }
    bool IsObject() const { return _kind == Kind::Object; }
    bool IsArray() const { return _kind == Kind::Array; }
    bool IsBool() const { return _kind == Kind::Bool; }
    /// Objects and arrays have a child list, possibly an empty one.
    bool HasChildList() const { return IsObject() || IsArray(); }

    const std::string& Text() const { return _text; }
    /// 0 for a number written with a fraction and for one beyond 64 bits.
    int64_t Long() const { return _integer; }
    int32_t Int() const { return static_cast<int32_t>(_integer); }
    uint32_t Unsigned() const { return static_cast<uint32_t>(_integer); }
    double Double() const;
    float Float() const { return static_cast<float>(Double()); }
    bool Bool() const { return _flag; }

    /// Elements of an array, or the values of an object's members in order; Keys runs parallel for an object.
    const std::vector<JsonNode>& Children() const { return _children; }
    std::vector<JsonNode>& Children() { return _children; }
    const std::vector<std::string>& Keys() const { return _keys; }
    size_t Count() const { return _children.size(); }

    /// The first member with that key; null when there is none or this is no object.
    const JsonNode* Find(std::string_view key) const;
    JsonNode* Find(std::string_view key) { return const_cast<JsonNode*>(std::as_const(*this).Find(key)); }

    // The stored view of a member, or the fallback when it is missing.
    std::string GetText(std::string_view key, std::string_view fallback = {}) const;
    int64_t GetLong(std::string_view key, int64_t fallback = 0) const;
    int32_t GetInt(std::string_view key, int32_t fallback = 0) const;
    uint32_t GetUnsigned(std::string_view key, uint32_t fallback = 0) const;
    double GetDouble(std::string_view key, double fallback = 0) const;
    float GetFloat(std::string_view key, float fallback = 0) const;
    bool GetBool(std::string_view key, bool fallback = false) const;

    // Adding a member makes an object of any other node, appending an element makes an array; children stay.
    /// Appends a member without looking for an existing one. The reference is good until the next change of this node.
    JsonNode& Add(std::string_view key, JsonNode value);
    /// Removes the first member with that key and appends the new one at the end.
    JsonNode& Set(std::string_view key, JsonNode value);
    JsonNode& Append(JsonNode value);
    /// Removes the first member with that key; false when there is none.
    bool Remove(std::string_view key);
    void Clear() { *this = {}; }

    bool operator==(const JsonNode&) const = default;

private:
    friend class JsonReader;

    Kind _kind = Kind::Null;
    bool _flag = false;
    std::string _text;
    int64_t _integer = 0;
    std::vector<JsonNode> _children;
    std::vector<std::string> _keys;
};

}  // namespace Common
