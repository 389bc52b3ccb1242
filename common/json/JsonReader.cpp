/*
 * Parses JSON text into a JsonNode tree with simdjson's on-demand parser. TryParse prepares a
 * padded copy of the text, JsonReader walks it once and fills the nodes in place, and a last check
 * makes sure that nothing follows the document. Numbers keep their source text and are checked by
 * TryReadNumber. The first error ends the walk, and TryParse then empties the node and turns the
 * error into a position in the caller's text.
 */
#include "common/json/JsonNode.h"

#include <simdjson.h>
#include <charconv>

namespace Common {
namespace {

namespace ondemand = simdjson::ondemand;

constexpr std::string_view Space = " \t\r\n";

bool IsDigit(char c) {
    return c >= '0' && c <= '9';
}

/// Checks a number's grammar and gives its 64-bit integer value: 0 with a fraction or beyond the range.
bool TryReadNumber(std::string_view text, int64_t& integer) {
    const char* at = text.data();
    const char* const end = at + text.size();
    const auto digits = [&] {
        const char* const start = at;
        while (at < end && IsDigit(*at)) {
            at++;
        }
        return at > start;
    };

    const bool negative = at < end && *at == '-';
    at += negative;
    const char* const first = at;
    // A zero may only stand alone before the fraction: "0" and "-0.5" pass, "01" doesn't.
    if (!digits() || (*first == '0' && at - first > 1)) {
        return false;
    }
    integer = 0;
    // Reads from the sign on, not from the first digit, so that the lowest 64-bit value fits as
    // well. A number out of range only clears `whole`; its grammar can still be right.
    bool whole = std::from_chars(text.data(), at, integer).ec == std::errc();
    if (at < end && *at == '.') {
        at++;
        // Even "1.0" doesn't count as whole.
        whole = false;
        if (!digits()) {
            return false;
        }
    }
    if (at < end && (*at == 'e' || *at == 'E')) {
        at++;
        // Noted before the next line steps over the sign.
        const bool negativeExponent = at < end && *at == '-';
        at += at < end && (*at == '-' || *at == '+');
        const char* const exponentStart = at;
        if (!digits()) {
            return false;
        }
        int exponent = 0;
        // An exponent keeps a number whole unless it is below zero: "12e2" is 1200 and "5e-0" is
        // 5, but "50e-1" gives 0.
        whole = whole && std::from_chars(exponentStart, at, exponent).ec == std::errc() &&
                (!negativeExponent || exponent == 0);
        // Overflow ends this after at most 19 rounds. Zero never overflows, so without its own
        // test "0e999999999" would go round a billion times.
        for (; whole && integer != 0 && exponent > 0; exponent--) {
            whole = !__builtin_mul_overflow(integer, int64_t{10}, &integer);
        }
    }
    // A failed multiplication leaves a wrapped value behind.
    if (!whole) {
        integer = 0;
    }
    // Characters left over, as in "12a", make it no number.
    return at == end;
}

/// Where the text stops being UTF-8, to the line.
size_t FirstBadLine(std::string_view text) {
    size_t start = 0;
    while (start < text.size()) {
        // Cutting at line ends can't split a character, since no byte within a longer UTF-8
        // sequence equals '\n'.
        const size_t end = std::min(text.find('\n', start), text.size());
        if (!simdjson::validate_utf8(text.data() + start, end - start)) {
            break;
        }
        start = end + 1;
    }
    // After a last line without '\n', `start` is one past the end.
    return std::min(start, text.size());
}

void Describe(JsonError& error, std::string_view text, size_t offset, std::string message) {
    // substr throws when the offset is beyond the text, so callers keep it within the size.
    const std::string_view before = text.substr(0, offset);
    const size_t lineStart = before.rfind('\n') + 1;  // npos + 1 is 0
    error.Message = std::move(message);
    error.Offset = before.size();
    error.Line = 1 + static_cast<size_t>(std::count(before.begin(), before.end(), '\n'));
    error.Column = 1 + before.size() - lineStart;
}

}  // namespace

class JsonReader {
public:
    explicit JsonReader(size_t maxDepth) : _depthLeft(maxDepth) {}

    /// `token` may end in white space.
    static simdjson::error_code ReadNumber(std::string_view token, JsonNode& node) {
        node._kind = JsonNode::Kind::Number;
        // Copies the token without its trailing blanks; the integer below is then read from the
        // node's own text.
        node._text = token.substr(0, token.find_last_not_of(Space) + 1);
        return TryReadNumber(node._text, node._integer) ? simdjson::SUCCESS : simdjson::NUMBER_ERROR;
    }

