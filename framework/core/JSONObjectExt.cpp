/*
 * Reads and writes typed values as members of JSON nodes. The readers for arrays, decimals and
 * dates use the fallback and return false when the member is missing. A decimal or date that is
 * present but unreadable also returns false, yet leaves 0 or the first day of year 1 instead of
 * the fallback, so false alone does not tell which one the caller got. Dates pass through
 * DateReader, which eats the text from the front; the writers change the given node in place.
 */
#include "framework/core/JSONObjectExt.h"

#include <charconv>
#include <cmath>

namespace Ostrels {
namespace {

/// Reads fixed places of digits and the characters between them.
class DateReader {
public:
    explicit DateReader(std::string_view text) : _text(text) {}

    bool IsAtEnd() const { return _text.empty(); }
    char Peek() const { return _text.empty() ? '\0' : _text.front(); }
    // Consumes the character only on a match, so optional parts can be tried in turn. `wanted`
    // must not be '\0', which Peek gives at the end of the text.
    bool Take(char wanted) {
        if (Peek() != wanted) return false;
        _text.remove_prefix(1);
        return true;
    }
    // All places must be digits: with two places "03-01" gives 3 and leaves "-01", while "3-" is
    // refused because parsing stops early. `value` may be overwritten even when the range check
    // refuses it.
    bool Number(size_t digits, int32_t least, int32_t most, int32_t& value) {
        if (_text.size() < digits) return false;
        const auto [end, error] = std::from_chars(_text.data(), _text.data() + digits, value);
        if (error != std::errc() || end != _text.data() + digits || value < least || value > most) return false;
        _text.remove_prefix(digits);
        return true;
    }
    /// Any number of digits after a point, as milliseconds.
    bool Fraction(int32_t& milliseconds) {
        // The unit goes 100, 10, 1, 0, so "5" gives 500 and "1234567" gives 123: digits after the
        // third are consumed but add nothing. The sum is added to `milliseconds`, which must start
        // at 0.
        int32_t unit = 100;
        bool any = false;
        for (; Peek() >= '0' && Peek() <= '9'; _text.remove_prefix(1), unit /= 10, any = true) {
            milliseconds += (Peek() - '0') * unit;
        }
        return any;
    }

private:
    std::string_view _text;
};

template <size_t Count>
void SetComponents(JsonNode& json, std::string_view name, const float (&values)[Count]) {
    // An existing member is updated rather than replaced, so writing a vec2 does not itself remove
    // a "Z". Names has three entries, which limits Count to 3.
    JsonNode* member = json.Find(name);
    if (!member) member = &json.Add(name, JsonNode());
    static constexpr const char* Names[] = {"X", "Y", "Z"};
    for (size_t i = 0; i < Count; i++) member->Set(Names[i], values[i]);
}

}  // namespace

const JsonNode& JSONObjectExt::GetNode(const JsonNode& json, std::string_view name) {
    // Shared by all calls and alive until the program ends, so the returned reference stays valid
    // and lookups can be chained through missing members.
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
    // A member without a child list counts as missing and gives the fallback too.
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
    value = 0;
    std::string digits;
    const std::string& text = member->Text();
    const size_t start = text.find_first_not_of(" \t\r\n");
    const size_t end = text.find_last_not_of(" \t\r\n") + 1;
    bool hasPoint = false;
    for (size_t i = start; i < end && start != std::string::npos; i++) {
        const char c = text[i];
        hasPoint = hasPoint || c == '.';
        // Commas before the point are dropped as group separators, whatever the group length:
        // "1,234.5" becomes "1234.5" and "1,5" becomes "15". A comma after the point stays and
        // makes the parse below fail. A leading plus is dropped because from_chars does not accept
        // one.
        if ((c == ',' && !hasPoint && !digits.empty()) || (c == '+' && i == start)) continue;
        digits += c;
    }
    double parsed = 0;
    const char* const last = digits.data() + digits.size();
    const auto result = std::from_chars(digits.data(), last, parsed, std::chars_format::fixed);
    // Parsing must reach the last character, which refuses "12abc" and, in fixed format, "1e5".
    // from_chars does accept "inf" and "nan", hence the check for a finite value.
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
    return TryParseDate(member->Text(), value);
}

bool JSONObjectExt::TryParseDate(std::string_view text, DateTime& value) {
    using namespace std::chrono;
    // Set first, so that every failing return below leaves this date.
    value = sys_days(year(1) / January / 1);
    DateReader reader(text);
    int32_t y = 0, m = 0, d = 0, hour = 0, minute = 0, second = 0, millisecond = 0, zoneHours = 0, zoneMinutes = 0;
    if (!reader.Number(4, 1, 9999, y) || !reader.Take('-') || !reader.Number(2, 1, 12, m) || !reader.Take('-') ||
        !reader.Number(2, 1, 31, d)) {
        return false;
    }
    const year_month_day day = year(y) / m / d;
    // Number lets any day up to 31 through; this refuses 30 February.
    if (!day.ok()) return false;
    if (reader.Take('T') || reader.Take(' ')) {
        if (!reader.Number(2, 0, 23, hour) || !reader.Take(':') || !reader.Number(2, 0, 59, minute)) return false;
        if (reader.Take(':')) {
            if (!reader.Number(2, 0, 59, second)) return false;
            if (reader.Take('.') && !reader.Fraction(millisecond)) return false;
        }
        // Kept before Take consumes it, since both zone parts need the sign: "-05:30" is -5 hours
        // and -30 minutes.
        const char sign = reader.Peek();
        if (reader.Take('+') || reader.Take('-')) {
            if (!reader.Number(2, 0, 14, zoneHours)) return false;
            reader.Take(':');
            if (!reader.Number(2, 0, 59, zoneMinutes)) return false;
            if (sign == '-') zoneHours = -zoneHours, zoneMinutes = -zoneMinutes;
        } else {
            // The result is ignored because a time without a zone is taken as UTC, just like one
            // with "Z".
            reader.Take('Z');
        }
    }
    if (!reader.IsAtEnd()) return false;
    // Subtracting the zone gives UTC, and negative hours roll back over the date:
    // "2024-03-01T01:30+02:00" is hour -1 and minute 30, which is 23:30 on 29 February.
    value = sys_days(day) + hours(hour - zoneHours) + minutes(minute - zoneMinutes) + seconds(second) +
            milliseconds(millisecond);
    return true;
}

void JSONObjectExt::SetField(JsonNode& json, std::string_view name, glm::vec2 value) {
    SetComponents(json, name, {value.x, value.y});
}

void JSONObjectExt::SetField(JsonNode& json, std::string_view name, glm::vec3 value) {
    SetComponents(json, name, {value.x, value.y, value.z});
}

void JSONObjectExt::SetField(JsonNode& json, std::string_view name, std::span<const int32_t> values) {
    const JsonNode* existing = json.Find(name);
    // Starts from a copy of the existing member, so the values are appended to what is there:
    // writing 3 to [1, 2] gives [1, 2, 3].
    JsonNode array = existing ? *existing : JsonNode();
    for (const int32_t value : values) array.Append(value);
    json.Set(name, std::move(array));
}

}  // namespace Ostrels
