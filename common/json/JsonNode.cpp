/*
 * Writes node trees as text, looks members up and changes them. An object keeps its keys and
 * values in two vectors where the same index belongs together, so Add and Remove change both at
 * once. Write goes down the tree recursively and sends keys and strings through WriteString, while
 * a number goes out as its stored text, so one that was read keeps its digits.
 */
#include "common/json/JsonNode.h"

#include <charconv>
#include <cmath>

namespace Common {
namespace {

template <typename T>
std::string ShortestText(T value) {
    // Without a format, to_chars gives the shortest text that reads back as the same value, at
    // most 24 characters for a double, so 40 are enough.
    char buffer[40];
    return {buffer, std::to_chars(buffer, buffer + sizeof buffer, value).ptr};
}

void WriteString(std::string_view text, std::string& out) {
    static constexpr char Hex[] = "0123456789abcdef";
    out += '"';
    for (const char c : text) {
        switch (c) {
            case '"':
                out += "\\\"";
                break;
            case '\\':
                out += "\\\\";
                break;
            case '\n':
                out += "\\n";
                break;
            case '\r':
                out += "\\r";
                break;
            case '\t':
                out += "\\t";
                break;
            default:
                // Where char is signed, bytes from 0x80 on are negative and would pass for control
                // characters without the cast. They belong to UTF-8 sequences and go out
                // unchanged.
                if (static_cast<unsigned char>(c) < 0x20) {
                    out += "\\u00";
                    out += Hex[c >> 4];
                    out += Hex[c & 15];
                } else {
                    out += c;
                }
        }
    }
    out += '"';
}

void Write(const JsonNode& node, std::string& out, bool indented, size_t depth) {
    switch (node.GetKind()) {
        case JsonNode::Kind::Null:
            out += "null";
            return;
        case JsonNode::Kind::Bool:
            out += node.Bool() ? "true" : "false";
            return;
        case JsonNode::Kind::Number:
            // A node made from the kind alone has no text, and nothing at all would be broken
            // JSON.
            out += node.Text().empty() ? "0" : node.Text();
            return;
        case JsonNode::Kind::String:
            WriteString(node.Text(), out);
            return;
        case JsonNode::Kind::Object:
        case JsonNode::Kind::Array:
            break;
    }
    const auto newLine = [&](size_t level) {
        // An empty object or array stays on one line as "{}" or "[]", also when indented.
        if (indented && node.Count() > 0) {
            out += '\n';
            out.append(level * 2, ' ');
        }
    };
    out += node.IsObject() ? '{' : '[';
    for (size_t i = 0; i < node.Count(); i++) {
        if (i > 0) {
            out += ',';
        }
        newLine(depth + 1);
        if (node.IsObject()) {
            WriteString(node.Keys()[i], out);
            out += indented ? ": " : ":";
        }
        Write(node.Children()[i], out, indented, depth + 1);
    }
    // Back at the container's own depth, so the closing bracket lines up with the line that opened
    // it.
    newLine(depth);
    out += node.IsObject() ? '}' : ']';
}

}  // namespace

JsonNode::JsonNode(double value) {
    // Otherwise the node stays null, as to_chars would write "inf" or "nan", which are no JSON.
    if (std::isfinite(value)) {
        _kind = Kind::Number;
        _text = ShortestText(value);
    }
}

JsonNode::JsonNode(float value) {
    if (std::isfinite(value)) {
        _kind = Kind::Number;
        // Goes by float, not double: 0.1f becomes "0.1" and not "0.10000000149011612".
        _text = ShortestText(value);
    }
}

std::string JsonNode::ToText(bool indented) const {
    std::string out;
    Write(*this, out, indented, 0);
    return out;
}

double JsonNode::Double() const {
    double value = 0;
    if (IsNumber()) {
        // Doesn't depend on the locale. A number too large for a double, such as 1e999, leaves
        // `value` at 0.
        std::from_chars(_text.data(), _text.data() + _text.size(), value);
    }
    return value;
}

const JsonNode* JsonNode::Find(std::string_view key) const {
    // Only objects have keys, so other kinds find nothing. The search is linear and stops at the
    // first match.
    for (size_t i = 0; i < _keys.size(); i++) {
        if (_keys[i] == key) {
            return &_children[i];
        }
    }
    return nullptr;
}

std::string JsonNode::GetText(std::string_view key, std::string_view fallback) const {
    const JsonNode* member = Find(key);
    // The fallback is for a missing key only: a member that is null gives an empty text.
    return member ? member->Text() : std::string(fallback);
}

int64_t JsonNode::GetLong(std::string_view key, int64_t fallback) const {
    const JsonNode* member = Find(key);
    return member ? member->Long() : fallback;
}

int32_t JsonNode::GetInt(std::string_view key, int32_t fallback) const {
    // Keeps the low 32 bits: 4294967297 comes out as 1.
    return static_cast<int32_t>(GetLong(key, fallback));
}

uint32_t JsonNode::GetUnsigned(std::string_view key, uint32_t fallback) const {
    return static_cast<uint32_t>(GetLong(key, fallback));
}

double JsonNode::GetDouble(std::string_view key, double fallback) const {
    const JsonNode* member = Find(key);
    return member ? member->Double() : fallback;
}

float JsonNode::GetFloat(std::string_view key, float fallback) const {
    return static_cast<float>(GetDouble(key, fallback));
}

bool JsonNode::GetBool(std::string_view key, bool fallback) const {
    const JsonNode* member = Find(key);
    return member ? member->Bool() : fallback;
}

JsonNode& JsonNode::Add(std::string_view key, JsonNode value) {
    if (!IsObject()) {
        // The children are set aside because the assignment below replaces the whole node, along
        // with any text, flag or number it held.
        std::vector<JsonNode> children = std::move(_children);
        *this = JsonNode(Kind::Object);
        _children = std::move(children);
        // Old elements need keys too, or the two vectors would no longer match: [7, 8] with "a"
        // added becomes {"0": 7, "1": 8, "a": 9}.
        for (size_t i = 0; i < _children.size(); i++) {
            _keys.push_back(std::to_string(i));
        }
    }
    _keys.emplace_back(key);
    return _children.emplace_back(std::move(value));
}

JsonNode& JsonNode::Set(std::string_view key, JsonNode value) {
    Remove(key);
    return Add(key, std::move(value));
}

JsonNode& JsonNode::Append(JsonNode value) {
    if (!IsArray()) {
        // Here the keys are lost and the values stay: {"a": 1} with 2 appended becomes [1, 2].
        std::vector<JsonNode> children = std::move(_children);
        *this = JsonNode(Kind::Array);
        _children = std::move(children);
    }
    return _children.emplace_back(std::move(value));
}

bool JsonNode::Remove(std::string_view key) {
    const JsonNode* member = Find(key);
    if (member == nullptr) {
        return false;
    }
    // Worked out before anything is erased, since `member` points into _children. The same index
    // then serves both vectors.
    const auto index = member - _children.data();
    _keys.erase(_keys.begin() + index);
    _children.erase(_children.begin() + index);
    return true;
}

}  // namespace Common