    // A template because the root is a document and everything below it a value, and both are read
    // the same way.
    template <typename Value>
    simdjson::error_code Read(Value& value, JsonNode& node) {
        ondemand::json_type type;
        if (const auto error = value.type().get(type)) {
            return error;
        }
        switch (type) {
            case ondemand::json_type::object:
            case ondemand::json_type::array: {
                // Checked before going deeper, so nesting in the input can't use up the call stack
                // beyond the limit.
                if (_depthLeft == 0) {
                    return simdjson::DEPTH_ERROR;
                }
                _depthLeft--;
                const auto error =
                    type == ondemand::json_type::object ? ReadObject(value, node) : ReadArray(value, node);
                // Given back on errors too, so that siblings start with the same allowance.
                _depthLeft++;
                return error;
            }
            case ondemand::json_type::string: {
                std::string_view text;
                if (const auto error = value.get_string().get(text)) {
                    return error;
                }
                node._kind = JsonNode::Kind::String;
                // A copy, as the view points into the parser's buffer, which ends with TryParse.
                node._text = text;
                return simdjson::SUCCESS;
            }
            case ondemand::json_type::number: {
                std::string_view token;
                // Wrapped so that a plain view and a result can both be asked for an error.
                if (const auto error = simdjson::simdjson_result<std::string_view>(value.raw_json_token()).get(token)) {
                    return error;
                }
                return ReadNumber(token, node);
            }
            case ondemand::json_type::boolean:
                node._kind = JsonNode::Kind::Bool;
                return value.get_bool().get(node._flag);
            case ondemand::json_type::null: {
                bool isNull = false;
                const auto error = simdjson::simdjson_result<bool>(value.is_null()).get(isNull);
                // The type is told from the first character, so a misspelt "nul" gets here as well
                // and has to be refused.
                return error ? error : isNull ? simdjson::SUCCESS : simdjson::N_ATOM_ERROR;
            }
        }
        return simdjson::TAPE_ERROR;
    }

private:
    template <typename Value>
    simdjson::error_code ReadObject(Value& value, JsonNode& node) {
        node._kind = JsonNode::Kind::Object;
        ondemand::object object;
        if (const auto error = value.get_object().get(object)) {
            return error;
        }
        for (auto item : object) {
            ondemand::field field;
            std::string_view key;
            if (const auto error = std::move(item).get(field)) {
                return error;
            }
            if (const auto error = field.unescaped_key().get(key)) {
                return error;
            }
            node._keys.emplace_back(key);
            // Key and child are added in pairs to keep the vectors parallel. The reference to the
            // new child holds during the call, which adds only to the child's own lists.
            if (const auto error = Read(field.value(), node._children.emplace_back())) {
                return error;
            }
        }
        return simdjson::SUCCESS;
    }

    template <typename Value>
    simdjson::error_code ReadArray(Value& value, JsonNode& node) {
        node._kind = JsonNode::Kind::Array;
        ondemand::array array;
        if (const auto error = value.get_array().get(array)) {
            return error;
        }
        for (auto item : array) {
            ondemand::value element;
            if (const auto error = std::move(item).get(element)) {
                return error;
            }
            if (const auto error = Read(element, node._children.emplace_back())) {
                return error;
            }
        }
        return simdjson::SUCCESS;
    }

    // How many more levels may be opened from the present place.
    size_t _depthLeft;
};

bool JsonNode::TryParse(std::string_view text, JsonNode& node, JsonError* error, const JsonLimits& limits) {
    // Reading appends to the node's lists, so they must start empty.
    node.Clear();
    const auto fail = [&](size_t offset, std::string message) {
        node.Clear();
        if (error) {
            Describe(*error, text, offset, std::move(message));
        }
        return false;
    };
    // Comes before the text is copied.
    if (text.size() > limits.MaxBytes) {
        return fail(0, "The document is larger than " + std::to_string(limits.MaxBytes) + " bytes.");
    }

    const size_t byteOrderMark = text.starts_with("\xEF\xBB\xBF") ? 3 : 0;
    const std::string_view body = text.substr(byteOrderMark);
    const size_t first = body.find_first_not_of(Space);
    if (first == std::string_view::npos) {
        return fail(text.size(), "The document is empty.");
    }
    // The reader checks the end of a document properly only for objects and arrays.
    const bool wrap = body[first] != '{' && body[first] != '[';
    // simdjson reads a little past the end of its input, hence a copy with padding.
    const simdjson::padded_string padded = wrap ? "[" + std::string(body) + "]" : body;
    // Leads back to the caller's text by adding the byte order mark and taking off the added
    // bracket. With both, offset 3 in "[12x]" becomes 3 + 3 - 1 = 5, where the "x" stands.
    const auto offsetInText = [&](size_t offset) { return std::min(offset + byteOrderMark - wrap, text.size()); };

    ondemand::parser parser;
    ondemand::document document;
    if (const auto code = parser.iterate(padded).get(document)) {
        // There is no place in the document to ask for yet: bad UTF-8 is searched for by line, and
        // other errors are put at the end of the text.
        return fail(code == simdjson::UTF8_ERROR ? FirstBadLine(text) : text.size(), simdjson::error_message(code));
    }
    // The added array gets a level of its own and doesn't use up the caller's limit.
    simdjson::error_code code = JsonReader(limits.MaxDepth + wrap).Read(document, node);
    // Two ways to have too much: something after the root, as in "{} 1", or a text such as "1, 2",
    // which is valid only thanks to the added brackets and shows as two elements.
    if (!code && (document.current_location().error() != simdjson::OUT_OF_BOUNDS || (wrap && node.Count() != 1))) {
        code = simdjson::TRAILING_CONTENT;
    }
    if (code) {
        const char* location = nullptr;
        const bool known = !document.current_location().get(location);
        return fail(known ? offsetInText(static_cast<size_t>(location - padded.data())) : text.size(),
                    simdjson::error_message(code));
    }
    if (wrap) {
        // Moved out first, because assigning to the node replaces the very list that the child
        // lives in.
        JsonNode only = std::move(node._children.front());
        node = std::move(only);
    }
    return true;
}

std::string JsonError::ToString() const {
    return "line " + std::to_string(Line) + ", column " + std::to_string(Column) + ": " + Message;
}

}  // namespace Common
