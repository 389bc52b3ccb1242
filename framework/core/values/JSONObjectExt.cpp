/*
 * Implements the reads and writes of JSON members that need no template. Reads look the member up
 * once, set the output to the fallback when it is missing, and report the outcome as a bool.
 * Writes keep what a member already holds: they either change it in place or copy it, extend the
 * copy and set it back.
 */
#include "framework/core/values/JSONObjectExt.h"

#include <charconv>
#include <cmath>

namespace Ostrels {
namespace {

// Count comes from the braced list, so a vec2 writes X and Y and leaves a Z that is already there
// alone.
template <size_t Count>
void SetComponents(JsonNode& json, std::string_view name, const float (&values)[Count]) {
    JsonNode* member = json.Find(name);
    if (!member) member = &json.Add(name, JsonNode());
    static constexpr const char* Names[] = {"X", "Y", "Z"};
    for (size_t i = 0; i < Count; i++) member->Set(Names[i], values[i]);
}

}  // namespace

const JsonNode& JSONObjectExt::GetNode(const JsonNode& json, std::string_view name) {
    // Static, because the caller gets a reference that must outlive the call.
    static const JsonNode empty(JsonNode::Kind::Object);
    const JsonNode* member = json.Find(name);
    return member ? *member : empty;
}

JsonNode& JSONObjectExt::CreateAndGetField(JsonNode& json, std::string_view name) {
    JsonNode* member = json.Find(name);
    return member ? *member : json.Add(name, JsonNode(JsonNode::Kind::Object));
}

bool JSONObjectExt::GetArray(const JsonNode& json, std::string_view name, std::vector<int32_t>& value,
                             const std::vector<int32_t>& fallback) {
    const JsonNode* member = json.Find(name);
    if (!member || !member->HasChildList()) {
        value = fallback;
        return false;
    }
    return GetList(*member, value);
}

bool JSONObjectExt::GetDecimal(const JsonNode& json, std::string_view name, double& value, double fallback) {
    const JsonNode* member = json.Find(name);
    if (!member) {
        value = fallback;
        return false;
    }
    // From here on the member exists, so unreadable text leaves 0 and not the fallback.
    value = 0;
    std::string digits;
    const std::string& text = member->Text();
    const size_t start = text.find_first_not_of(" \t\r\n");
    // For blank text the search gives npos and adding 1 wraps to 0; the loop's test of start then
    // keeps it from running, and the empty digits are refused below.
    const size_t end = text.find_last_not_of(" \t\r\n") + 1;
    bool hasPoint = false;
    for (size_t i = start; i < end && start != std::string::npos; i++) {
        const char c = text[i];
        hasPoint = hasPoint || c == '.';
        // Drops commas before the decimal point and a leading plus, which from_chars does not
        // accept. "+1,234.5" becomes 1234.5, while "1.2,3" keeps its comma and fails.
        if ((c == ',' && !hasPoint && !digits.empty()) || (c == '+' && i == start)) continue;
        digits += c;
    }
    double parsed = 0;
    const char* const last = digits.data() + digits.size();
    const auto result = std::from_chars(digits.data(), last, parsed, std::chars_format::fixed);
    // Parsing must use up the whole text, so "12abc" is refused although from_chars reads 12 from
    // it. The last test refuses "inf" and "nan", which from_chars accepts.
    if (digits.empty() || result.ec != std::errc() || result.ptr != last || !std::isfinite(parsed)) return false;
    value = parsed;
    return true;
}

bool JSONObjectExt::GetDate(const JsonNode& json, std::string_view name, DateTime& value, DateTime fallback) {
    const JsonNode* member = json.Find(name);
    if (!member) {
        value = fallback;
        return false;
    }
    return DateTime::TryParse(member->Text(), value);
}

void JSONObjectExt::SetField(JsonNode& json, std::string_view name, glm::vec2 value) {
    SetComponents(json, name, {value.x, value.y});
}

void JSONObjectExt::SetField(JsonNode& json, std::string_view name, glm::vec3 value) {
    SetComponents(json, name, {value.x, value.y, value.z});
}

void JSONObjectExt::SetField(JsonNode& json, std::string_view name, std::span<const int32_t> values) {
    const JsonNode* existing = json.Find(name);
    JsonNode array = existing ? *existing : JsonNode();
    for (const int32_t value : values) array.Append(value);
    json.Set(name, std::move(array));
}

}  // namespace Ostrels
