/*
 * Turns the keys of a JSON object into typed fields. Each GetField looks its key up through Take,
 * which tells the thread's observer and reports a missing key, and then converts the value or
 * falls back to an empty one. For the plain kinds the result says only that the key was there;
 * dates, triggers and enum words can also give false for text that is not understood. Bad elements
 * of plain lists are logged and left out. The only state shared between calls is the observer
 * pointer.
 */
#include "simulation/data/JSONUtils.h"

#include <algorithm>
#include <limits>

#include "simulation/kit/Log.h"

namespace Ostrels {

using Common::JsonNode;
using SimKit::Log;

namespace {
// The innermost observer of this thread. Readers on other threads, such as fragments initialised
// by workers, do not reach it.
thread_local JSONReadObserver* currentObserver = nullptr;

// Some writers put "100.0" for 100. What is beyond 32 bits becomes the nearest number.
int32_t WholePart(const JsonNode& node) {
    // Text without a point or an exponent needs no way through double.
    if (node.Text().find_first_of(".eE") == std::string::npos) return node.Int();
    // The clamp comes before the cast because casting a double outside the int32_t range is
    // undefined. "3e9" becomes 2147483647, and "2.9" becomes 2, since the cast cuts towards zero.
    return static_cast<int32_t>(std::clamp(node.Double(), -2147483648.0, 2147483647.0));
}
}  // namespace

// Observers nest like a stack: the new one hides the one before until it is destroyed. They must
// therefore end in reverse order of creation, on the thread that made them.
JSONReadObserver::JSONReadObserver() : _previous(currentObserver) {
    currentObserver = this;
}
JSONReadObserver::~JSONReadObserver() {
    currentObserver = _previous;
}

// Adds the object's own "id" where it has one, so that the log entry can be traced to an item of
// the game data.
void JSONUtils::NotFoundBhv(NotFound policy, const Node& data, std::string_view typeText, std::string_view key) {
    if (policy == NotFound::None) return;
    std::string text = "The field " + std::string(key) + " of type " + std::string(typeText) + " not found";
    if (const Node* id = data.Find("id")) text += " in " + (id->IsString() ? id->Text() : std::string());
    if (policy == NotFound::LogError)
        Log::Error(text);
    else
        Log::Warning(text);
}

void JSONUtils::ParseError(std::string_view typeText, std::string_view key, std::string_view value) {
    // A list is reported whole for each of its bad elements: a huge one must not fill the log.
    static constexpr size_t maximum = 256;
    std::string shown(value.substr(0, maximum));
    if (value.size() > maximum) shown += "...";
    Log::Error("The field {0} of type {1} with value {2} can't be parsed", key, typeText, shown);
}

// The id is that of the object holding the list, not of the element that failed.
void JSONUtils::ReportListError(std::string_view key, const Node& data, std::string_view message) {
    const Node* id = data.Find("id");
    Log::Error("Error processing list {0} on data with id {1}: {2}", key, id && id->IsString() ? id->Text() : "",
               message);
}

// Does not reject a value of the wrong kind: the observer hears of it through fits, but the value
// is still returned. Each reader has to check the kind itself where its conversion depends on it.
const JsonNode* JSONUtils::Take(const Node& data, std::string_view key, NotFound policy, std::string_view typeText,
                                Kinds expected) {
    const Node* value = data.Find(key);
    if (currentObserver) {
        // A missing key counts as fitting, since there is no value of a wrong kind. An integer
        // fits when cutting it to 32 bits changes nothing: "100.0" does, while "2.5" (cut to 2)
        // and "3e9" (clamped) do not.
        const bool fits = !value || expected == Kinds::Any || (expected == Kinds::String && value->IsString()) ||
                          (expected == Kinds::Number && value->IsNumber()) ||
                          (expected == Kinds::Integer && value->IsNumber() && WholePart(*value) == value->Double()) ||
                          (expected == Kinds::Bool && value->IsBool()) ||
                          (expected == Kinds::Children && value->HasChildList());
        currentObserver->OnRead(data, key, value, fits);
    }
    if (!value) NotFoundBhv(policy, data, typeText, key);
    return value;
}

bool JSONUtils::GetField(const Node& data, std::string& field, std::string_view key, NotFound policy) {
    const Node* value = Take(data, key, policy, "string", Kinds::String);
    field = value && value->IsString() ? value->Text() : std::string();
    return value != nullptr;
}

// The result tells whether the key was there, not what the flag is; a caller whose default is true
// must set it again after false.
bool JSONUtils::GetField(const Node& data, bool& field, std::string_view key, NotFound policy) {
    const Node* value = Take(data, key, policy, "bool", Kinds::Bool);
    field = value && value->Bool();
    return value != nullptr;
}

bool JSONUtils::GetNumber(const Node& data, int32_t& value, std::string_view key, NotFound policy,
                          std::string_view typeText) {
    const Node* node = Take(data, key, policy, typeText, Kinds::Integer);
    value = node ? WholePart(*node) : 0;
    return node != nullptr;
}

bool JSONUtils::GetField(const Node& data, int32_t& field, std::string_view key, NotFound policy) {
    return GetNumber(data, field, key, policy, "int");
}

// Reads 32 bits first and then narrows, so 300 ends as 255 in a byte and -5 as 0 in an unsigned
// field. The clamp works in int64_t because the upper limit of uint32_t does not fit int32_t.
template <class Number>
bool JSONUtils::GetClamped(const Node& data, Number& field, std::string_view key, NotFound policy,
                           std::string_view typeText) {
    using Limits = std::numeric_limits<Number>;
    int32_t value = 0;
    const bool found = GetNumber(data, value, key, policy, typeText);
    field = static_cast<Number>(std::clamp<int64_t>(value, Limits::min(), Limits::max()));
    return found;
}

bool JSONUtils::GetField(const Node& data, uint16_t& field, std::string_view key, NotFound policy) {
    return GetClamped(data, field, key, policy, "ushort");
}

bool JSONUtils::GetField(const Node& data, uint8_t& field, std::string_view key, NotFound policy) {
    return GetClamped(data, field, key, policy, "byte");
}

bool JSONUtils::GetField(const Node& data, int16_t& field, std::string_view key, NotFound policy) {
    return GetClamped(data, field, key, policy, "short");
}

bool JSONUtils::GetField(const Node& data, uint32_t& field, std::string_view key, NotFound policy) {
    return GetClamped(data, field, key, policy, "uint");
}

bool JSONUtils::GetField(const Node& data, float& field, std::string_view key, NotFound policy) {
    const Node* value = Take(data, key, policy, "float", Kinds::Number);
    field = value ? value->Float() : 0;
    return value != nullptr;
}

// Text that does not parse gives false without a log entry from here; the policy covers only the
// missing key.
bool JSONUtils::GetField(const Node& data, Common::DateTime& field, std::string_view key, NotFound policy) {
    field = {};
    const Node* value = Take(data, key, policy, "DateTime", Kinds::String);
    return value && value->IsString() && Common::DateTime::TryParse(value->Text(), field);
}

// The field points into the document and owns nothing, so it is valid only while the document
// lives.
bool JSONUtils::GetField(const Node& data, const Node*& field, std::string_view key, NotFound policy) {
    field = Take(data, key, policy, "JSONObject", Kinds::Any);
    return field != nullptr;
}

// One loop for lists of plain values: fits tests an element and read converts it. Left-out
// elements close the gap, so [1, "x", 2] read as numbers gives 1, 2 and one log entry, and
// positions may differ from the document's. The result is true even when no element was usable.
template <class T, class Value>
bool JSONUtils::GetPlainList(const Node& data, std::vector<T>& field, std::string_view key, NotFound policy,
                             std::string_view typeText, bool (Node::*fits)() const, Value (Node::*read)() const) {
    field.clear();
    const Node* value = Take(data, key, policy, typeText, Kinds::Children);
    if (!value) return false;
    std::string whole;
    for (const Node& element : value->Children()) {
        if ((element.*fits)()) {
            field.push_back((element.*read)());
        } else {
            // The list's text is built at the first bad element and reused for later ones, so a
            // good list costs nothing extra.
            if (whole.empty()) whole = value->ToText();
            ParseError(typeText, key, whole);
        }
    }
    return true;
}

bool JSONUtils::GetField(const Node& data, std::vector<std::string>& field, std::string_view key, NotFound policy) {
    return GetPlainList(data, field, key, policy, "List<string>", &Node::IsString, &Node::Text);
}

bool JSONUtils::GetField(const Node& data, std::vector<int32_t>& field, std::string_view key, NotFound policy) {
    return GetPlainList(data, field, key, policy, "List<int>", &Node::IsNumber, &Node::Int);
}

// An id "burn" also gives the asset path "status_burn". True means only that the key was there;
// IsValid tells whether a status is named.
bool JSONUtils::GetField(const Node& data, StatusDataReference& field, std::string_view key, NotFound policy) {
    const Node* value = Take(data, key, policy, "StatusReference", Kinds::String);
    field = value ? StatusDataReference(value->IsString() ? value->Text() : "") : StatusDataReference();
    return value != nullptr;
}

// An unknown word is logged whatever the policy says and counts as not found.
bool JSONUtils::GetField(const Node& data, AbilityTrigger& field, std::string_view key, NotFound policy) {
    field = AbilityTrigger::None;
    const Node* value = Take(data, key, policy, "AbilityTrigger", Kinds::String);
    if (!value) return false;
    if (value->IsString() && TryParseTrigger(value->Text(), field)) return true;
    ParseError("AbilityTrigger", key, value->Text());
    return false;
}

// Looks a word up in the enum's table and returns its number, which the GetField template casts to
// the enum. A missing key or a refused word leaves 0, so the caller gets the enumerator with that
// value.
bool JSONUtils::GetWord(const Node& data, int32_t& value, std::string_view key, NotFound policy,
                        const EnumWords& words) {
    value = 0;
    const Node* node = Take(data, key, policy, words.TypeText, Kinds::String);
    if (!node) return false;
    if (const EnumWord* found = node->IsString() ? words.Find(node->Text()) : nullptr) {
        value = found->Value;
        return true;
    }
    // A table with a nonzero BadWordValue takes unknown words silently as that value and reports
    // success; 0 means that it has no such substitute.
    if (words.BadWordValue != 0) {
        value = words.BadWordValue;
        return true;
    }
    ParseError(words.TypeText, key, node->Text());
    // Here the bad word is logged twice, as unparsable and, if the policy asks for it, as a
    // missing field.
    if (words.BadWordCountsAsMissing) NotFoundBhv(policy, data, words.TypeText, key);
    return false;
}

}  // namespace Ostrels
